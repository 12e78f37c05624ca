import { computed, reactive, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import { listWorkSitesApi, saveWorkSiteApi } from '@/api/hr/work-contacts';
import type { WorkSite } from '@/api/hr/work-contacts';
import { copyContent, sameContent } from '@/shared/same-content';

import { keepTyped } from '../writes/keep-typed';
import type { Step } from '../use-step';

const LABELS = { address: '办公点地址', name: '办公点名称', switchboard: '办公点总机' };

const formOf = (site?: WorkSite) => ({
  address: site?.address ?? '',
  name: site?.name ?? '',
  switchboard: site?.switchboard ?? '',
});

/** The office sites, and the one that is written anew or changed. */
export function useWorkSite(options: {
  blocked: Readonly<Ref<boolean>>;
  /** Words a failed save. */
  onFailure: (error: unknown) => unknown;
  onSaved: (site: WorkSite) => void;
  step: Pick<Step, 'busy' | 'run'>;
}) {
  const { blocked, onSaved, step } = options;
  const sites = shallowRef<readonly WorkSite[]>([]);
  const open = ref(false);
  /** The stored one, unless it is new */
  const stored = shallowRef<WorkSite>();
  const form = reactive(formOf());
  const base = shallowRef(formOf());

  /** The same site twice would part those who work there. */
  const taken = computed(() =>
    sites.value.some(({ id, name }) => name === form.name.trim() && id !== stored.value?.id),
  );
  const typed = computed(() => open.value && !sameContent({ ...form }, base.value));

  return { close, form, open, renew, save, sites, start, taken, typed };

  function start(site?: WorkSite) {
    stored.value = site;
    base.value = formOf(site);
    Object.assign(form, base.value);
    open.value = true;
  }

  function close() {
    open.value = false;
  }

  /**
   * Reads the sites again. What was typed is there by now, or stays typed; answers in words what
   * others changed in it.
   */
  async function renew(isCurrent: () => boolean): Promise<string> {
    const before = sites.value;
    const known = await listWorkSitesApi();
    if (!isCurrent()) return '';
    sites.value = known;
    if (!typed.value) {
      if (open.value) start(known.find(({ id }) => id === stored.value?.id));
      return '';
    }
    const isNew = ({ id }: WorkSite) => !before.some((site) => site.id === id);
    const isMeant = (site: WorkSite) => (stored.value ? site.id === stored.value.id : isNew(site));
    const found = known.find(isMeant);
    if (found && sameContent(formOf(found), trimmed())) {
      put(found);
      return '';
    }
    if (!stored.value || !found) return '';
    const latest = formOf(found);
    const changed = keepTyped({ base: base.value, form, labels: LABELS, latest });
    stored.value = found;
    base.value = copyContent(latest);
    return changed;
  }

  async function save(): Promise<void> {
    if (!form.name.trim() || taken.value || step.busy.value || blocked.value) return;
    const { id = '', version = null } = stored.value ?? {};
    await step.run(async (isCurrent) => {
      const saved = await saveWorkSiteApi({ ...trimmed(), id, version });
      if (isCurrent()) put(saved);
    }, fail);
  }

  /** What is refused for the sake of a site that a colleague has just added can be chosen then. */
  async function fail(error: unknown): Promise<void> {
    options.onFailure(error);
    if (blocked.value) return;
    sites.value = (await listWorkSitesApi().catch(takeOver)) ?? sites.value;
  }

  function put(saved: WorkSite) {
    const known = sites.value.some(({ id }) => id === saved.id);
    sites.value = known
      ? sites.value.map((site) => (site.id === saved.id ? saved : site))
      : [...sites.value, saved];
    close();
    onSaved(saved);
  }

  function trimmed() {
    const { address, name, switchboard } = form;
    return { address: address.trim(), name: name.trim(), switchboard: switchboard.trim() };
  }
}
