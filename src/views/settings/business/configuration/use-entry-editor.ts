/*
 * Runs the editor of one entry and turns what is typed into a draft that holds it. `show` stores
 * the kind and place and fills the form, and the later steps read these instead of asking the page
 * again. `save` builds the changed draft, checks it and passes it to `saveDraft` with the reason.
 * `renew` finds the entry again when another draft has taken the place of the one it was opened
 * from. Options of a dictionary are changed in the form alone and reach the draft with the next
 * `save`.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import type { TenantConfiguration } from '@/api/configuration/tenant-configuration';
import { ask } from '@/components/desktop/confirm';
import { keepTyped } from '@/records/writes/keep-typed';
import type { DictionaryOption } from '@/shared/business-configuration';
import { entryFaults, type EntryFaults } from '@/shared/configuration-faults';
import { validateConfiguration } from '@/shared/configuration-rules';
import { sameContent } from '@/shared/same-content';

import {
  draftWithEntry,
  emptyEntryForm,
  entryFormOf,
  isPublishedField,
  placeOf,
} from './entry-form';
import type { EntryForm } from './entry-form';
import type { EntryKind } from './entry-rows';
import type { Configuration } from './use-configuration';

const LABELS = {
  defaultValue: '默认值',
  departmentIds: '合法部门',
  label: '名称',
  maximum: '最大值',
  minimum: '最小值',
  options: '选项',
  prefix: '前缀',
};

export type EntryEditor = ReturnType<typeof useEntryEditor>;

/** One entry of the draft, looked at or changed; saving sends the whole draft. */
export function useEntryEditor(options: {
  configuration: () => Configuration;
  kind: () => EntryKind;
}) {
  const open = ref(false);
  const editable = ref(false);
  // Place in the draft's list of this kind; below zero means a new entry, or one that `renew` no
  // longer found.
  const index = ref(-1);
  const kind = ref<EntryKind>('fields');
  const form = reactive(emptyEntryForm());
  /** Numbering rules and scopes are checked by the service alone: what it may say is only a note. */
  const checked = computed(() => kind.value === 'fields' || kind.value === 'dictionaries');
  /** Decided when the editor opens, whatever is typed then. */
  const published = ref(false);
  /** Whether the page's failure text and its open write are about what was done here. */
  const tried = ref(false);

  /** Of a dictionary, as the editor opened */
  const openedWith = shallowRef<readonly DictionaryOption[]>([]);
  // `sort` is text while it is typed, and `saveOption` turns it into a number. An index below zero
  // makes `saveOption` add instead of replace.
  const option = reactive({ index: -1, label: '', open: false, sort: '', value: '' });

  return {
    checked,
    close,
    editOption,
    editable,
    failure: computed(() => (tried.value ? options.configuration().error.value : '')),
    faults: computed(() => (open.value && editable.value ? currentFaults() : {})),
    form,
    // The options given as a preset count as opened with, so a copied shared dictionary has no new
    // options until one is changed.
    hasNewOptions: () => !sameContent(form.options, openedWith.value),
    hasOpenWrite: computed(
      () => tried.value && options.configuration().pending.value?.publishes === false,
    ),
    isNew: computed(() => index.value < 0),
    kind,
    open,
    option,
    published,
    removeOption,
    renew,
    save,
    saveOption,
    show,
  };

  function show(at: number, edits: boolean, preset: Partial<EntryForm> = {}) {
    const { busy, configuration, mayManage } = options.configuration();
    // Looking needs no right to manage, changing does; a refused call leaves an open editor as it
    // was.
    if (busy.value || !configuration.value || (edits && !mayManage.value)) return;
    const { draft, effective } = configuration.value;
    kind.value = options.kind();
    index.value = at;
    editable.value = edits;
    // The preset comes last so that its values win over those read from the draft.
    Object.assign(form, entryFormOf(draft, kind.value, at), preset);
    // A copy is needed because options are pushed and spliced in place; with the same array
    // `hasNewOptions` would never see a difference.
    openedWith.value = [...form.options];
    published.value = kind.value === 'fields' && isPublishedField(effective, draft.fields[at]);
    tried.value = false;
    open.value = true;
  }

  /** Others may have put entries before this one, or taken it away. */
  function renew(before: TenantConfiguration, now: TenantConfiguration): string {
    if (!open.value || index.value < 0) return '';
    const base = entryFormOf(before.draft, kind.value, index.value);
    // The entry is looked up as it was before: if someone put one entry ahead of it, index 2
    // becomes 3. A result below zero makes it a new entry, which is why the next save adds it
    // again.
    index.value = placeOf(now.draft, kind.value, base);
    if (index.value < 0) return '此条目已被他人移除，再次保存将重新加入。';
    published.value =
      kind.value === 'fields' && isPublishedField(now.effective, now.draft.fields[index.value]);
    const latest = entryFormOf(now.draft, kind.value, index.value);
    return keepTyped({ base, form, labels: LABELS, latest });
  }

  function close() {
    open.value = false;
    option.open = false;
    // The entry's failure goes with it, unless a write is still open.
    if (tried.value && !options.configuration().unconfirmed.value) {
      options.configuration().error.value = '';
    }
    // Reset after the check above, which still needs to know whether the failure came from here.
    tried.value = false;
  }

  /** What is still to be filled in is no fault before the first try. */
  function currentFaults(): EntryFaults {
    const { draft } = options.configuration().configuration.value ?? {};
    if (!draft) return {};
    const spec = draftWithEntry(draft, kind.value, index.value, form);
    // A new entry is looked for at the end of its list: if the list has 5 entries with it, it is
    // at 4.
    const at = index.value < 0 ? spec[kind.value].length - 1 : index.value;
    const faults = entryFaults(spec, kind.value, at);
    if (tried.value) return faults;
    // Until the first try an empty key shows no fault, a typed key shows its own, and the label
    // shows none.
    return { ...faults, key: (form.key && faults.key) ?? '', label: '' };
  }

  function save() {
    const { busy, configuration, error, mayManage, saveDraft } = options.configuration();
    const usable = editable.value && mayManage.value && !busy.value && form.reason.trim();
    if (!usable || !configuration.value) return;
    // Set before the faults are read, since `currentFaults` hides some of them until then and an
    // empty label would pass unnoticed here.
    tried.value = true;
    const spec = draftWithEntry(configuration.value.draft, kind.value, index.value, form);
    // Takes the first fault that has a text, or an empty text if there is none or the kind is not
    // checked here.
    const [fault = ''] = checked.value ? Object.values(currentFaults()).filter(Boolean) : [];
    error.value = validateConfiguration(spec) || fault;
    if (!error.value) void saveDraft(spec, form.reason);
  }

  function editOption(at: number) {
    if (!takesOptions()) return;
    // A place without an option, such as -1, starts a blank one sorted last: with 3 options its
    // `sort` is 3.
    const known = form.options[at] ?? { label: '', sort: form.options.length, value: '' };
    Object.assign(option, known, { index: at, open: true, sort: String(known.sort) });
  }

  function saveOption() {
    const value = option.value.trim();
    const label = option.label.trim();
    if (!value || !label || !takesOptions()) return;
    const entry = { label, sort: Number(option.sort), value };
    if (option.index < 0) form.options.push(entry);
    else form.options[option.index] = entry;
    option.open = false;
  }

  async function removeOption(at: number) {
    const wanted = form.options[at];
    if (!takesOptions() || !wanted) return;
    const isCurrent = options.configuration().current();
    const confirmed = await ask(
      '从草稿中移除此选项？',
      '发布后禁止新录入该值，历史资料仍保留旧版本名称。',
    );
    if (!confirmed || !isCurrent() || !takesOptions()) return;
    // The list may have changed while the question stood open, so the option goes only if the very
    // same object is still at that place.
    if (form.options[at] === wanted) form.options.splice(at, 1);
  }

  function takesOptions(): boolean {
    return open.value && editable.value && !options.configuration().busy.value;
  }
}
