/*
 * Reads the export options and the past jobs, requests a new export and downloads finished files.
 * Requests and downloads run in separate steps, so one does not hold up the other, while a second
 * start of the same kind is ignored as long as the first is busy. A successful request reloads the
 * list, and so does a download that ends in a 404.
 */
import { computed, reactive, ref } from 'vue';

import { describeMobileReadFailure } from '@/api/failures/mobile-failure';
import type { MobileReadFailure } from '@/api/failures/mobile-failure';
import { describeRequestFailure, refusalDetail } from '@/api/failures/request-failure';
import { normalizeRequestError } from '@/api/failures/request-error';
import { saveBufferAsFile } from '@/api/sales/sales-documents';
import {
  createTenantExportDownloadTicketApi,
  downloadTenantExportFileApi,
  getTenantExportOptionsApi,
  listTenantExportsApi,
  requestTenantExportApi,
} from '@/api/tenant-exports';
import type { TenantExportFile, TenantExportJob } from '@/api/tenant-exports';
import { definiteFailureStatus, localErrorMessage } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import { tellFailedWrite } from '@/records/writes/open-outcome';
import { useBlockRead } from '@/records/mobile/detail/use-record-block';
import { useStep } from '@/records/use-step';

const SHORTEST_REASON = 2;

/** The exports of the enterprise's data: what may be asked for, what was, and its files. */
export function useTenantExports() {
  const { data, failure, phase, reload, retrying } = useBlockRead(async (config) => {
    // Both are needed at once: if one of the two reads fails, `Promise.all` rejects and the block
    // gets neither.
    const [options, jobs] = await Promise.all([
      getTenantExportOptionsApi(config),
      listTenantExportsApi(config),
    ]);
    return { jobs: jobs.items ?? [], options };
  }, describeRead);
  const form = reactive({ attachments: true, reason: '' });
  const requesting = useStep({ describe });
  const fetching = useStep({ describe });
  /** The file that is on its way */
  const fetched = ref('');

  return {
    download,
    failure,
    fault: requesting.failure,
    fetched,
    form,
    jobs: computed(() => data.value?.jobs ?? []),
    options: computed(() => data.value?.options),
    phase,
    reload,
    request,
    requesting: requesting.busy,
    retrying,
  };

  async function request(): Promise<void> {
    const options = data.value?.options;
    // Without loaded options it is unknown what may be exported, and a second tap during a running
    // request must not send another.
    if (!options || requesting.busy.value) return;
    const reason = form.reason.trim();
    // The checks below write to the same ref that the page shows as `fault`, so the previous
    // message has to go first.
    requesting.failure.value = '';
    // Counted after trimming: a single letter between blanks is too short, two letters pass.
    if (reason.length < SHORTEST_REASON) {
      requesting.failure.value = '请填写导出原因（至少 2 个字）。';
    } else if (!options.businessAvailable) {
      requesting.failure.value = '请至少勾选一项要导出的记录。';
    } else {
      await requesting.run(
        async () => {
          // Attachments go along only if the options offer them and the form still asks for them.
          await requestTenantExportApi({
            businessScope: 'ALL',
            includeAttachments: options.attachmentsAvailable && form.attachments,
            modules: [],
            reason,
          });
          // Emptied only after the request went through, so that a failed one can be repeated
          // without typing the reason again.
          form.reason = '';
          void message.success('已提交资料导出申请，生成完成后可在此下载');
          await reload();
        },
        async (error) => {
          requesting.failure.value = await tellFailedWrite(error, describe(error), reload);
          // It came about after all.
          if (data.value?.options.activeRequestId) form.reason = '';
        },
      );
    }
  }

  async function download(job: TenantExportJob, file: TenantExportFile): Promise<void> {
    if (fetching.busy.value) return;
    // Job and file together name the file: job `j1` and file `f2` give `j1 f2`.
    fetched.value = `${job.id} ${file.id}`;
    await fetching.run(
      async (isCurrent) => {
        const ticket = await createTenantExportDownloadTicketApi(job.id, file.id);
        const bytes = await downloadTenantExportFileApi(ticket.downloadUrl);
        // Bytes that arrive for a download no longer current are not saved. An empty file name in
        // the ticket falls back to the one listed with the job.
        if (isCurrent()) saveBufferAsFile(bytes, ticket.fileName || file.fileName);
      },
      (error) => {
        void message.error(describe(error));
        // It can be fetched for some days only.
        if (definiteFailureStatus(error) === 404) void reload();
      },
    );
    fetched.value = '';
  }
}

function describe(error: unknown): string {
  // The more specific wording wins: the missing tenant first, then the message of a local error,
  // and only then the general description with its refusal detail.
  const known = tenantFault(error) ?? localErrorMessage(error);
  if (known) return known;
  const failure = describeRequestFailure(error, { action: 'action', surface: 'mobile-page' });
  return `${failure.message}${refusalDetail(failure) ?? ''}`;
}

function describeRead(error: unknown): MobileReadFailure {
  const failure = describeMobileReadFailure(error);
  return { ...failure, message: tenantFault(error) ?? failure.message };
}

/**
 * Answers `undefined` for any other code, which lets the `??` of both callers move on to their own
 * wording.
 */
const tenantFault = (error: unknown): string | undefined =>
  normalizeRequestError(error).code === 'TENANT_CONTEXT_FORBIDDEN'
    ? '登录身份缺少租户信息，请重新登录。'
    : undefined;
