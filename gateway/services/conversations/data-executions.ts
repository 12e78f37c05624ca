/*
 * Previews and carries out steps on the message texts of a conversation, on behalf of an accepted
 * data request. Both routes build a plan the same way: it checks the request, picks the texts and
 * fingerprints them. The POST compares its fresh plan with what was previewed and executes it
 * inside `change`, which looks after the receipt and the revision. Between steps the texts live in
 * the batch of the request: a delete fills it, a restore writes it back, and an export leaves a
 * copy there for the download.
 */
import { dataExecutionModes } from '../../../src/api/channels/conversation-data-rules';
import type {
  DataExecutionMode,
  DataExecutionPreview,
  DataExecutionScope,
  DataExecutionStatus,
} from '../../../src/api/channels/conversation-data';
import type {
  ExecutionAnswer,
  ExecutionWrite,
} from '../../../src/api/channels/conversation-governance';
import { conflict, invalid } from '../../core/error';
import type { Gateway } from '../../core/types';
import { factVersion } from '../../core/version';
import { governanceBook } from '../configuration/governance-book';
import { conversationBook } from './conversation-book';
import { conversationsPath, deskPages } from './conversations';
import { dataRequestOf, governanceChanges } from './governance';
import type { StoredConversation, StoredMessage } from './stored-conversations';
import type { StoredDataRequest } from './stored-governance';

const day = 24 * 60 * 60 * 1000;
/**
 * Limits for one step. Exactly 500 messages or exactly 2 MiB still pass, as the plan turns down
 * only what is above them.
 */
const most = { bytes: 2 * 1024 * 1024, messages: 500 };

/**
 * A step worked out but not yet done: the preview goes to the client, while the request and the
 * texts stay here for `execute`.
 */
interface Plan {
  preview: DataExecutionPreview;
  request: StoredDataRequest;
  /** What it touches, by message */
  texts: Map<string, string>;
}

/**
 * Keyed by the whole mode type, so a new mode without a status does not compile.
 */
const statusAfter: Readonly<Record<DataExecutionMode, DataExecutionStatus>> = {
  DELETE: 'BODIES_DELETED',
  DOWNLOAD: 'EXPORT_REBUILT',
  EXPORT: 'EXPORT_PREPARED',
  PURGE: 'MATERIAL_PURGED',
  RESTORE: 'RESTORED',
  REVIEW: 'REVIEW_COMPLETED',
};

