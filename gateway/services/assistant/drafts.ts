/*
 * Keeps receipts for records that a page has saved on the agent's behalf, and lets the user take
 * such a record back. When a receipt is noted, the record's current version is stored beside it,
 * outside the session. A withdrawal goes ahead only if the record still has that version, and then
 * uses the ordinary delete or cancel route in the user's name.
 */
import type { CommanderSession, DraftReceipt } from '../../../src/api/agent/commander';
import type { CreatedDraftReceipt } from '../../../src/api/agent/ui-actions';
import { conflict } from '../../core/error';
import type { Gateway } from '../../core/types';
import { leadBook } from '../leads/lead-book';
import { taskBook } from '../office-tasks/task-book';
import { sessionBook } from './session-book';
import type { StoredSession } from './session-book';

/**
 * Versions are handled as strings for every kind: a lead's `updatedAt` as it is, a task's revision
 * as digits, which `undo` turns back into a number.
 */
interface Withdrawal {
  /** The call that undoes the saving of a record as it was then */
  undo: (id: string, version: string) => readonly [path: string, body: object];
  /**
   * Undefined if the record cannot be found; such a draft is never withdrawable.
   */
  versionOf: (gateway: Gateway, id: string) => string | undefined;
}

/** What can be taken back; everything else is dealt with on its own page. */
const WITHDRAWALS: Readonly<Record<string, Withdrawal>> = {
  lead: {
    undo: (id, expectedUpdatedAt) => [
      `/crm-api/v1/leads/${id}/management-action`,
      { action: 'DELETE', expectedUpdatedAt },
    ],
    versionOf: (gateway, id) => gateway.part(leadBook).leads.get(id)?.lead.updatedAt,
  },
  office_task: {
    undo: (id, revision) => [
      `/crm-office/v1/office-tasks/${id}/cancel`,
      { expectedRevision: Number(revision), reason: '智能体新建后撤回' },
    ],
    versionOf: (gateway, id) => gateway.part(taskBook).find(id)?.revision.toString(),
  },
};

/** The version in which each record was saved, by its receipt. */
const savedVersions = () => new Map<string, string>();

/** Notes what a page saved for the agent. */
export function noteDraft(
  gateway: Gateway,
  stored: StoredSession,
  created: CreatedDraftReceipt,
): void {
  const { entityType, summary, targetId, targetRoute, withdrawable } = created;
  const { approvalMode, draftReceipts } = stored.session;
  // Read now, not at withdrawal, so later changes show. A kind without an entry in `WITHDRAWALS`
  // gives undefined, and its receipt is marked as not withdrawable even if the page said
  // otherwise.
  const version = WITHDRAWALS[entityType]?.versionOf(gateway, targetId);
  const receipt: DraftReceipt = {
    entityType,
    receiptId: crypto.randomUUID(),
    state: 'CREATED',
    summary,
    targetId,
    targetRoute,
    withdrawable: withdrawable && version !== undefined,
  };
  draftReceipts.push(receipt);
  if (version) gateway.part(savedVersions).set(receipt.receiptId, version);
  // Any other was saved because the user said so.
  if (approvalMode === 'AUTO_SAVE_DRAFTS' && receipt.withdrawable) {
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
      const { entityType, receiptId, targetId = '' } = receipt;
      const withdrawal = WITHDRAWALS[entityType];
      const version = gateway.part(savedVersions).get(receiptId);
      // A record that has vanished has no version and so fails the comparison like a changed one.
      if (!withdrawal || !version || withdrawal.versionOf(gateway, targetId) !== version) {
        throw conflict('该记录在保存后已有人继续处理，不能撤回，请前往业务页面核对。');
      }
      // Sends the noted version along, and comes before the receipt is changed: if the call
      // throws, the receipt stays `CREATED` and can be tried again.
      await gateway.actFor(user)('POST', ...withdrawal.undo(targetId, version));
      Object.assign(receipt, { state: 'WITHDRAWN', withdrawable: false });
      book.log(stored, 'DRAFT_WITHDRAWN');
      return { message: `已撤回：${receipt.summary}`, session: stored.session };
    },
  );
}
