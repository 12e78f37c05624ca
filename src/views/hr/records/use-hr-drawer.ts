/*
 * Runs the drawer in which one HR record of a given kind is viewed, edited or created. The shared
 * drawer helper owns the form, the mode and the loaded record, while related records contribute
 * faults and a page write carries the creation of new ones. Choosing a staff member, an employee
 * or a linked record writes into the same form and may start a read of related records. `save`
 * goes ahead only with an editable form, no faults and a page that is neither busy nor blocked.
 * `reread` settles an edit whose outcome is unknown by the record's history and leaves other cases
 * to the drawer.
 */
import { computed, reactive, ref } from 'vue';

import { useUserStore } from '@/framework/stores';
import { HR_FIELD_SCHEMAS } from '@/api/hr/record-fields';
import type { HrFieldSpec } from '@/api/hr/record-fields';
import type { HrPersonalState } from '@/api/hr/attendance';
import { HR_KIND_STATUSES } from '@/api/hr/record-kinds';
import type { HrRecordKind } from '@/api/hr/record-kinds';
import { isOwnRequest } from '@/api/hr/record-rights';
import type { HrFaults } from '@/api/hr/record-rules';
import { getHrRecordApi, saveHrRecordApi } from '@/api/hr/records';
import type { HrRecord, HrRecordWrite } from '@/api/hr/records';
import { KnownReason } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { usePageWrite } from '@/records/writes/use-page-write';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';
import { toldAs } from '@/records/desktop/use-record-look';

import { emptyHrForm, hrFormFaults, hrFormOf, hrWriteOf, isLocked } from './hr-form';
import type { HrForm } from './hr-form';
import { linkLabel, shownLink, valuesOfLink, valuesWithoutLink } from './hr-links';
import type { LinkLabels } from './hr-links';
import { isStored, wasDoneByMe } from './own-step';
import type { HrLookups } from './use-hr-lookups';
import { useRelatedRecords } from './use-related-records';

const UNREAD_TEXT = '资料或员工目录未加载，请刷新。';
const UNREADABLE_TEXT = '请核对日期、时刻、指标和数值。';
const unread = toldAs(UNREAD_TEXT);