/** Exports, deletes and brings back texts of a conversation: just what was previewed. */
export function registerDataExecutions(gateway: Gateway): void {
  const book = gateway.part(conversationBook);
  const change = gateway.part(governanceChanges);
  const rules = gateway.part(governanceBook);
  const path = `${conversationsPath}/:id/governance/data`;

  gateway.get<never, DataExecutionPreview>(
    `${path}/preview`,
    ({ params, query, user }) => {
      const stored = book.conversation(params.id, user);
      book.checkServes(stored, user);
      const text = (key: string) => query.get(key) ?? '';
      // The mode is merely cast here; `plan` turns down one that the request does not allow.
      const scope = {
        expiredOnly: text('expiredOnly') === 'true',
        from: text('from'),
        mode: text('mode') as DataExecutionMode,
        targetRequestId: text('targetRequestId'),
        to: text('to'),
      };
      return plan(stored, scope).preview;
    },
    deskPages,
  );

  gateway.post<ExecutionWrite, ExecutionAnswer>(
    path,
    async ({ body, params, user }) => {
      const stored = book.conversation(params.id, user);
      const { expectedPolicyVersion, previewFingerprint, scope } = body;
      const known = { ...body, action: 'EXECUTE_DATA' as const };
      const receipt = await change(stored, user, known, () => {
        // Planned anew rather than taken from the client: a message that arrived or a rule that
        // changed since the preview gives another fingerprint or version. Throwing at this point
        // leaves the messages and the request as they were, and `change` stores no receipt, so the
        // request id stays unused.
        const planned = plan(stored, scope);
        const { fingerprint, policy } = planned.preview;
        if (policy.version !== expectedPolicyVersion || fingerprint !== previewFingerprint) {
          throw conflict('预览后消息或共享规则已变化，本次未执行，请重新预览。');
        }
        return { result: execute(stored, planned) };
      });
      // A repeated request id is answered with its stored receipt without executing again. The
      // download is built outside `change`, so the repeat gets that too.
      const exports = ['EXPORT_PREPARED', 'EXPORT_REBUILT'].includes(receipt.result ?? '');
      if (!exports) return { receipt };
      return { download: exportOf(stored, dataRequestOf(stored, scope.targetRequestId)), receipt };
    },
    deskPages,
  );

  function plan(stored: StoredConversation, scope: DataExecutionScope): Plan {
    const request = dataRequestOf(stored, scope.targetRequestId);
    if (request.state !== 'ACCEPTED' || !dataExecutionModes(request).includes(scope.mode)) {
      throw conflict('该申请当前不能执行此操作，请刷新核对。');
    }
    const { policy, tenantId, version } = rules.of(stored.tenantId);
    const texts = textsIn(stored, request, scope, policy.channelMessageRetentionDays);
    // Measured in UTF-8 bytes, not characters: a common Chinese character counts as 3, so 100 of
    // them come to 300.
    const bytes = new TextEncoder().encode([...texts.values()].join('')).length;
    if (texts.size > most.messages || bytes > most.bytes) {
      throw invalid({ from: '范围内的消息过多，请缩小时间范围。' });
    }
    // The fingerprint covers the mode, the rule version and each message id with its text, in
    // order. Anything added to what a step depends on belongs in it too, or a change there would
    // go unnoticed between preview and execution.
    const preview: DataExecutionPreview = {
      bytes,
      conversationId: stored.id,
      count: texts.size,
      fingerprint: factVersion(scope.mode, String(version), ...[...texts].flat()),
      policy: {
        messageRetentionDays: policy.channelMessageRetentionDays,
        recoveryDays: policy.channelRecoveryDays,
        tenantId,
        version,
      },
      ...(request.batch?.recoverUntil && { recoverUntil: request.batch.recoverUntil }),
      revision: stored.governance.revision,
      scope,
      tenantId: stored.tenantId,
    };
    return { preview, request, texts };
  }

  /** The texts that a step would touch, by message */
  function textsIn(
    stored: StoredConversation,
    { batch }: StoredDataRequest,
    { expiredOnly, from, mode, to }: DataExecutionScope,
    retentionDays: number,
  ): Map<string, string> {
    // The recovery date itself already counts as expired, so a restore must come before it.
    // Without a date the parse gives NaN, which compares as false, so such a batch never counts as
    // expired.
    const expired = Date.parse(batch?.recoverUntil ?? '') <= gateway.clock.now();
    if (batch && mode === 'RESTORE') {
      if (expired) throw conflict('该批次已超过恢复期限，不能恢复。');
      return batch.texts;
    }
    if (batch && mode === 'PURGE') return expired ? batch.texts : new Map();
    const [first, last] = [Date.parse(from), Date.parse(to)];
    // Written as a negation so that a date that cannot be parsed fails as well: NaN makes the
    // comparison false. Equal dates pass.
    if (!(first <= last)) throw invalid({ from: '开始时间不能晚于结束时间。' });
    // The border for `expiredOnly`: with 30 days of retention, a message sent exactly 30 days ago
    // is still kept, and one sent a millisecond earlier is expired.
    const kept = gateway.clock.now() - retentionDays * day;
    // What never reached the customer is no part of what was said to them.
    const unsent = book
      .messagesOf(stored)
      .filter(({ deliveryStatus }) => deliveryStatus === 'FAILED');
    const chosen = stored.messages.filter((message) => {
      if (mode === 'EXPORT' && unsent.some(({ id }) => id === message.id)) return false;
      // A download follows the batch of the earlier export, whatever the time a message was sent,
      // and leaves out those that have lost their text since.
      if (mode === 'DOWNLOAD') return hasText(message) && batch?.texts.has(message.id);
      const sentAt = Date.parse(message.sentAt);
      const isIn = sentAt >= first && sentAt <= last && (!expiredOnly || sentAt < kept);
      return isIn && hasText(message);
    });
    // Holds the texts as they are now, so blanking the messages later does not empty the map.
    return new Map(chosen.map(({ content, id }) => [id, content]));
  }

  function execute(
    stored: StoredConversation,
    { preview, request, texts }: Plan,
  ): DataExecutionStatus {
    const { policy, scope } = preview;
    const { expiredOnly, from, mode, to } = scope;
    if (mode === 'DELETE') {
      // The recovery period starts at the execution, not at the preview: 7 days mean 604,800,000
      // milliseconds from now.
      const recoverUntil = gateway.clock.now() + policy.recoveryDays * day;
      request.batch = { recoverUntil: new Date(recoverUntil).toISOString(), texts };
      // The messages stay and just their content goes. `hasText` then passes over them, so a later
      // step does not pick them again.
      write(stored, texts, () => '');
    } else if (mode === 'EXPORT') {
      request.batch = { texts };
    } else if (mode === 'RESTORE') {
      write(stored, texts, (text) => text);
    }
    if (mode === 'PURGE' || mode === 'RESTORE') delete request.batch;
    request.executionExpiredOnly = expiredOnly;
    request.executionFrom = from;
    // Besides informing the client, a status here bars the applicant from withdrawing the accepted
    // request; see `review` in the governance routes.
    request.executionStatus = statusAfter[mode];
    request.executionTo = to;
    return request.executionStatus;
  }
}

const hasText = ({ content, contentType }: StoredMessage): boolean =>
  contentType === 'text' && content !== '';

/**
 * Goes by message id, so a message that is not in the map, such as one received after a delete,
 * keeps its content during a restore.
 */
function write(
  { messages }: StoredConversation,
  texts: ReadonlyMap<string, string>,
  change: (text: string) => string,
): void {
  for (const message of messages) {
    const text = texts.get(message.id);
    if (text !== undefined) message.content = change(text);
  }
}

/** The same each time, however often it is asked for */
function exportOf({ displayName, id, messages }: StoredConversation, request: StoredDataRequest) {
  // The batch decides which messages are in, but the content comes from the messages themselves,
  // so text deleted after the export does not reappear in a rebuilt file.
  return {
    conversationId: id,
    customer: displayName,
    messages: messages
      .filter((message) => hasText(message) && request.batch?.texts.has(message.id))
      .map(({ content, reply, sentAt }) => ({
        content,
        direction: reply ? 'OUTBOUND' : 'INBOUND',
        sentAt,
      })),
    requestId: request.id,
  };
}
