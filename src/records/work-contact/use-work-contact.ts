/*
 * Reads how one person is reached at work, keeps an editable copy beside what is stored, and
 * writes changes back. Each answer goes through `hold`, which merges it into the form, so that
 * what was typed survives a newer reading. The part for office sites shares `step` and `blocked`
 * with the contact: one runs at a time, and a write that fails in doubt holds up both. `load` runs
 * once at the start and is also what releases `blocked`.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import {
  getColleagueContactApi,
  getStaffWorkContactApi,
  saveWorkContactApi,
} from '@/api/hr/work-contacts';
import type {
  ColleagueContact,
  WorkContact,
  WorkContactKind,
  WorkContactScope,
} from '@/api/hr/work-contacts';
import { normalizeRequestError, safeServerMessage } from '@/api/failures/request-error';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { copyContent, sameContent } from '@/shared/same-content';

import { keepTyped } from '../writes/keep-typed';
import { refusalOr } from '../writes/open-outcome';
import { useStep } from '../use-step';
import { useWorkSite } from './use-work-site';

const READ_TEXT = '无法读取工作联络资料。';
const SAVED_TEXT = '已保存，同事目录按所选范围显示。';
const SITE_SAVED_TEXT = '办公点已保存。关联到该员工仍需保存工作联络资料。';
const KEPT_TEXT = '已读取最新资料。您填写的内容仍在，请核对后再保存。';
const LABELS = { email: '工作邮箱', extension: '分机', phone: '办公电话' };

const formOf = (contact?: WorkContact) => ({
  email: contact?.fields.email ?? '',
  extension: contact?.fields.extension ?? '',
  phone: contact?.fields.phone ?? '',
  scope: contact?.scope ?? ('TENANT' as WorkContactScope),
  siteId: contact?.fields.siteId ?? '',
});

/** How one person is reached at work: to read, and for some to change. */
export function useWorkContact(options: {
  /** Decides for a staff entry; of a colleague the service says who may. */
  allowEdit: () => boolean;
  id: string;
  kind: WorkContactKind;
}) {
  // Taken once as plain values: another person needs another call of this function.
  const { allowEdit, id, kind } = options;
  const colleague = shallowRef<ColleagueContact>();
  const contact = shallowRef<WorkContact>();
  const form = reactive(formOf());
  // What is stored, in the shape of the form. Whatever differs from it counts as typed, so it has
  // to move along with every answer that is taken over.
  const base = shallowRef(formOf());
  const editing = ref(false);
  /** Something may have been saved, or has changed meanwhile: only reading again goes on. */
  const blocked = ref(false);
  const told = shallowRef<{ message: string; type: 'info' | 'success' }>();
  const step = useStep({ describe: (error) => safeServerMessage(error, READ_TEXT) });
  const { busy, failure } = step;
  const site = useWorkSite({
    blocked,
    onFailure: refusal('办公点未确认，请重新读取核对。'),
    // This only selects the site in the form. The person's contact still has to be saved, which is
    // why the message says so.
    onSaved(saved) {
      form.siteId = saved.id;
      told.value = { message: SITE_SAVED_TEXT, type: 'success' };
    },
    step,
  });

  const known = computed(() => (kind === 'staffs' ? contact.value : colleague.value));
  const mayEdit = computed(() => contact.value !== undefined && (kind !== 'staffs' || allowEdit()));
  // With no scope stored, the form starts at 'TENANT'. Choosing another one then compares the
  // form's scope with itself, so `typed` stays false until a text or the site differs as well.
  const typed = computed(() => {
    // Where nobody has decided on the scope yet, it alone is no reason to save.
    const scope = contact.value?.scope ? base.value.scope : form.scope;
    return editing.value && !sameContent({ ...form }, { ...base.value, scope });
  });
  // A contact that waits for publication can be saved although nothing was typed.
  const changed = computed(() => contact.value?.pendingPublication || typed.value);
  useUnsavedSection(() => typed.value || site.typed.value);
  void load();

  return {
    blocked,
    busy,
    changed,
    colleague,
    contact,
    edit,
    editing,
    failure,
    form,
    known,
    load,
    mayEdit,
    save,
    site,
    told,
  };

  /** Also after an open outcome: what was typed stays, unless it turns out to be saved. */
  function load(): Promise<boolean> {
    told.value = undefined;
    // Noted before reading, because `hold` moves `base`: if the input turns out to be stored,
    // `typed` is false afterwards, and only this still tells that there was some.
    const held = typed.value;
    return step.start(async (isCurrent) => {
      const found = await read();
      if (!isCurrent()) return;
      // Thrown before `hold`, so the form keeps the input when the right to edit is gone.
      if (held && !found.contact) throw new Error('No longer to be changed');
      const ofContact = hold(found);
      const ofSite = editing.value ? await site.renew(isCurrent) : '';
      if (!isCurrent()) return;
      blocked.value = false;
      // Renewing the sites may find the typed site stored and report it through `onSaved`. That
      // message stands.
      if (told.value) return;
      if (typed.value || site.typed.value) {
        told.value = { message: `${KEPT_TEXT}${ofContact}${ofSite}`, type: 'info' };
      } else if (held) {
        told.value = { message: SAVED_TEXT, type: 'success' };
      }
    });
  }

  async function read(): Promise<{ colleague?: ColleagueContact; contact?: WorkContact }> {
    if (kind === 'staffs') return { contact: await getStaffWorkContactApi(id) };
    const seen = await getColleagueContactApi(kind, id);
    return { colleague: seen, contact: seen.editor ?? undefined };
  }

  /** Answers in words what others changed in the fields that were typed in. */
  function hold(found: Awaited<ReturnType<typeof read>>): string {
    const latest = formOf(found.contact);
    // Has to come before `base` is replaced, as it tells typed fields by comparing the form with
    // the old one. It writes into `form` itself.
    const others = keepTyped({ base: base.value, form, labels: LABELS, latest });
    base.value = copyContent(latest);
    colleague.value = found.colleague;
    contact.value = found.contact;
    return others;
  }

  async function edit(): Promise<void> {
    if (!mayEdit.value || busy.value) return;
    // The form opens only once the sites are read; if that fails, `editing` stays false.
    await step.run(
      async (isCurrent) => {
        await site.renew(isCurrent);
        if (isCurrent()) editing.value = true;
      },
      (error) => (failure.value = safeServerMessage(error, '无法读取办公点。')),
    );
  }

  async function save(): Promise<void> {
    const before = contact.value;
    if (!before || !mayEdit.value || !changed.value || busy.value || blocked.value) return;
    told.value = undefined;
    const { scope, siteId, ...texts } = form;
    // The stored fields come first, so one without an input here is sent back unchanged. No site
    // chosen is sent as null, not as an empty string.
    const fields = { ...before.fields, ...texts, siteId: siteId || null };
    const saved = await step.run(async (isCurrent) => {
      const answer = await saveWorkContactApi(kind, id, { ...before, fields, scope });
      if (!isCurrent()) return;
      // What was sent now counts as stored, so `hold` takes each field as the service answers it
      // instead of keeping the typed form of it.
      base.value = { ...form };
      hold({ contact: answer });
      told.value = { message: SAVED_TEXT, type: 'success' };
    }, refusal('操作结果需重新读取后核对。'));
    // The answer carries no colleague, so `hold` has just emptied `colleague`. For other kinds
    // than 'staffs' that is what is shown, and it has to be read again.
    if (!saved || kind === 'staffs') return;
    await step.run(async (isCurrent) => {
      const found = await read();
      if (isCurrent()) hold(found);
    });
  }

  /** Input that is refused can be corrected; of anything else the outcome has to be looked at. */
  function refusal(text: string) {
    // Status 400 leaves the form open to be corrected. Any other, such as 409, or none at all,
    // sets `blocked`, and `save` does nothing until `load` has succeeded.
    return (error: unknown) => {
      told.value = undefined;
      failure.value = refusalOr(text)(error);
      blocked.value = normalizeRequestError(error).status !== 400;
    };
  }
}
