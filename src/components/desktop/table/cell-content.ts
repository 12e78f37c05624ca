import { Comment, Fragment, h, isVNode } from 'vue';
import type { VNodeArrayChildren } from 'vue';

import { cellText } from './record-column';
import type { RecordCell } from './record-column';

/**
 * What a page shows in a cell; without anything, the cell shows the record's own field. Lists hand
 * this function on: handed on as a slot in a slot, it would cost each cell two nodes every time.
 */
export type DrawCell<T> = (cell: RecordCell<T>) => unknown;

/** What a page opens below a row */
export type DrawBelow<T> = (row: { record: T }) => unknown;

const CUT = { 'data-crm-tip-cut': '' };

export function cellContent<T extends object>(
  cell: RecordCell<T>,
  draw: DrawCell<T> | undefined,
): VNodeArrayChildren {
  const { below } = cell.column;
  if (!below) return ownContent(cell, draw);
  return [
    h('div', { class: 'crm-named' }, [
      h('strong', CUT, ownContent(cell, draw)),
      h('span', { class: 'note', ...CUT }, ownContent({ ...cell, column: below }, draw)),
    ]),
  ];
}

/** The same as a component, for templates. */
export function CellContent<T extends object>(props: { cell: RecordCell<T>; draw?: DrawCell<T> }) {
  return cellContent(props.cell, props.draw);
}

function ownContent<T extends object>(cell: RecordCell<T>, draw?: DrawCell<T>): VNodeArrayChildren {
  const drawn = draw?.(cell);
  return hasContent(drawn) ? drawn : [cellText(cell.record, cell.column)];
}

/** The branches of a template that do not apply leave a comment. */
export function hasContent(nodes: unknown): nodes is VNodeArrayChildren {
  return (
    Array.isArray(nodes) &&
    nodes.some(
      (node) =>
        !isVNode(node) ||
        (node.type !== Comment && (node.type !== Fragment || hasContent(node.children))),
    )
  );
}
