/*
 * Builds one map from id to display text for the files and contracts that stage evidence refers
 * to. Four reads run side by side, and contracts that the evidence mentions but the map lacks are
 * then looked up by id.
 */
import { getAllRecordFiles } from '@/api/record-files';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { listApprovedContractsApi, listStageFilesApi } from '@/api/sales/stage-gates';
import type { RecordedStageEvidence } from '@/api/sales/stage-gates';
import { readLinkedContract } from '@/records/sales/linked-contract';

/** Files and contracts of the evidence, also those that are gone since; without names the history still stands. */
export async function readEvidenceNames(
  opportunityId: string,
  recorded: Promise<readonly RecordedStageEvidence[]>,
): Promise<ReadonlyMap<string, string>> {
  // A failure of one of the three name reads counts as no names from it, while a failure of
  // recorded rejects the whole call.
  const [files, own, contracts, evidence] = await Promise.all([
    listStageFilesApi(opportunityId, CRM_TAKEOVER_CONFIG).catch(() => []),
    getAllRecordFiles('OPPORTUNITY', opportunityId, CRM_TAKEOVER_CONFIG).catch(() => undefined),
    listApprovedContractsApi(opportunityId, CRM_TAKEOVER_CONFIG).catch(() => []),
    recorded,
  ]);
  // Later entries win: an id that is in both file lists gets the plain filename of the stage
  // files, without the mark for a deleted one.
  const names = new Map([
    ...(own?.items ?? []).map(
      ({ filename, id, state }) =>
        [id, state === 'ACTIVE' ? filename : `${filename}（已删除）`] as const,
    ),
    ...files.map(({ filename, id }) => [id, filename] as const),
    ...contracts.map(({ id, name, number }) => [id, `${number} · ${name}`] as const),
  ]);
  // The empty array lets flatMap skip evidence without a contract, and the set has a contract that
  // is mentioned twice read once.
  const ids = new Set(evidence.flatMap(({ approvedContractId: id }) => id || []));
  const gone = [...ids].filter((id) => !names.has(id));
  await Promise.all(gone.map(async (id) => names.set(id, await contractName(id))));
  return names;
}

async function contractName(id: string): Promise<string> {
  const found = await readLinkedContract(id, CRM_TAKEOVER_CONFIG);
  if (!found) return '合同已不可查看';
  const { name, number, status } = found.data;
  return `${number} · ${name}${status === 'VOIDED' ? '（已作废）' : ''}`;
}
