/*
 * Draws the body of a table from columns and records, one row for each record and a second,
 * full-width row where `below` yields content. Cell attributes are worked out per column and
 * shared by the rows, while the content is asked for cell by cell.
 */
import { computed, defineComponent, h } from 'vue';
import type { PropType } from 'vue';

import { cellContent, hasContent } from './cell-content';
import type { DrawBelow, DrawCell } from './cell-content';
import type { KeyedColumn } from './record-column';
import { moveByRow } from './row-keys';

/** A render function: cells are many, and all of a column have the same attributes. */
export default defineComponent({
  name: 'CrmTableBody',
  props: {
    /** What is opened below a row; nothing while it is closed */
    below: { type: Function as PropType<DrawBelow<never>>, default: undefined },
    columns: { type: Array as PropType<readonly KeyedColumn[]>, required: true },
    draw: { type: Function as PropType<DrawCell<never>>, default: undefined },
    rowKey: { type: Function as PropType<(record: never) => number | string>, required: true },
    rows: { type: Array as PropType<readonly object[]>, required: true },
  },
  setup(props) {
    const attributes = computed(() => props.columns.map(attributesOf));
    const drawRow = (record: never, index: number) => {
      const key = props.rowKey(record);
      // Called for each row at every drawing; a result of nothing but template comments counts as
      // closed.
      const below = props.below?.({ record });
      const opened = hasContent(below);
      const cells = props.columns.map((column, place) =>
        h('td', attributes.value[place], cellContent({ column, index, record }, props.draw)),
      );
      // With `false` Vue would still write the attribute, as "false"; `undefined` leaves it out.
      const row = h('tr', { 'data-opened': opened || undefined, key }, cells);
      if (!opened) return [row];
      const wide = h('td', { colspan: cells.length }, below);
      // Both rows are siblings in one flat list, so the second needs a key of its own: 7 and "7
      // below".
      return [row, h('tr', { class: 'crm-table__below', key: `${key} below` }, wide)];
    };
    // One listener serves all rows, since key presses bubble up to the body.
    return () => h('tbody', { onKeydown: moveByRow }, (props.rows as never[]).flatMap(drawRow));
  },
});

function attributesOf({ align, fixed, key, width, wrap }: KeyedColumn, index: number) {
  // The style names variables by the column's place instead of holding widths: a column at place 2
  // with `fixed: true` and a width gets `left: var(--pin-2, 0); max-width: var(--col-2)`. One
  // fixed to the right gets no offset here.
  const style = [
    ...(fixed && fixed !== 'right' ? [`left: var(--pin-${index}, 0)`] : []),
    ...(width === undefined ? [] : [`max-width: var(--col-${index})`]),
  ];
  return {
    ...(align && { 'data-align': align }),
    ...(fixed && { 'data-fixed': fixed === true ? 'left' : fixed }),
    ...(key === 'actions' || wrap ? {} : { 'data-crm-tip-cut': '' }),
    ...((key === 'actions' || key === 'select') && { 'data-key': key }),
    ...(wrap && { 'data-wrap': true }),
    ...(style.length > 0 && { style: style.join('; ') }),
    key,
  };
}
