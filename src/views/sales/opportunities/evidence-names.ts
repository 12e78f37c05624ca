import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { listApprovedContractsApi, listStageFilesApi } from '@/api/sales/stage-gates';

/** Files and contracts that can be named by now; without names the history still stands. */
export async function readEvidenceNames(
  opportunityId: string,
): Promise<ReadonlyMap<string, string>> {
  const [files, contracts] = await Promise.all([
    listStageFilesApi(opportunityId, CRM_TAKEOVER_CONFIG).catch(() => []),
    listApprovedContractsApi(opportunityId, CRM_TAKEOVER_CONFIG).catch(() => []),
  ]);
  return new Map([
    ...files.map(({ filename, id }) => [id, filename] as const),
    ...contracts.map(({ id, name, number }) => [id, `${number} · ${name}`] as const),
  ]);
}
