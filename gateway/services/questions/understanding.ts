/*
 * Turns the text of one question into an Asked by taking recognised words out of a shared Wording,
 * step by step. Each step sees only what the earlier ones left, so their order decides the
 * meaning: people and periods go before grouping, scope and currency, and filters before subjects.
 * Filler words go last, and whatever still stands then is reported as unknown.
 */
import type { BiApprovalType } from '../../../src/api/bi/data-questions';
import type { BiScope } from '../../../src/api/bi/bi-analytics';
import { shanghaiToday } from '../../../src/shared/date-range';
import type { Gateway, GatewayUser } from '../../core/types';
import { groupingNamed, groupings } from './groupings';
import type { Grouping } from './groupings';
import { peopleNamed } from './people-named';
import type { NamedPeople } from './people-named';
import { takePeriods } from './periods';
import type { Period } from './periods';
import { subjectsNamed, takeFilters, takeSubjects } from './subjects';
import type { Filter, Subject } from './subjects';
import { wordingOf } from './wording';

/** What a question asks for; whatever it does not name is left open. */
export interface Asked {
  /**
   * Undefined unless the question asks what waits for the user's approval; if it does but names no
   * kind, all three are listed.
   */
  approvals?: BiApprovalType[];
  currency?: string;
  filters: Filter[];
  /** Held against the target */
  goal: boolean;
  people: NamedPeople;
  periods: Period[];
  scope?: BiScope;
  subjects: Subject[];
  /** It only changes a part of the question before. */
  goesOn: boolean;
  grouping?: Grouping;
  /** Words that nothing was made of */
  unknown: string[];
  /** Who is first */
  who: boolean;
}

type Words<T> = readonly (readonly [T, RegExp])[];

/**
 * The first entry that matches wins, so the order counts: "我部门" is taken whole as DEPARTMENT,
 * while SELF, if tried earlier, would take its "我".
 */
const scopes: Words<BiScope> = [
  ['DEPARTMENT', /(本|我们?|所在)?部门/],
  ['TENANT', /(本|全|整个|我们?)?(企业|单位|公司)/],
  ['SELF', /本人|我(自己|个人|的)?(?!们)/],
];
const currencies: Words<string> = [
  ['CNY', /人民币|CNY/],
  ['USD', /美元|美金|USD/],
  ['EUR', /欧元|EUR/],
];
const approvals: Words<BiApprovalType> = [
  ['CONTRACT', /合同/],
  ['INVOICE', /发票|开票/],
  ['PAYMENT', /回款|收款/],
];

/**
 * Has to be taken before the scopes, or the "我" in "帮我" would be read as SELF.
 */
const polite = /请问|^请|[帮给让]我|告诉我|我?想(知道|看看?|了解)|我要看?/;
/** Said, but asking for nothing by themselves */
const small = new RegExp(
  [
    '查询|查一下|查看|查|看一下|看看|看|统计|显示',
    '一下|情况|数据|怎么样|如何|什么|有|是|一共|总共|合计|总计|共|总数|数量|次数|个数|量',
    '记录|列表|明细|分布|分组|分别|销售|同事|经理|申请|目前|当前|现在|截至|以来|至今|我们|那么?|负责',
    '换成|改成|呢|吗|啊|呀|吧|了|的|和|与|及|跟|在|里|内|中|[个条家笔份次位单人数，,、：:；;]',
  ].join('|'),
);

/** Takes a question apart. Nothing is looked up but the names of colleagues. */
export function understanding(gateway: Gateway) {
  const takePeople = gateway.part(peopleNamed);

  return (question: string, user: GatewayUser): Asked => {
    const wording = wordingOf(question);
    const first = <T>(words: Words<T>) => words.find(([, pattern]) => wording.takes(pattern))?.[0];
    // Read before any word is taken, since later steps remove "那" and "呢" themselves.
    const goesOn = /^(那|换成|改成)|呢$/.test(wording.left()[0] ?? '');
    const forApproval = wording.takes(/(等|待|需要)我审批/);
    wording.takes(polite);
    const people = takePeople(wording, user);
    const periods = takePeriods(wording, shanghaiToday(gateway.clock.now()));
    // Taken here so that the subjects no longer see these words: "待我审批的合同" gives CONTRACT and no
    // contract subject.
    const kinds = forApproval
      ? approvals.filter(([, words]) => wording.takes(words)).map(([kind]) => kind)
      : undefined;
    // "谁的回款最多", though not "回款最多的客户"
    const who = wording.takes(/谁的?|哪[位个](同事|销售|员工|人)的?/);
    if (who) wording.takes(/最[多高好](?!的?(客户|合同|商机|线索|产品|公司))/);
    const grouping = who
      ? groupingNamed('负责人')
      : groupings.find(({ words }) => wording.takes(words));
    const scope = first(scopes);
    const currency = first(currencies);
    const goal = wording.takes(/目标(完成|达成)?[率得]?|(完成|达成)率/);
    const filters = takeFilters(wording, question);
    const subjects = takeSubjects(wording);
    // "打了多少电话" is shortened to "打电话", which the call filter takes whole; with no subject left, the
    // follow-up records are meant.
    const isCall = subjects.length === 0 && filters.some(({ family }) => family === 'FOLLOW');
    // Comes after the subjects because it shares words with them: had "数量" gone first, "合同数量"
    // would ask for the contract amount as well.
    wording.takes(small);
    return {
      approvals: kinds?.length === 0 ? approvals.map(([kind]) => kind) : kinds,
      currency,
      filters,
      goal,
      goesOn,
      grouping,
      people,
      periods,
      scope,
      subjects: isCall ? subjectsNamed('跟进记录') : subjects,
      unknown: wording.left(),
      who,
    };
  };
}
