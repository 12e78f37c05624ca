/*
 * Derives an analysis from a transcript by matching words, without any model. The text is cut into
 * sentences, which are parted into what the customer side said and what sales promised. Facts,
 * concerns, actions and the summary are then built from these two lists.
 */
import type {
  ConcernKind,
  InsightAnalysis,
  IntentProfileField,
} from '../../../src/api/agent/intelligence-terms';
import type { TranscriptSegment } from '../../../src/api/channels/communication-rules';

/** Words by which a sentence tells something of the customer's profile */
const profileWords: readonly [IntentProfileField, RegExp][] = [
  ['budget', /预算|万元/],
  ['need', /需要|采购|想要/],
  ['decision', /决定|拍板|审批|总监|总经理/],
  ['timeline', /月|下周|年底|季度/],
  ['industry', /行业|我们是?做/],
  ['currentSolution', /目前用|现在用/],
  ['scale', /\d+人|条产线/],
  ['business', /主要生产|主营/],
];
/**
 * Order decides: a sentence that matches several rows takes the kind of the first.
 */
const concernWords: readonly [ConcernKind, RegExp][] = [
  ['OBSERVED', /故障|排队|延误|投诉/],
  ['INFERRED', /担心|顾虑|超过/],
  ['PREDICTED', /重新走审批|停产|停线/],
];
/** Who has no budget has told nothing that speaks for a purchase. */
const denial = /没有|还没|未定|暂无|无法|不(?:能|会|是|需|考虑|打算|想|采购)/;
const promise = /会|将|给您|发您|马上|安排|整理|准备|提供|寄出|答复|回复/;
const most = 4;

/** What a proofread transcript says; every finding quotes the sentence that it comes from. */
export function findingsIn(
  segments: readonly Pick<TranscriptSegment, 'role' | 'text'>[],
  strategies: InsightAnalysis['strategies'],
): InsightAnalysis {
  const said = segments.flatMap(({ role, text }) =>
    // A question promises nothing, and says nothing of the customer.
    (text.match(/[^。！？\n]+[。！？]?/g) ?? [])
      .filter((sentence) => sentence.trim() && !sentence.endsWith('？'))
      .map((sentence) => ({ role, sentence: sentence.trim().replace(/[。！]$/, '') })),
  );
  // Any role other than SALES counts as the customer side.
  const heard = said.filter(({ role }) => role !== 'SALES').map(({ sentence }) => sentence);
  const promised = said
    .filter(({ role, sentence }) => role === 'SALES' && tells(promise, sentence))
    .map(({ sentence }) => sentence);

  const facts = profileWords.flatMap(([field, words]) => {
    // Clauses are judged one by one: in 今年没有预算，需要一份报价 the first is denied, yet the second still
    // gives a need. The quote keeps the whole sentence.
    const told = heard.flatMap((quote) =>
      quote.split('，').map((value) => ({ field, quote, value })),
    );
    // At most one fact per field, the earliest that fits. Since the list is cut to four later,
    // fields further up in profileWords win.
    return told.find(({ value }) => tells(words, value)) ?? [];
  });
  const concerns = heard.flatMap((quote) => {
    const [kind] = concernWords.find(([, words]) => words.test(quote)) ?? [];
    return kind ? [{ kind, quote, text: quote }] : [];
  });
  // The follow-up action below quotes the last sentence heard, the only one if there is just one,
  // or nothing.
  const [first = '', ...others] = heard;
  return {
    actions: [
      ...promised.slice(0, 2).map((quote) => ({
        quote,
        rationale: '沟通中已向客户承诺。',
        title: `落实承诺：${quote}`.slice(0, 200),
      })),
      {
        quote: others.at(-1) ?? first,
        rationale: '确认客户最后提到的事项。',
        title: '就沟通结果书面回复客户并约定下次联系',
      },
    ],
    concerns: concerns.slice(0, most),
    facts: facts.slice(0, most),
    strategies: strategies.slice(0, most),
    summary: `客户表示：${heard.slice(0, 3).join('；')}。`,
  };
}

/**
 * A denial overrules any match: 不会 contains 会, which alone would pass as a promise. The patterns
 * carry no g flag, so test keeps no position between calls.
 */
const tells = (words: RegExp, text: string): boolean => words.test(text) && !denial.test(text);
