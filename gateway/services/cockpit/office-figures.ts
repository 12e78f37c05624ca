/*
 * Serves figures about a user's own office tasks and documents. A table says for each code which
 * page the user must have and how the records are read. Each stored item goes through a day
 * function: a day turns it into a MetricRecord, anything falsy leaves it out. The inner function
 * ask does the checks and the selection for both routes, so a report and its details rest on the
 * same records.
 */
import type {
  BiDetailPage,
  BiDimension,
  BiMetricDefinition,
  BiMetricReport,
  BiQuery,
  OfficeMetric,
} from '../../../src/api/bi/bi-analytics';
import { shanghaiToday } from '../../../src/shared/date-range';
import { forbidden, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { inGroup, isDue, reportOf } from '../metrics/metric-book';
import type { MetricRecord } from '../metrics/metric-records';
import { contentBook } from '../office-content/content-book';
import type { StoredContent } from '../office-content/stored-content';
import { taskBook } from '../office-tasks/task-book';
import type { StoredTask } from '../office-tasks/stored-task';
import { checkedQuery, cockpitReaders, detailPage } from './figures';

/**
 * One entry of the table. The date basis, name, rule and unit go to the client as part of the
 * definition, while page and recordsOf stay inside.
 */
interface OfficeSource {
  dateBasis: string;
  name: string;
  /** Where the records are read; whoever may not open it gets no figure of it. */
  page: string;
  recordsOf: (user: GatewayUser) => MetricRecord[];
  rule: string;
  unit: string;
}

/** None: the record does not count. */
type Day = false | null | string | undefined;

const path = '/crm-office/v1/office-analytics/:code';
const dimensions: BiDimension[] = ['NONE', 'DAY', 'MONTH', 'STATUS'];

/** Figures about the user's own work in the office. */
export function registerOfficeFigures(gateway: Gateway): void {
  const sources = gateway.part(officeSources);

  gateway.post<BiQuery, BiMetricReport>(
    path,
    ({ body, params, user }) => {
      const { definition, found, query } = ask(params.code, user, body);
      return reportOf(found, definition, query, gateway.clock.now());
    },
    cockpitReaders,
  );

  gateway.post<BiQuery, BiDetailPage>(
    `${path}/details`,
    ({ body, params, query, user }) =>
      detailPage(ask(params.code, user, body).found, query, gateway.clock.now()),
    cockpitReaders,
  );

  // The order of the checks decides the answer: an unknown code is not found, a missing page is
  // forbidden, and a bad query is invalid. Records are read only after all three have passed.
  function ask(code: string | undefined, user: GatewayUser, sent: BiQuery) {
    // hasOwn keeps names inherited from Object.prototype, such as toString, from passing as a
    // code.
    const source = code && Object.hasOwn(sources, code) && sources[code as OfficeMetric];
    if (!source) throw notFound('没有这项指标。');
    const { page, recordsOf, ...words } = source;
    if (!(page in user.pages)) throw forbidden('当前账号没有对应办公菜单的权限，不能统计。');
    // The scope is forced to SELF whatever was sent, since the sources select by the id of the
    // user.
    const query = checkedQuery({ ...sent, scope: 'SELF' }, { dimensions });
    const definition: BiMetricDefinition = { ...words, code, dimensions, monetary: false };
    const due = recordsOf(user).filter((record) => isDue(record, {}, query));
    return { definition, found: inGroup(due, query), query };
  }
}

function officeSources(gateway: Gateway): Readonly<Record<OfficeMetric, OfficeSource>> {
  const contents = gateway.part(contentBook);
  const tasks = gateway.part(taskBook);
  // A function and not a value: the table is built once at registration, but whether a task is
  // overdue must be judged at each request.
  const now = () => gateway.clock.now();

  // The outer call fixes which date of a task counts, the inner one runs for each request. flatMap
  // lets recordOf drop a task by returning an empty list.
  const ownTasks =
    (dayOf: (task: StoredTask) => Day) =>
    ({ id }: GatewayUser): MetricRecord[] =>
      tasks.of(id).flatMap((task) => recordOf('OFFICE_TASK', { ...task, day: dayOf(task) }));

  // Works like ownTasks, but the day function also gets the user id, because it has to decide
  // whether the document concerns this user at all. The source of a report is its period type,
  // that of other documents their kind.
  const documents =
    (dayOf: (document: StoredContent, userId: string) => Day) =>
    (user: GatewayUser): MetricRecord[] =>
      contents.of(user).flatMap((document) =>
        recordOf('OFFICE_DOCUMENT', {
          ...document,
          day: dayOf(document, user.id),
          source: document.kind === 'REPORT' ? document.periodType : document.kind,
        }),
      );

  // A document counts on its business date if it has the right kind, belongs to the user and has
  // one of the three statuses. A colleague's published log gives null and is dropped by recordOf.
  const written =
    (kind: StoredContent['kind']) =>
    ({ businessDate, ...document }: StoredContent, userId: string) =>
      document.kind === kind &&
      document.ownerUserId === userId &&
      ['PUBLISHED', 'REVIEWED', 'SUBMITTED'].includes(document.status)
        ? businessDate
        : null;

  // Gives the user's own recipient entry, not a day: null for other kinds, undefined for someone
  // who is not a recipient. The announcement metrics use it as a condition in front of the
  // business date.
  const received = ({ kind, recipients }: StoredContent, userId: string) =>
    kind === 'ANNOUNCEMENT' ? recipients.find((recipient) => recipient.userId === userId) : null;

  // The day functions chain conditions with && and put the date last, so a failed condition yields
  // something falsy. A task without a due date parses to NaN, which is never less than now, and so
  // is not overdue.
  return {
    TASK_CREATED: {
      dateBasis: 'created_at',
      name: '本人新增办公任务',
      page: '/office/tasks',
      recordsOf: ownTasks(({ createdAt }) => createdAt),
      rule: '统计期内新增、现由本人负责的办公任务，含子任务。',
      unit: '项',
    },
    TASK_COMPLETED: {
      dateBasis: 'completed_at',
      name: '本人完成办公任务',
      page: '/office/tasks',
      recordsOf: ownTasks(({ status, updatedAt }) => status === 'COMPLETED' && updatedAt),
      rule: '统计期内由本人完成的办公任务，含子任务。',
      unit: '项',
    },
    TASK_OVERDUE: {
      dateBasis: 'due_at',
      name: '本人当前逾期任务',
      page: '/office/tasks',
      recordsOf: ownTasks(
        ({ dueAt, status }) => status === 'OPEN' && Date.parse(dueAt ?? '') < now() && dueAt,
      ),
      rule: '截止时间在统计期内、现在已经过期且仍未完成的本人任务。',
      unit: '项',
    },
    LOG_PUBLISHED: {
      dateBasis: 'business_date',
      name: '本人工作日志',
      page: '/office/logs',
      recordsOf: documents(written('LOG')),
      rule: '业务日期在统计期内、已经发布的本人工作日志。',
      unit: '篇',
    },
    REPORT_SUBMITTED: {
      dateBasis: 'business_date',
      name: '本人已提交日报/周报/月报',
      page: '/office/reports',
      recordsOf: documents(written('REPORT')),
      rule: '期间首日在统计期内、已经提交的本人员工报告。',
      unit: '份',
    },
    ANNOUNCEMENT_RECEIVED: {
      dateBasis: 'business_date',
      name: '本人收到公告',
      page: '/office/announcements',
      recordsOf: documents((document, id) => received(document, id) && document.businessDate),
      rule: '业务日期在统计期内、发给本人且仍有效的公告。',
      unit: '条',
    },
    ANNOUNCEMENT_READ: {
      dateBasis: 'business_date',
      name: '本人已读公告',
      page: '/office/announcements',
      recordsOf: documents(
        (document, id) => received(document, id)?.readAt && document.businessDate,
      ),
      rule: '业务日期在统计期内、本人已经确认阅读的公告。',
      unit: '条',
    },
  };
}

/**
 * Returns one record or none, ready for flatMap. Each record has the value 1, so adding up the
 * values counts the records.
 */
function recordOf(
  entityType: MetricRecord['entityType'],
  record: {
    day: Day;
    id: string;
    ownerUserId: string;
    source?: string;
    status: string;
    title: string;
  },
): MetricRecord[] {
  const { day, id, ownerUserId: owner, source = '', status, title: label } = record;
  if (!day) return [];
  // Ten characters are a plain date and stay as they are. Longer text is a timestamp and becomes
  // its day in Shanghai: 17:00 UTC on the 1st counts for the 2nd.
  const counted = day.length > 10 ? shanghaiToday(Date.parse(day)) : day;
  return [{ day: counted, entityId: id, entityType, id, label, owner, source, status, value: '1' }];
}
