/** Parts that the control kit puts into every button, in a form that takes next to no time. */
export const plainParts: Record<string, string> = {
  // The wave after a press is switched off.
  '_util/wave/index.js': 'export default (_, { slots }) => slots.default?.()[0];',
  // The kit's measures the button while it grows in; here `control-kit.css` lets it appear.
  'button/LoadingIcon.js': `import { h } from 'vue';
    export default ({ loading, prefixCls }) =>
      loading && h('span', { class: prefixCls + '-loading-icon' }, [
        h('i', { 'aria-label': '处理中', class: 'crm-spinner', role: 'img' }),
      ]);`,
};
