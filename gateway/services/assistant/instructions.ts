/*
 * Chooses the script for an instruction by trying an ordered table of patterns and running the
 * first that matches, with the captured groups as its arguments. An instruction without a match is
 * tried as a question about figures, and after that the user gets a list of examples; the one
 * picked, or the text typed instead, goes through the same process again. The order of the table
 * is part of its meaning: refusals and holds stand before the patterns that create records.
 */
import { creating } from './creation-orders';
import type { Pattern } from './creation-orders';
import { reviseContract, writeDocuments } from './documents';
import { examples } from './examples';
import { answerFigures } from './figures';
import { search } from './lookups';
import { archiveRetrospective, storeTopic, writePackage } from './media';
import {
  draftReply,
  followUp,
  newContact,
  newCustomer,
  newLead,
  newOpportunity,
  newTask,
} from './new-records';
import { changeAmount, sumUp } from './opportunities';
import { helpFor } from '../questions/help-docs';
import { ask, conclude, pause, useTool } from './script';
import type { Desk, Script } from './script';

/**
 * Groups are passed by position, so adding or moving one in a pattern shifts the arguments of its
 * script. An optional group that did not take part arrives as undefined, which lets the default of
 * the parameter apply.
 */
type Instruction = readonly [Pattern, (desk: Desk, ...words: string[]) => Script];

/** What the script understands, with what it does; anything else opens the list of examples. */
const known: readonly Instruction[] = [
  [/^(?:查询|查找|搜索|查看|查一下|查)[：:\s]*(.+?)[。？?！!]?$/, search],
  [/^跟进\s*(.+?)\s*[：:]\s*(.+)$/s, followUp],
  [/^起草回复\s*[：:]\s*(.+)$/s, draftReply],
  // Put into the box by the client itself
  [/^基于合同 ([\w-]+) 最新版本微调购买合同条款[^：]*：\s*(.+)$/s, reviseContract],
  [/^(?:怎么|怎样|如何)(.+)$/s, explain],
  [/^(?:删除|作废|批准|驳回|审批|合并|群发|发送|外发)/, refuse],
  [/(?:^|[，,；;。！!\s])[但请先暂]*(?:不要|不用|不必|别(?!克|墅))(?!忘)/, hold],
  [
    creating('客户', [
      { label: /联系人/ },
      { label: /(?:客户)?编号/ },
      { label: /建档依据/, text: true },
    ]),
    newCustomer,
  ],
  [creating('联系人', [{ label: /客户/ }, { label: /业务角色|职务/ }]), newContact],
  [
    creating('线索', [
      { label: /(?:公司|企业)(?:名称)?/ },
      { label: /联系人(?:姓名)?/ },
      { label: /需求(?:意向)?/, text: true },
      { label: /来源(?:说明)?/, text: true },
    ]),
    newLead,
  ],
  [
    creating(
      '(?:任务|待办)',
      [{ label: /说明/, text: true }, { label: /优先级/ }, { label: /截止(?:时间)?/ }],
      { text: true },
    ),
    newTask,
  ],
  [
    creating('商机', [
      { label: /客户/ },
      { label: /(?:预计)?金额/, text: true },
      { label: /(?:预计)?成交(?:日期)?/ },
    ]),
    newOpportunity,
  ],
  [
    /^(?:修改|更新)商机\s*(.+?)\s*的?(?:预计)?金额(?:改为|改成|为|到)?\s*((?:\d{1,3}(?:,\d{3})+|\d+)(?:\.\d{1,2})?)\s*(万?)元?[。！!]?$/,
    changeAmount,
  ],
  [/^生成文档\s*(.+?)[。！!]?$/, writeDocuments],
  [/^汇总(?:一下)?商机(?:[，,：:\s]+(只看.+?))?[。！!]?$/, sumUp],
  // The examples of the new-media workbench
  [/^把.*?[‘'“「](.+?)[’'”」].*?选题(?:.*?面向\s*([^，,。]+))?/s, storeTopic],
  [/生成.*成品包/s, writePackage],
  [
    /^(?=.*归档).*?(14|30|60)\s*天.*复盘(?:.*?只调整(.+?)(?:这一个变量)?[。！!]?$)?/s,
    archiveRetrospective,
  ],
];

export function* follow(desk: Desk, instruction: string): Script {
  // A pair of quotes around the whole is dropped first, then the polite opening: “请帮我查询云杉” becomes
  // 查询云杉. Most patterns are anchored at the start and would miss it otherwise.
  const text = instruction.trim().replace(/^[“"](.+)[”"]$/s, '$1');
  const order = text.replace(/^(?:请|麻烦|帮我|帮忙|给我|替我)+[，,\s]*/, '');
  // The first match wins. “跟进 云杉：客户说，不要再来电” is recorded as a follow-up because that entry stands
  // before the one for hold, which would match as well.
  for (const [pattern, script] of known) {
    const words = pattern.exec(order)?.slice(1);
    if (words) return yield* script(desk, ...words);
  }
  yield* pause(400);
  // A true result means that the answer has been concluded already, so nothing may follow it.
  if (yield* answerFigures(desk, order)) return;
  const options = yield* examples(desk);
  if (options.length === 0) {
    return yield* conclude(desk, '当前账号没有可供智能体使用的业务页面，请联系管理员开通权限。');
  }
  const { option, text: typed } = yield* ask(desk, {
    options: options.map((label, nth) => ({ id: `example-${nth + 1}`, label })),
    question: text === '帮助' ? '您可以这样下达指令：' : '没有理解这条指令。您可以这样说：',
    reason: '本地演示按脚本执行，没有语言模型。点击一项即可执行。',
  });
  // The ids count from 1 and the array from 0: example-3 leads to options[2]. Without a picked
  // option the typed text is the next instruction.
  const next = option ? options[Number(option.split('-')[1]) - 1] : typed;
  // A text that again matches nothing brings the list back; an empty answer ends the round.
  if (next) yield* follow(desk, next);
  else yield* conclude(desk, '已停下，没有执行任何操作。');
}

/** How the user does it alone; the agent may be able to do it, too. */
function* explain(desk: Desk, question: string): Script {
  // Entries without whole are passed over, so a result made up of those alone counts as no answer.
  const doc = helpFor(question, desk.user).find(({ whole }) => whole);
  if (!doc) {
    return yield* conclude(
      desk,
      '帮助资料中没有这个问题的答案，请在“问数与帮助”中换一种说法提问。',
    );
  }
  const steps = doc.steps.map((step, nth) => `${nth + 1}. ${step}`);
  yield* useTool(desk, 'load_skill', doc.title);
  yield* conclude(desk, [`${doc.title}：`, ...steps].join('\n'));
}

/** What is not to be done cannot be told from what is. */
function hold(desk: Desk): Script {
  return conclude(desk, '指令里有不要做的事，本次没有执行任何操作。请只写需要办理的内容。');
}

/**
 * Its pattern looks at the beginning of the instruction only, so “删除客户 云杉” comes here while the
 * same verb further on does not lead here by itself.
 */
function refuse(desk: Desk): Script {
  return conclude(
    desk,
    '删除、作废、合并、审批与对外发送始终由人工在对应页面完成，智能体不会代为执行。',
  );
}
