/*
 * Looks up what each reference is called and collects the names by id as they arrive. The watcher
 * asks for new references only, and a name that can't be had is left out without an error.
 */
import { shallowRef, watch } from 'vue';

import { getContentRecordApi } from '@/api/office/office-content';
import type { ContentReference } from '@/api/office/office-content';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { listFollowUpsApi } from '@/api/sales/follow-up-operations';
import { canAccessPath } from '@/framework/access/crm-visibility';

/** What references are called, by their ids; nothing of those that the reader may not see. */
export function useReferenceNames(references: () => readonly ContentReference[]) {
  const names = shallowRef<Readonly<Record<string, string>>>({});
  const asked = new Set<string>();

  watch(references, (all) => all.forEach((reference) => void ask(reference)), { immediate: true });
  return names;

  async function ask(reference: ContentReference): Promise<void> {
    if (asked.has(reference.id)) return;
    // Marked before the waiting, so overlapping runs ask once; an id that failed is not asked for
    // again.
    asked.add(reference.id);
    const name = await nameOf(reference).catch(() => undefined);
    // A new object, as the shallow ref doesn't notice a changed property; it is spread after the
    // wait, so names that came meanwhile are kept.
    if (name) names.value = { ...names.value, [reference.id]: name };
  }
}

async function nameOf({ id, kind, subjectId, subjectType }: ContentReference) {
  if (kind === 'LOG') {
    if (!canAccessPath('/office/logs')) return undefined;
    return (await getContentRecordApi(id, CRM_TAKEOVER_CONFIG)).title;
  }
  // A follow-up is found only through the list of its subject, so both parts are needed.
  if (!subjectId || !subjectType) return undefined;
  const found = await listFollowUpsApi({ subjectId, subjectType }, CRM_TAKEOVER_CONFIG);
  return found.find((followUp) => followUp.id === id)?.content;
}
