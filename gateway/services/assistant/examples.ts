/*
 * Puts together sample instructions that fit the rights of the user at the desk. On the media
 * page, with the right to write there, a fixed list is returned at once. Otherwise the user's own
 * customers and opportunities are read to supply names, and each sample is kept only if its
 * condition holds.
 */
import type { CustomerRecordPage } from '../../../src/api/sales/customer-records';
import type { OpportunityRecordPage } from '../../../src/api/sales/opportunity-records';
import { reaches } from '../../core/page-rights';
import { attempt, call } from './script';
import type { Desk, Script } from './script';

const MEDIA_PAGE = '/agent/new-media-growth';
const MEDIA_EXAMPLES = [
  '把客户常问的“报价改来改去容易发错金额”提炼成选题',
  '按最新选题生成短视频成品包草稿',
  '归档近 14 天获客复盘，下一轮只调整开场提问',
];

/** Instructions that work for this user, with names that the user may read; of the open page first. */
export function* examples(desk: Desk): Script<string[]> {
  const { gateway, page, user } = desk;
  const may = (path: string, button?: string) => reaches(gateway, user.id, path, button);
  if (page === MEDIA_PAGE && may(MEDIA_PAGE, 'CRM_NEW_MEDIA_WRITE')) return MEDIA_EXAMPLES;

  // A refused call yields a string instead of an answer, so a user who may not read customers or
  // opportunities still gets the remaining samples.
  const read = <Page>(path: string) => attempt(call<Page>(desk, 'GET', `/crm-api/v1/${path}`));
  const customers = yield* read<CustomerRecordPage>('customer-records?size=100');
  const opportunities = yield* read<OpportunityRecordPage>(
    'opportunity-records/page?pipeline=true&size=100',
  );
  const readable = typeof customers === 'string' ? [] : customers.answer.items;
  // Following up needs a customer whom the user may edit; a search needs only a readable one and
  // falls back to the first of the list.
  const own = readable.find(({ actions }) => actions.edit)?.customer.name;
  const customer = own ?? readable[0]?.customer.name;
  const opportunity =
    typeof opportunities === 'string'
      ? undefined
      : opportunities.answer.items.find(({ canEdit }) => canEdit)?.opportunity.name;
  // The texts are built before the conditions are applied, so one may contain “undefined”. Its
  // flag is then false and the last line drops it.
  const offered: [boolean, string][] = [
    [Boolean(customer) && may('/sales/customers'), `查询 ${customer}`],
    [
      may('/sales/customers', 'CRM_CUSTOMER_CREATE'),
      '新建客户 苏州湾精密光学有限公司，联系人 李文博',
    ],
    [may('/sales/leads', 'CRM_LEAD_WRITE'), '新建线索 园区展会咨询'],
    [
      Boolean(own) && may('/sales/follow-ups', 'CRM_FOLLOWUP_WRITE'),
      `跟进 ${own}：确认下周到访时间`,
    ],
    [may('/channels/conversations'), '起草回复：资料已发到您的邮箱，请查收'],
    [Boolean(opportunity), `修改商机 ${opportunity} 金额 1286000`],
    [Boolean(opportunity), `生成文档 ${opportunity}`],
    [may('/sales/opportunities'), '汇总商机'],
    [may('/office/tasks', 'CRM_OFFICE_TASK_WRITE'), '新建任务 准备周一的报价评审'],
  ];
  return offered.flatMap(([works, instruction]) => (works ? [instruction] : []));
}
