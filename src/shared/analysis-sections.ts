/**
 * Cuts a written analysis into titled parts, line by line. A heading opens a part, other lines
 * join the latest one without their list marker, and empty parts are dropped at the end. What
 * precedes the first heading goes under `分析内容`.
 */
export interface AnalysisSection {
  items: string[];
  title: string;
}

const TITLES = [
  '结论',
  '客户画像',
  '下一步',
  '待确认',
  '建议话术',
  '销冠话术',
  '风险',
  '依据',
  '有效性核实',
  '沟通重点',
  '阶段判断',
  '推进条件',
  '需求确认清单',
  '预算与范围',
  '规模与上线',
  '决策与采购',
  '待确认与风险',
];
const BRACKETED = new RegExp(`^[【[](${TITLES.join('|')})[】\\]]\\s*(.*)$`);
const NUMBERED = /^(?:[一二三四五六七八九十]+[、.．]|#{1,3}) *(.{1,35})$/;
/** A number keeps its decimals. */
const MARKER = /^(?:[-*] +|\d+(?:、|\.(?!\d)) *)/;

export const withoutMarker = (line: string): string => line.trim().replace(MARKER, '');

/** The parts of a written analysis, by its headings; those without a word are left out. */
export function analysisSectionsOf(text: string): AnalysisSection[] {
  const sections: AnalysisSection[] = [{ items: [], title: '分析内容' }];
  for (const line of text.split(/\r?\n/).map((part) => part.trim())) {
    if (!line) continue;
    // `【风险】 预算未定` gives the title `风险` and a first item; a bracketed word outside `TITLES` stays
    // text.
    const [, bracketed, rest] = BRACKETED.exec(line) ?? [];
    // `一、` or `#` makes a heading only with at most 35 characters after it.
    const title = bracketed ?? NUMBERED.exec(line)?.[1];
    if (title) sections.push({ items: rest ? [rest] : [], title });
    else sections.at(-1)?.items.push(withoutMarker(line));
  }
  return sections.filter(({ items }) => items.length > 0);
}
