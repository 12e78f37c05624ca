import { h } from 'vue';
import type { FunctionalComponent } from 'vue';

/**
 * Numbers of records, dates with their times, amounts without a sign between their thousands, and
 * the short words in brackets that belong to many names; with the marks around them, which begin or
 * end no line alone
 */
const FIGURES =
  /(（?(?:（[^（）\d]{1,6}）|[A-Z]{2,}(?:-\d+)+|\d{4}-\d{2}(?:-\d{2}(?: \d{2}:\d{2})?)?|(?<![\d.,])¥?(?!20\d\d\.(?:0[1-9]|1[0-2])\b)\d{4,}\.\d{2}(?![\d.]))[，。、；：）]?)/;

// <FigureText :text="summary" />
/** Words whose figures are not broken at the end of a line, and read at a glance when they are long */
const FigureText: FunctionalComponent<{ text: string }> = ({ text }) => figureText(text);
FigureText.props = ['text'];

/** The same as what an element holds, for render functions */
export function figureText(text: string) {
  const parts = text.split(FIGURES);
  // Most have none, and lists are long.
  if (parts.length === 1) return text;
  return parts.map((part, index) =>
    index % 2 ? h('span', { class: 'figure' }, thousandsOf(part)) : part,
  );
}

function thousandsOf(figure: string) {
  if (!figure.includes('.')) return figure;
  return figure
    .split(/(?<=^（?¥?\d+)(?=(?:\d{3})+\.)/)
    .map((digits, index) => (index ? h('span', { class: 'thousands' }, digits) : digits));
}

export default FigureText;
