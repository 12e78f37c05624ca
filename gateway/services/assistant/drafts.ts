import type { CommanderSession, DraftReceipt } from '../../../src/api/agent/commander';
import type { CreatedDraftReceipt } from '../../../src/api/agent/ui-actions';
import { conflict } from '../../core/error';
import type { Gateway } from '../../core/types';
import { leadBook } from '../leads/lead-book';
import { sessionBook } from './session-book';
import type { StoredSession } from './session-book';

/** The version in which each lead was saved. */
const savedVersions = () => new Map<string, string>();

const leadOf = (gateway: Gateway, id: string) => gateway.part(leadBook).leads.get(id)?.lead;

/** Notes what a page saved for the agent. Only leads can be removed again. */
export function noteDraft(
  gateway: Gateway,
  stored: StoredSession,
  created: CreatedDraftReceipt,
): void {
  const { entityType, summary, targetId, targetRoute, withdrawable } = created;
  const { approvalMode, draftReceipts } = stored.session;
  const lead = entityType === 'lead' ? leadOf(gateway, targetId) : undefined;
  const receipt: DraftReceipt = {
    entityType,
    receiptId: crypto.randomUUID(),
    state: 'CREATED',
    summary,
    targetId,
    targetRoute,
    withdrawable: withdrawable && lead !== undefined,
  };
  draftReceipts.push(receipt);
  if (lead) gateway.part(savedVersions).set(receipt.receiptId, lead.updatedAt);
  if (approvalMode === 'AUTO_SAVE_DRAFTS') {
    gateway.part(sessionBook).log(stored, 'DRAFT_AUTO_SAVED', { entityType, summary });
  }
}

export function registerDrafts(gateway: Gateway, root: string): void {
  const book = gateway.part(sessionBook);

  gateway.post<never, { message: string; session: CommanderSession }>(
    `${root}/drafts/:receiptId/withdraw`,
    async ({ params, user }) => {
      const { receipt, stored } = book.withReceipt(params.receiptId, user);
      if (!receipt.withdrawable || receipt.state !== 'CREATED') {
        throw conflict('该草稿已不能撤回，请前往业务页面处理。');
      }
      const { receiptId, targetId = '' } = receipt;
      const expectedUpdatedAt = gateway.part(savedVersions).get(receiptId);
      if (leadOf(gateway, targetId)?.updatedAt !== expectedUpdatedAt) {
        throw conflict('该记录在保存后已有人继续处理，不能撤回，请前往业务页面核对。');
      }
      const body = { action: 'DELETE', expectedUpdatedAt };
      const path = `/crm-api/v1/leads/${targetId}/management-action`;
      await gateway.actFor(user)('POST', path, body);
      Object.assign(receipt, { state: 'WITHDRAWN', withdrawable: false });
      book.log(stored, 'DRAFT_WITHDRAWN');
      return { message: `已撤回：${receipt.summary}`, session: stored.session };
    },
  );
}
