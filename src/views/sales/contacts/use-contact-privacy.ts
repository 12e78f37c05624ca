/*
 * Manages the contact points of one contact on the desktop: listing them masked, adding, changing
 * and deactivating them, and revealing one for a limited time. Whenever the contact, the identity
 * or the rights change, everything is cleared and read again. Each request takes a turn, and an
 * answer whose turn has passed changes nothing. A definite refusal gives the input back for
 * correction; any other outcome empties the panel and is reported through invalidAccess.
 */
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import {
  deriveContactRights,
  validateContactPointValue,
  validateRevealReason,
} from '@/api/sales/contact-rules';
import {
  createContactPointApi,
  deactivateContactPointApi,
  listContactAccessAuditsApi,
  listContactPointsApi,
  revealContactPointApi,
  updateContactPointApi,
} from '@/api/sales/contacts';
import type {
  Contact,
  ContactAccessAudit,
  ContactPoint,
  ContactPointType,
} from '@/api/sales/contacts';
import type { CustomerAccess } from '@/api/sales/customer-access';
import { describeRecordWriteFailure } from '@/api/failures/record-failure';
import { REQUEST_FAILURE_TEXTS } from '@/api/failures/request-error';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { createTurns } from '@/shared/late-answers';

export interface ContactPrivacyProps {
  access: CustomerAccess;
  /** The signed-in user, as an auditor. */
  auditActor: { displayName: string; userId: string };
  contact: Contact;
  /** Tenant and user; nothing is read without them. */
  identity?: string;
  members: readonly { displayName: string; userId: string }[];
  permissionCodes: readonly string[];
  roles: readonly string[];
}

export type ContactPrivacy = ReturnType<typeof useContactPrivacy>;

/**
 * Thirty seconds in milliseconds, counted from the moment the answer arrives.
 */
const PLAIN_VALUE_MS = 30_000;
const describeUnconfirmed = failingWith(
  '操作未获确认，请刷新核对权限、记录及服务状态后再决定重试。',
);

const emptyForm = () => ({
  action: '' as '' | 'deactivate',
  confirmed: false,
  primary: false,
  type: 'MOBILE' as ContactPointType,
  value: '',
});

/**
 * The contact points of one contact. An open outcome empties the panel: what was not confirmed is
 * neither guessed nor repeated, and a plain value never outlives what it was shown for.
 */
