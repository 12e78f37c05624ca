import { getHrRecordApi, listHrRecordHistoryApi } from '@/api/hr/records';
import type { HrRecord } from '@/api/hr/records';
import { useUserStore } from '@/framework/stores';

/** What the management history calls a step, where it has a name of its own. */
const auditCodes: Readonly<Record<string, string>> = {
  EVALUATE: 'PERFORMANCE_EVALUATE',
  FEEDBACK: 'INTERVIEW_FEEDBACK',
  HANDOVER: 'PLATFORM_HANDOVER_RECORDED',
};

/**
 * Whether the signed-in user has taken this step on a record since it was read as it is given.
 * Amounts, scores and feedback never come back, so that only version and history can tell.
 */
export async function wasDoneByMe(
  { id, version }: Pick<HrRecord, 'id' | 'version'>,
  step: string,
): Promise<boolean> {
  const ownName = useUserStore().userInfo?.realName;
  const [fresh, history] = await Promise.all([getHrRecordApi(id), listHrRecordHistoryApi(id)]);
  return history
    .filter(({ action }) => action !== 'SENSITIVE_READ')
    .slice(0, fresh.version - version)
    .some(
      ({ action, actorName }) => action === (auditCodes[step] ?? step) && actorName === ownName,
    );
}
