import { h } from 'vue';

import FigureText from '@/components/state/FigureText';

import type { ListColumn } from './records-page';

const CUT = { 'data-crm-tip-cut': '' };

/** The text of a column, in a cell that cuts it and shows it in full on hover. */
export function textCell<R>(
  record: R,
  { caption, figures, text, wrap }: ListColumn<R>,
  isName: boolean,
) {
  const shown = text?.(record) || '—';
  if (caption) {
    return h('div', { class: 'crm-named' }, [
      h('strong', CUT, shown),
      h('span', { class: 'note', ...CUT }, caption(record) || '—'),
    ]);
  }
  if (!figures && !wrap && !isName) return shown;
  return h(
    'span',
    { class: { num: figures, 'records-name': isName, 'two-lines': wrap }, ...(wrap && CUT) },
    figures || wrap ? h(FigureText, { text: shown }) : shown,
  );
}
