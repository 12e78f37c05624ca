import { theme } from 'ant-design-vue';
import { defineComponent, watchEffect } from 'vue';

const VARIABLE = '--crm-shadow-popover';

/** Hands the control kit's shadow of pop-overs to the style sheets. */
export const CrmAntThemeSync = defineComponent({
  name: 'CrmAntThemeSync',
  setup() {
    const { token } = theme.useToken();
    const { style } = document.documentElement;
    watchEffect(() => {
      const shadow = token.value.boxShadowSecondary;
      if (style.getPropertyValue(VARIABLE) !== shadow) style.setProperty(VARIABLE, shadow);
    });
    return () => null;
  },
});
