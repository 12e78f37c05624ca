/*
 * Lists the user's own audit entries and saves expired ones as JSON files, batch by batch. `open`
 * starts at the first batch, and each `archive` saves one file and moves the cursor on until no
 * next one is given. Errors, notices and the busy state are those of the governance object, so
 * both show in the same place.
 */
import { computed, ref, shallowRef } from 'vue';

import { describeConfigurationError } from '@/api/configuration/configuration-error';
import {
  archiveExpiredAuditApi,
  listGovernanceAuditApi,
  type GovernanceAuditEntry,
} from '@/api/configuration/governance';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

import { matchingAudit } from './audit-rows';
import type { Governance } from './use-governance';

export type OwnAudit = ReturnType<typeof useOwnAudit>;

/** What the user downloaded and exported; expired entries are copied out in batches. */
export function useOwnAudit(options: { governance: () => Governance }) {
  // Undefined until the first answer, which lets `read` tell an empty audit from one not yet
  // loaded.
  const entries = shallowRef<readonly GovernanceAuditEntry[]>();
  const filter = ref('');
  const archiving = ref(false);
  const reason = ref('');
  /** Where the next batch begins; null for the first one. */
  const cursor = ref<null | string>(null);

  return {
    archive,
    archiving,
    cancel,
    filter,
    load,
    open,
    reason,
    read: computed(() => entries.value !== undefined),
    rows: computed(() => matchingAudit(entries.value ?? [], filter.value)),
  };

  async function load() {
    const { error, visit } = options.governance();
    const isCurrent = visit();
    error.value = '';
    try {
      const answer = await listGovernanceAuditApi();
      if (isCurrent()) entries.value = answer;
    } catch (failure) {
      if (isCurrent()) error.value = describeConfigurationError(failure, 'read');
    }
  }

  function open() {
    const { error, locked, mayPublish } = options.governance();
    if (locked.value || !mayPublish.value) return;
    error.value = '';
    reason.value = '';
    cursor.value = null;
    archiving.value = true;
  }

  function cancel() {
    // A batch under way can't be cancelled; the dialog stays until it has ended.
    if (!options.governance().busy.value) archiving.value = false;
  }

  async function archive() {
    const { busy, info, mayPublish, work } = options.governance();
    if (busy.value || !mayPublish.value || !reason.value.trim()) return;
    await work(async (isCurrent) => {
      const batch = await archiveExpiredAuditApi(reason.value.trim(), cursor.value);
      if (!isCurrent()) return;
      const content = JSON.stringify(batch, null, 2);
      saveDownloadedFile(
        new Blob([content], { type: 'application/json' }),
        'crm-own-expired-audit.json',
      );
      // Moved on only after the file was handed over, so a failed request can be repeated for the
      // same batch. A missing next cursor becomes null, which closes the dialog; any other keeps
      // it open.
      cursor.value = batch.nextCursor ?? null;
      archiving.value = cursor.value !== null;
      info.value = archiving.value
        ? '本批归档响应已生成；核对保存后可继续下载下一批。服务器原记录保留。'
        : '归档响应已生成，请核对下载文件；服务器原记录保留。';
      // The list is read again after each batch.
      await load();
    });
  }
}
