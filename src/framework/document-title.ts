import { watchEffect } from 'vue';
import type { Router } from 'vue-router';

import { translate } from './messages';
import { preferences } from './preferences';

/** Keeps the title of the document at that of the page. */
export function followDocumentTitle(router: Router): void {
  watchEffect(() => {
    const { dynamicTitle, name } = preferences.app;
    if (!dynamicTitle) return;
    const { title } = router.currentRoute.value.meta;
    document.title = title ? `${translate(title)} - ${name}` : name;
  });
}