/** One record of a kind: looked at, changed, or made anew by the fields of its kind. */
export function useHrDrawer(options: {
  kind: HrRecordKind;
  lookups: HrLookups;
  personal: () => HrPersonalState;
  work: PageWork;
}) {
  const { kind, lookups, personal, work } = options;
  const user = useUserStore();
  const labels = reactive<LinkLabels>({});
  /** Faults show once somebody has tried to save. */
  const tried = ref(false);

  const drawer = useRecordDrawer<HrRecord, HrForm>({
    // Looking is open to whoever can read the record; editing also needs EDIT among the record's
    // own actions.
    allows: ({ actions }, edit) => !edit || actions.includes('EDIT'),
    emptyForm: () => emptyHrForm(kind),
    // `creation` and `related` are declared further down, because `related` needs the drawer's
    // form. These callbacks therefore have to stay functions: touching either constant during this
    // call would throw.
    findSame: () => creation.reread(isStored),
    formOf: hrFormOf,
    given: () => (isOwnRequest(kind) ? { subjectUserId: ownSubject() } : {}),
    idOf: ({ id }) => id,
    labels: textLabels(kind),
    onOpened: () => isOwnRequest(kind) && related.readOf('', work.isCurrent()),
    prepare: () => lookups.load().catch(unread),
    read: (id) => getHrRecordApi(id).catch(unread),
    refusal: UNREAD_TEXT,
    versionOf: ({ version }) => String(version),
    work,
  });
  const { editable, form, mode, record } = drawer;
  const related = useRelatedRecords(kind, form);
  const creation = usePageWrite<HrRecordWrite>({
    send: (body) => saveHrRecordApi(body),
    work,
  });

  // Undefined while viewing or creating, so faults, locks and `save` treat a record as existing
  // only in edit mode.
  const edited = computed(() => (mode.value === 'edit' ? record.value : undefined));
  // The later spread wins: once saving has been tried, a form fault replaces a related fault on
  // the same field. Spreading false adds nothing.
  const faults = computed((): HrFaults => ({
    // What is known from the choice alone is told before anything else is typed.
    ...(editable.value && related.faults(edited.value)),
    ...(tried.value && hrFormFaults(kind, form, edited.value)),
  }));

  return {
    ...drawer,
    choose,
    chooseEmployee,
    clear,
    edited,
    faults,
    isLocked: (field: HrFieldSpec) => isLocked(kind, field, form, edited.value),
    labelOf: (field: HrFieldSpec) => shownLink(field, form, labels, record.value),
    labels,
    link,
    nameLink,
    reread,
    save,
    unlink,
  };

  function ownSubject(): string {
    // `||` skips an empty subject id as well as a missing one, and then falls back on the
    // account's user id.
    return personal().subjectId || user.userInfo?.userId || '';
  }

  function clear() {
    drawer.clear();
    creation.discard();
    related.clear();
    tried.value = false;
    // The reactive object is handed out to callers, so its keys are removed one by one instead of
    // replacing it.
    for (const key of Object.keys(labels)) delete labels[key];
  }

  /** A choice that brings other values with it. */
  function choose(key: string, value: string) {
    form[key] = value;
    const { departments, posts, staffs } = lookups;
    const postName = (id: unknown) =>
      posts.value.find(({ postId }) => postId === id)?.postName ?? '';
    // An id that is not in the list gives an empty title, so the title of the former post does not
    // linger.
    if (key === 'postId') form.jobTitle = postName(value);
    if (key === 'departmentId') {
      form.businessDepartment = departments.value.find(({ id }) => id === value)?.name ?? '';
    }
    // False for another field and undefined for an unknown id; both end the function with just the
    // single value set.
    const staff = key === 'staffId' && staffs.value.find(({ id }) => id === value);
    if (!staff) return;
    // `departmentName` has no default on purpose of the fallback below: without a name, department
    // id 'D4' is itself shown as the business department.
    const { departmentName, deptId = '', postId = '', staffName = '', staffNo = '' } = staff.fields;
    // Each of these fields is overwritten even when the new value is blank, so nothing of a
    // formerly chosen person stays. Staff id 17 gives the subject 'staff:17'.
    Object.assign(form, {
      businessDepartment: departmentName ?? deptId,
      departmentId: deptId,
      employeeNo: staffNo,
      jobTitle: postName(postId),
      postId,
      subjectUserId: `staff:${value}`,
    });
    void related.readOf(staffName, work.isCurrent());
  }

  function chooseEmployee(chosen: HrRecord) {
    form.subjectUserId = chosen.subjectUserId;
    // The form keeps just the id, so the readable name has to be stored beside it.
    labels.subjectUserId = chosen.subjectName;
    void related.readOf(chosen.subjectName, work.isCurrent());
  }

  function link(key: string, chosen: HrRecord) {
    Object.assign(form, { [key]: chosen.id, ...valuesOfLink(key, chosen).values });
    nameLink(key, chosen);
    if (key === 'enrollmentId') void related.readOf(chosen.subjectName, work.isCurrent());
  }

  // Sets the label and the linked record but leaves the form alone, which suits a new form that
  // was already started with the linked values.
  function nameLink(key: string, chosen: HrRecord) {
    related.linked[key] = chosen;
    Object.assign(labels, { [key]: linkLabel(chosen), ...valuesOfLink(key, chosen).labels });
  }

  function unlink(key: string) {
    // Values that came with the link are withdrawn together with its id; otherwise they would
    // describe a record that is no longer linked.
    Object.assign(form, { [key]: '', ...valuesWithoutLink(key) });
    related.linked[key] = undefined;
    delete labels[key];
  }

  async function save(): Promise<void> {
    if (!editable.value || work.busy.value || work.blocked.value) return;
    // Has to come before `faults` is read: the computed value includes the form's own faults only
    // once this is true, so the first attempt would otherwise pass unchecked.
    tried.value = true;
    if (Object.keys(faults.value).length > 0) return;
    // Held before the write starts, so body and id refer to the same record even if the drawer
    // changes meanwhile.
    const before = edited.value;
    await work.complete(async () => {
      // Built inside the callback, so that a value that cannot be converted fails the work given
      // to `work.complete`.
      const body = writeNow(before);
      // An edit goes straight to its id, whereas a new record goes through `creation`, which
      // `findSame` can later ask whether it was stored.
      await (before ? saveHrRecordApi(body, before.id) : creation.send(body));
    }, savedText());
  }

  /** Nobody decides on a draft before it is submitted. */
  function savedText(): string {
    // A kind that knows the status SUBMITTED is saved as a draft, and the message says that
    // submitting is still to come.
    const isReviewed = HR_KIND_STATUSES[kind].includes('SUBMITTED');
    return isReviewed ? '已保存为草稿，请提交审核。' : '已保存。';
  }

  function writeNow(before?: HrRecord): HrRecordWrite {
    const chosen = lookups.staffs.value.find(({ id }) => id === form.staffId);
    try {
      return hrWriteOf(kind, form, { record: before, staffName: chosen?.fields.staffName });
    } catch {
      throw new KnownReason(UNREADABLE_TEXT);
    }
  }

  async function reread(): ReturnType<Reread> {
    // False unless a write is open, and undefined outside edit mode. A creation therefore takes
    // the drawer's own path.
    const before = work.blocked.value && edited.value;
    if (!before || !(await wasDoneByMe(before, 'EDIT'))) return drawer.reread();
    clear();
    return '';
  }
}

/** Ids and lists say nothing to the user when somebody else has changed them. */
function textLabels(kind: HrRecordKind): Record<string, string> {
  const named = ['area', 'date', 'number', 'text', 'time'];
  return Object.fromEntries(
    HR_FIELD_SCHEMAS[kind]
      .filter(({ hidden, type }) => !hidden && named.includes(type))
      .map(({ key, label }) => [key, label]),
  );
}