export function useContactPrivacy(
  props: Readonly<ContactPrivacyProps>,
  on: {
    busy: (busy: boolean) => void;
    changed: () => void;
    /** `readable`: only the outcome is open, and the panel can find out by itself. */
    invalidAccess: (readable: boolean) => void;
  },
) {
  const turns = createTurns();
  const points = shallowRef<readonly ContactPoint[]>([]);
  const audits = shallowRef<readonly ContactAccessAudit[]>([]);
  const loading = ref(false);
  const busy = ref(false);
  const failure = ref('');
  const success = ref('');
  const selectedId = ref('');
  const formOpen = ref(false);
  const form = reactive(emptyForm());
  const reason = ref('');
  const revealed = shallowRef<{ id: string; value: string }>();
  let hiding: ReturnType<typeof setTimeout> | undefined;

  const rights = computed(() =>
    deriveContactRights(
      props.identity ? props.access : undefined,
      props.contact,
      props.roles,
      props.permissionCodes,
    ),
  );
  const locked = computed(() => busy.value || loading.value);
  const selected = computed(() => points.value.find(({ id }) => id === selectedId.value));
  // Deactivating sends no value, so none is checked then.
  const valueError = computed(() =>
    form.action ? '' : validateContactPointValue(form.type, form.value),
  );
  // A new point needs only a valid value. An existing one must also be active and have the change
  // confirmed.
  const savable = computed(
    () => !valueError.value && (!selectedId.value || (form.confirmed && isActive(selected.value))),
  );
  // The value shows only while its own point is selected, so it can never appear beside another
  // one.
  const plainValue = computed(() =>
    revealed.value?.id === selectedId.value ? revealed.value.value : '',
  );

  // Everything that decides what may be read, as one string. Strings compare by content, so a
  // parent that passes new but equal objects causes no reload.
  const subject = computed(() => {
    const { access, contact, identity, permissionCodes, roles } = props;
    const { customerId, id, status, updatedAt } = contact;
    const { administrator, canEdit, canRead } = access;
    const facts = [identity, id, customerId, status, updatedAt, canRead, canEdit, administrator];
    return JSON.stringify([...facts, roles, permissionCodes]);
  });
  watch(subject, load, { immediate: true });
  // A confirmation is for one very change.
  watch(
    () => [form.type, form.value, form.action, form.primary],
    () => (form.confirmed = false),
    { flush: 'sync' },
  );
  // Ending the turns comes first, so a late answer cannot fill the panel again. Clearing also
  // stops the hiding timer, and a parent still told to be busy is released.
  onScopeDispose(() => {
    turns.end();
    clear();
    if (busy.value) setBusy(false);
  });

  return {
    audits,
    busy,
    closeForm,
    failure,
    form,
    formOpen,
    hide,
    load,
    loading,
    locked,
    openForm,
    plainValue,
    points,
    reason,
    reveal,
    rights,
    savable,
    save,
    selectForReveal,
    selected,
    success,
    valueError,
  };

  async function load(): Promise<void> {
    // Read before the failure is cleared below. After a failed write the list may differ from what
    // the parent knows, so a successful reload then reports a change.
    const mayHaveChanged = failure.value !== '';
    select(undefined);
    clear();
    failure.value = '';
    success.value = '';
    const isCurrent = turns.begin();
    // Without the right to the points nothing is requested, and the panel stays empty as cleared
    // above.
    loading.value = rights.value.points;
    if (!loading.value) return;
    const { customerId, id } = props.contact;
    try {
      const [found, seen] = await Promise.all([
        listContactPointsApi(id),
        rights.value.audits ? listContactAccessAuditsApi(customerId) : [],
      ]);
      if (!isCurrent()) return;
      points.value = found;
      audits.value = seen;
      if (mayHaveChanged) on.changed();
    } catch (error) {
      if (isCurrent()) failClosed(error);
    } finally {
      if (isCurrent()) loading.value = false;
    }
  }

  function selectForReveal(point: ContactPoint) {
    if (locked.value || !rights.value.reveal || !isActive(point)) return;
    select(point);
  }

  /** Without a point, for a new one. */
  function openForm(point?: ContactPoint) {
    if (locked.value) return;
    failure.value = '';
    select(point);
    // An inactive point can be selected, but the form stays shut for it.
    formOpen.value = rights.value.edit && (!point || isActive(point));
  }

  function closeForm() {
    if (!busy.value) resetForm();
  }

  async function save(): Promise<void> {
    if (locked.value || !rights.value.edit || !savable.value) return;
    const id = selectedId.value;
    // Copied before the field is emptied, both for the request and to restore the value after a
    // refusal. Emptying a filled field also withdraws the confirmation through the watcher above,
    // so another try has to be confirmed anew.
    const { action, primary, type, value } = form;
    const body = { primary, type, value: value.trim() };
    // The plain value leaves the field before it leaves the page.
    form.value = '';
    const isCurrent = start();
    try {
      if (!id) await createContactPointApi(props.contact.id, body);
      else if (action) await deactivateContactPointApi(id);
      else await updateContactPointApi(id, body);
    } catch (error) {
      if (isCurrent()) settleFailure(error, () => (form.value = value));
      return;
    } finally {
      if (isCurrent()) setBusy(false);
    }
    if (!isCurrent()) return;
    // The parent may answer the change with new props, which start a load of their own. The
    // message is set after the reload, since load clears it, and only if the subject is still the
    // same.
    const changed = subject.value;
    on.changed();
    await load();
    if (changed === subject.value) success.value = '联系方式已更新，列表仅显示掩码。';
  }

  async function reveal(): Promise<void> {
    const point = selected.value;
    const why = reason.value.trim();
    if (locked.value || !rights.value.reveal || !isActive(point)) return;
    if (validateRevealReason(why)) return;
    reason.value = '';
    const isCurrent = start();
    try {
      const answer = await revealContactPointApi(point.id, why);
      if (!isCurrent()) return;
      // Called without an error, as the service did answer, but for another point or contact. The
      // parent therefore hears invalidAccess(false).
      if (answer.id !== point.id || answer.contactId !== props.contact.id) return failClosed();
      revealed.value = { id: point.id, value: answer.value };
      hiding = setTimeout(hide, PLAIN_VALUE_MS);
    } catch (error) {
      if (isCurrent()) settleFailure(error, () => (reason.value = why));
    } finally {
      if (isCurrent()) setBusy(false);
    }
  }

  function start() {
    hide();
    failure.value = '';
    success.value = '';
    setBusy(true);
    return turns.begin();
  }

  // Ending the turn drops the answer of a request under way. Its finally block then skips setBusy,
  // so the busy state has to be released here.
  function select(point: ContactPoint | undefined) {
    turns.end();
    resetForm();
    setBusy(false);
    selectedId.value = point?.id ?? '';
    Object.assign(form, { primary: point?.primary ?? false, type: point?.type ?? 'MOBILE' });
  }

  /** What the service refused can be corrected; any other outcome is open. */
  function settleFailure(error: unknown, restore: () => void) {
    const status = definiteFailureStatus(error);
    if (status === undefined) return failClosed(error);
    restore();
    const text = describeRecordWriteFailure(error);
    failure.value = status === 404 ? REQUEST_FAILURE_TEXTS.recordUnreadable : text;
  }

  function failClosed(error?: unknown) {
    clear();
    failure.value = describeUnconfirmed(error);
    // True only for an error without a definite status, where the outcome is open. A definite
    // status or a mismatched answer gives false.
    on.invalidAccess(Boolean(error) && definiteFailureStatus(error) === undefined);
  }

  function clear() {
    resetForm();
    points.value = [];
    audits.value = [];
  }

  // Leaves type and primary as they are; select sets them afterwards from the chosen point.
  function resetForm() {
    formOpen.value = false;
    reason.value = '';
    Object.assign(form, { action: '', confirmed: false, value: '' });
    hide();
  }

  function hide() {
    // A timer left running from an earlier reveal would cut the next one short.
    clearTimeout(hiding);
    revealed.value = undefined;
  }

  function setBusy(value: boolean) {
    busy.value = value;
    on.busy(value);
  }
}

/**
 * Undefined counts as not active, and the type guard lets callers use the point afterwards without
 * another check.
 */
function isActive(point: ContactPoint | undefined): point is ContactPoint {
  return point?.status === 'ACTIVE';
}
