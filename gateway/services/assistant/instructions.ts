import { reviseContract, writeDocuments } from './documents';
import { search } from './lookups';
import { draftReply, followUp, newCustomer, newLead } from './new-records';
import { changeAmount, sumUp } from './opportunities';
import { ask, attempt, call, conclude, pause } from './script';
import type { Desk, Script } from './script';
import type { CustomerRecordPage } from '../../../src/api/sales/customer-records';
import type { OpportunityRecordPage } from '../../../src/api/sales/opportunity-records';

/** What the script understands, with what it does; anything else opens the list of examples. */
const known: readonly [RegExp, (desk: Desk, ...words: string[]) => Script][] = [
  [/^查询\s*(.+)$/, search],
  [/^新建客户\s*(.+?)\s*[，,]\s*联系人\s*(.+)$/, newCustomer],
  [/^新建客户\s*(.+)$/, newCustomer],
  [/^新建线索\s*(.+)$/, newLead],
  [/^跟进\s*(.+?)\s*[：:]\s*(.+)$/s, followUp],
  [/^起草回复\s*[：:]\s*(.+)$/s, draftReply],
  [/^修改商机\s*(.+?)\s*金额\s*([\d,]+(?:\.\d{1,2})?)$/, changeAmount],
  [/^生成文档\s*(.+)$/, writeDocuments],
  [/^汇总商机$/, sumUp],
  // Put into the box by the client itself
  [/^基于合同 ([\w-]+) 最新版本微调购买合同条款[^：]*：\s*(.+)$/s, reviseContract],
];

export function* follow(desk: Desk, instruction: string): Script {
  const text = instruction.trim();
  for (const [pattern, script] of known) {
    const words = pattern.exec(text)?.slice(1);
    if (words) return yield* script(desk, ...words);
  }
  yield* pause(400);
  const options = yield* examples(desk);
  if (options.length === 0) {
    return yield* conclude(desk, '当前账号没有可供智能体使用的业务页面，请联系管理员开通权限。');
  }
  const { option, text: typed } = yield* ask(desk, {
    options: options.map((label, nth) => ({ id: `example-${nth + 1}`, label })),
    question: text === '帮助' ? '您可以这样下达指令：' : '没有理解这条指令。您可以这样说：',
    reason: '本地演示按脚本执行，没有语言模型。点击一项即可执行。',
  });
  const next = option ? options[Number(option.split('-')[1]) - 1] : typed;
  if (next) yield* follow(desk, next);
  else yield* conclude(desk, '已停下，没有执行任何操作。');
}

/** With names that the user may read. */
function* examples(desk: Desk): Script<string[]> {
  const read = <Page>(path: string) => attempt(call<Page>(desk, 'GET', `/crm-api/v1/${path}`));
  const customers = yield* read<CustomerRecordPage>('customer-records?size=100');
  const opportunities = yield* read<OpportunityRecordPage>(
    'opportunity-records/page?pipeline=true&size=100',
  );
  const customer =
    typeof customers === 'string'
      ? undefined
      : customers.answer.items.find(({ actions }) => actions.edit)?.customer.name;
  const record =
    typeof opportunities === 'string'
      ? undefined
      : opportunities.answer.items.find(({ canEdit }) => canEdit);
  const opportunity = record?.opportunity.name;
  const { pages } = desk.user;
  return [
    ...(customer ? [`查询 ${customer}`] : []),
    ...('/sales/customers' in pages ? ['新建客户 苏州湾精密光学有限公司，联系人 李文博'] : []),
    ...('/sales/leads' in pages ? ['新建线索 园区展会咨询'] : []),
    ...(customer ? [`跟进 ${customer}：确认下周到访时间`] : []),
    ...('/channels/conversations' in pages ? ['起草回复：资料已发到您的邮箱，请查收'] : []),
    ...(opportunity ? [`修改商机 ${opportunity} 金额 1286000`, `生成文档 ${opportunity}`] : []),
    ...('/sales/opportunities' in pages ? ['汇总商机'] : []),
  ];
}
