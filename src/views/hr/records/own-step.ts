import { HR_FIELD_SCHEMAS } from '@/api/hr/record-fields';
import { hrFormDataOf } from '@/api/hr/record-form';
import { getHrRecordApi, listHrRecordHistoryApi, listHrRecordsApi } from '@/api/hr/records';
import type { HrRecord, HrRecordWrite } from '@/api/hr/records';
import { isNameOf } from '@/framework/auth/user-identity';
import { useUserStore } from '@/framework/stores';
import { sameContent } from '@/shared/same-content';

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
  const { userInfo } = useUserStore();
  const [fresh, history] = await Promise.all([getHrRecordApi(id), listHrRecordHistoryApi(id)]);
  return history
    .filter(({ action }) => action !== 'SENSITIVE_READ')
    .slice(0, fresh.version - version)
    .some(
      ({ action, actorName }) =>
        action === (auditCodes[step] ?? step) && isNameOf(userInfo, actorName),
    );
}

/** Whether a new record came about: one that says what was sent, as nobody has changed it since. */
export async function isStored(written: HrRecordWrite): Promise<boolean> {
  const { data, kind, subjectUserId, title } = written;
  const query = { keyword: title, page: 1, scope: 'ALL', size: 100 } as const;
  const { items } = await listHrRecordsApi(kind, query);
  const sent = hrFormDataOf({ data, kind });
  const keys = HR_FIELD_SCHEMAS[kind]
    .filter(({ key, sensitive }) => !sensitive && data[key])
    .map(({ key }) => key);
  return items.some((record) => {
    const stored = hrFormDataOf(record);
    return (
      record.version === 1 &&
      record.title === title &&
      // Payslips of one month are told apart by nothing else.
      (!subjectUserId || record.subjectUserId === subjectUserId) &&
      keys.every((key) => sameContent(stored[key], sent[key]))
    );
  });
}
