import { h } from 'vue';
import type { FunctionalComponent } from 'vue';

const CODES = /([A-Z]{2,}(?:-\d+)+|\d{4}-\d{2}-\d{2}(?: \d{2}:\d{2})?)/;

// <WholeCodes :text="summary" />
/** Words among which no record's number and no date is broken at the end of a line. */
const WholeCodes: FunctionalComponent<{ text: string }> = ({ text }) =>
  text.split(CODES).map((part, index) => (index % 2 ? h('span', { class: 'num' }, part) : part));
WholeCodes.props = ['text'];

export default WholeCodes;
