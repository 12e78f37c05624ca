/*
 * Keeps the consents of a customer and the requests for their data, together with a revision, a
 * history and receipts, all in the `governance` part of a stored conversation. Changes pass
 * through the function that `governanceChanges` returns, which the data executions use too: it
 * checks the user, the request id, the revision and the reason, runs the given step and records
 * the outcome. The steps here validate their input, alter the state and return a result. Two
 * further routes look up a receipt, or take an id whose change has not arrived.
 */
import { isOutdatedConsent } from '../../../src/api/channels/consent-rules';
import type {
  ConsentChange,
  ConversationConsent,
  ConversationGovernance,
  GovernanceChange,
  GovernanceHistoryEntry,
  GovernanceReceipt,
  OpeningChange,
  ReviewChange,
} from '../../../src/api/channels/conversation-governance';
import { checkedReason } from '../../core/checked-reason';
import { CLOCK_SLACK } from '../../core/clock';
import { conflict, expectVersion, forbidden, invalid, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { conversationBook } from './conversation-book';
import { conversationsPath, deskPages } from './conversations';
import type { StoredConversation } from './stored-conversations';
import type { StoredDataRequest } from './stored-governance';

/** What a change came to; `NOT_APPLIED` leaves no trace. */
interface Outcome extends Pick<GovernanceHistoryEntry, 'consent'> {
  result: string;
}

/**
 * How many history entries and requests an answer holds at most. Both lists grow at the front, so
 * the newest are shown and older ones stay stored.
 */
const shown = 100;
/**
 * Serves as the list of accepted purposes and as the order of the consents in an answer.
 */
const purposes = ['SERVICE_COMMUNICATION', 'MARKETING'] as const;
const reviewed = {
  ACCEPT_REQUEST: 'ACCEPTED',
  CANCEL_REQUEST: 'CANCELLED',
  REJECT_REQUEST: 'REJECTED',
} as const;

/** Makes a change once, at the revision that the user saw. */
export function governanceChanges(gateway: Gateway) {
  const book = gateway.part(conversationBook);

  return async function change(
    stored: StoredConversation,
    user: GatewayUser,
    body: Pick<GovernanceChange, 'action' | 'expectedRevision' | 'reason' | 'requestId'>,
    run: () => Outcome | Promise<Outcome>,
  ): Promise<GovernanceReceipt> {
    const { governance, id } = stored;
    const { action, requestId } = body;
    book.checkServes(stored, user);
    // Looked up before the revision is compared: a repeat still carries the old revision. If the
    // first try took it from 1 to 2, a repeat with 1 would otherwise end in a conflict instead of
    // its receipt.
    const known = governance.receipts.get(requestId);
    if (known) return known;
    expectVersion(governance.revision, body.expectedRevision);
    const reason = checkedReason(body.reason);
    // When the step throws, nothing below happens: no revision, history entry or receipt, and the
    // same request id can be tried again. A step must therefore do its checks before it alters
    // anything.
    const { consent, result } = await run();
    const receipt: GovernanceReceipt = { conversationId: id, found: true, requestId, result };
    if (result !== 'NOT_APPLIED') {
      governance.revision += 1;
      receipt.appliedRevision = governance.revision;
      const changedAt = gateway.clock.iso();
      const entry = { action, actorId: user.id, changedAt, reason, requestId, result };
      governance.history.unshift({ ...entry, ...(consent && { consent }) });
    }
    // Stored for `NOT_APPLIED` as well, so a repeat gets the same answer even if the step would
    // apply by then.
    governance.receipts.set(requestId, receipt);
    return receipt;
  };
}

/** One that is still there for the conversation */
export function dataRequestOf({ governance }: StoredConversation, id: string): StoredDataRequest {
  // Returns the stored request itself, not a copy; reviews and data executions change it in place.
  const request = governance.requests.find((one) => one.id === id);
  if (!request) throw notFound('资料申请不存在。');
  return request;
}

/** What a customer agreed to, and the requests for the messages of a conversation. */
export function registerGovernance(gateway: Gateway): void {
  const book = gateway.part(conversationBook);
  const change = gateway.part(governanceChanges);
  const path = `${conversationsPath}/:id/governance`;

  gateway.get<never, ConversationGovernance>(
    path,
    ({ params, user }) => {
      const stored = book.conversation(params.id, user);
      const { consents, history, requests, revision } = stored.governance;
      // Each purpose gets an entry, with `NOT_RECORDED` where the customer has said nothing yet.
      // The batch is taken out of each request, as it holds message texts that do not belong in
      // this answer.
      return {
        canManage: book.serves(stored, user),
        consents: purposes.map(
          (purpose): ConversationConsent =>
            consents.get(purpose) ?? {
              effectiveAt: null,
              evidenceReference: '',
              noticeVersion: '',
              purpose,
              state: 'NOT_RECORDED',
            },
        ),
        conversationId: stored.id,
        history: history.slice(0, shown),
        requests: requests.slice(0, shown).map(({ batch: _texts, ...request }) => request),
        revision,
        tenantId: stored.tenantId,
      };
    },
    deskPages,
  );

  gateway.post<GovernanceChange, GovernanceReceipt>(
    path,
    ({ body, params, user }) => {
      const stored = book.conversation(params.id, user);
      // The step runs only after the checks in `change`, and not at all for a known request id.
      // The default case is needed because the types say nothing about what a client really sends.
      return change(stored, user, body, () => {
        switch (body.action) {
          case 'OPEN_REQUEST': {
            return open(stored, user, body);
          }
          case 'RECORD_CONSENT': {
            return record(stored, body);
          }
          case 'ACCEPT_REQUEST':
          case 'CANCEL_REQUEST':
          case 'REJECT_REQUEST': {
            return review(stored, user, body);
          }
          default: {
            throw invalid({ action: '请选择有效的操作。' });
          }
        }
      });
    },
    deskPages,
  );

  gateway.get<never, GovernanceReceipt>(
    `${path}/requests/:requestId`,
    ({ params, user }) => {
      const { governance, id } = book.conversation(params.id, user);
      const { requestId = '' } = params;
      // An unknown id is an answer and not an error, so a client that lost the response can find
      // out whether its change arrived.
      return governance.receipts.get(requestId) ?? { conversationId: id, found: false, requestId };
    },
    deskPages,
  );

  gateway.post<{ reason: string }, GovernanceReceipt>(
    `${path}/requests/:requestId/cancel-absent`,
    ({ body, params, user }) => {
      const stored = book.conversation(params.id, user);
      book.checkServes(stored, user);
      checkedReason(body.reason);
      const { requestId = '' } = params;
      const { receipts } = stored.governance;
      // If the change did arrive, its real receipt is kept and returned. Otherwise a `NOT_APPLIED`
      // receipt takes the id, and a change that turns up later is answered with it instead of
      // being run.
      const receipt = receipts.get(requestId) ?? {
        conversationId: stored.id,
        found: true,
        requestId,
        result: 'NOT_APPLIED',
      };
      receipts.set(requestId, receipt);
      return receipt;
    },
    deskPages,
  );

  function record({ governance }: StoredConversation, body: ConsentChange): Outcome {
    const { consentState: state, effectiveAt, evidenceReference, noticeVersion, purpose } = body;
    if (!purposes.includes(purpose)) throw invalid({ purpose: '请选择有效的用途。' });
    const at = Date.parse(effectiveAt);
    // A date that cannot be parsed needs its own check, since NaN compared with the clock is false
    // and would pass. The slack allows for a client clock that runs slightly ahead.
    if (Number.isNaN(at) || at > gateway.clock.now() + CLOCK_SLACK) {
      throw invalid({ effectiveAt: '发生时间无效或在未来。' });
    }
    const texts: [string, string, number][] = [
      ['noticeVersion', noticeVersion, 80],
      ['evidenceReference', evidenceReference, 160],
    ];
    // Just a grant needs both texts, but the length limits hold for the other states too: a notice
    // version of 80 characters passes, one of 81 does not.
    for (const [key, text, most] of texts) {
      if ((state === 'GRANTED' && !text) || text.length > most) {
        throw invalid({ [key]: '请提供告知版本与证据引用。' });
      }
    }
    // Something older than what is known is not an error: the client gets a receipt, while the
    // consent and the revision stay as they are.
    if (isOutdatedConsent(effectiveAt, governance.consents.get(purpose))) {
      return { result: 'NOT_APPLIED' };
    }
    const consent = { evidenceReference, noticeVersion, purpose, state };
    // One consent per purpose, replaced as a whole; what was recorded before remains in the
    // history.
    governance.consents.set(purpose, { ...consent, effectiveAt });
    return { consent, result: state };
  }

  function open(
    { governance }: StoredConversation,
    user: GatewayUser,
    body: OpeningChange,
  ): Outcome {
    const { kind, reason } = body;
    if (!['DELETE', 'EXPORT', 'RETENTION_REVIEW'].includes(kind)) {
      throw invalid({ kind: '请选择申请类型。' });
    }
    // Put at the front, so that the newest request comes first and is among those shown.
    governance.requests.unshift({
      actorId: user.id,
      createdAt: gateway.clock.iso(),
      id: crypto.randomUUID(),
      kind,
      reason: reason.trim(),
      state: 'REQUESTED',
    });
    return { result: 'REQUESTED' };
  }

  function review(stored: StoredConversation, user: GatewayUser, body: ReviewChange): Outcome {
    const request = dataRequestOf(stored, body.targetRequestId);
    const cancels = body.action === 'CANCEL_REQUEST';
    // Accepting and rejecting are open to others, but a request is cancelled only by the user who
    // opened it.
    if (cancels && request.actorId !== user.id) throw forbidden('只能撤销本人登记的申请。');
    const waits = request.state === 'REQUESTED';
    // A waiting request takes any of the three actions. An accepted one can still be cancelled
    // until a data step has given it a status; after that, or once rejected or cancelled, it ends
    // in a conflict.
    const withdrawable = request.state === 'ACCEPTED' && !request.executionStatus;
    if (!waits && !(cancels && withdrawable)) throw conflict('该申请已办理，请刷新核对。');
    request.reviewReason = body.reason.trim();
    request.state = reviewed[body.action];
    return { result: request.state };
  }
}
