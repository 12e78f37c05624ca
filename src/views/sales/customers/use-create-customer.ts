/*
 * Carries the desktop create drawer from opening to saved customer. start resets the state, then
 * loads drawer, owners, number and field notes side by side; save or saveAtOnce sends the form
 * through usePendingWrite, and verify settles a write without an answer. Work that waits takes an
 * isCurrent check from turns first and leaves the state alone if its turn has passed. The way out
 * for a save, a close, a changed right or a disposed scope is the same reset.
 */
import { computed, onScopeDispose, reactive, ref, watch } from 'vue';
import { onBeforeRouteLeave } from 'vue-router';

import { getEffectiveConfigurationApi } from '@/api/configuration/tenant-configuration';
import { describeRecordWriteFailure } from '@/api/failures/record-failure';
import { createCustomerRecordApi } from '@/api/sales/customer-records';
import type { CustomerCreateRequest, CustomerRecord } from '@/api/sales/customer-records';
import { askToDrop } from '@/components/desktop/confirm';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { askBeforeUnload } from '@/framework/before-unload';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useUserStore } from '@/framework/stores';
import { bumpUiEpoch } from '@/records/page-bridge';
import { useAssignmentMembers } from '@/records/sales';
import { hasAdminRole } from '@/framework/access/admin-role';
import { PANEL_MISSING_TEXT } from '@/framework/late-panel';
import { panelArrives } from '@/records/use-panels-due';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import {
  createFailure,
  createFormErrors,
  createRequest,
  DIRECTORY_MISSING_TEXT,
  emptyCreateForm,
  visibleFieldLabels,
} from './customer-create';
import { useCustomerNumber } from './use-customer-number';

export type CreateCustomer = ReturnType<typeof useCreateCustomer>;

/** A new customer from the opened drawer to the confirmed record. Nothing is sent again by itself. */
export function useCreateCustomer(options: {
  disabled: () => boolean;
  loadDrawer: () => Promise<unknown>;
  onCreated: (record: CustomerRecord) => void;
  /** Tells on the page why the drawer does not open; the empty text takes it back. */
  report: (failure: string) => void;
}) {
  const user = useUserStore();
  const directory = useAssignmentMembers();

  const open = ref(false);
  /** The drawer itself is still being fetched. */
  const arriving = ref(false);
  const form = reactive(emptyCreateForm());
  const number = useCustomerNumber(form);
  /** Number and owner are filled in, so that the user can go on with the name. */
  const prepared = ref(false);
  // Handed from onSaved to saveAtOnce. It is no part of the form's state, and reset leaves it
  // alone.
  let created: CustomerRecord | undefined;
  const sending = useStep({ describe: describeRecordWriteFailure });
  const { busy: saving, failure: message, turns } = sending;
  const { check, discard, pending, release, submit, unconfirmed } = usePendingWrite({
    describe(error) {
      // Whether an earlier outcome is still unknown affects how the new error reads. Unless the
      // failure leaves the outcome open, the pending request is dropped and the next save starts a
      // new one.
      const failure = createFailure(error, unconfirmed.value);
      if (!failure.open) discard();
      return failure.message;
    },
    onSaved(record: CustomerRecord) {
      // The drawer is reset before the page hears of the record, so onCreated finds it closed and
      // the form empty.
      reset();
      options.onCreated(record);
      created = record;
    },
    send: (request: CustomerCreateRequest) => createCustomerRecordApi(request),
    step: sending,
  });
  const publishedFields = ref('');

  const granted = computed(() =>
    hasMenuPermission(navigationSnapshot.value, '/sales/customers', 'CRM_CUSTOMER_CREATE'),
  );
  const administrator = computed(() => hasAdminRole(user.userInfo?.roles));
  const working = computed(() => saving.value || directory.loading.value);
  // Adds to working the states that block a new save. An unconfirmed write is among them, so
  // verify has to test working and the reservation instead, or it could not run when it is needed.
  const busy = computed(() => working.value || number.reserving.value || unconfirmed.value);
  const errors = computed(() => createFormErrors(form, directory.members.value));
  /** Only then are they shown. */
  const tried = ref(false);
  // What the form fills in by itself is no input: a reserved number left as it is and the user as
  // owner do not count. A number typed over it, or cleared, does, and so does a pending request.
  const dirty = computed(
    () =>
      open.value &&
      Boolean(
        form.name ||
        form.reason ||
        form.customerNumber !== number.reserved.value ||
        form.ownerUserId !== directory.selfId.value ||
        pending.value,
      ),
  );

  // Any change of the right, gained or lost, clears the drawer.
  watch(granted, reset);
  onScopeDispose(reset);
  onBeforeRouteLeave(mayDrop);
  askBeforeUnload(() => dirty.value);

  return {
    administrator,
    arriving,
    busy,
    close,
    directory,
    dirty,
    errors: computed(() => (tried.value ? errors.value : {})),
    form,
    formErrors: errors,
    granted,
    mayDrop,
    message,
    number,
    open,
    prepared,
    publishedFields,
    requestId: computed(() => pending.value?.requestId ?? ''),
    save,
    saveAtOnce,
    saving,
    start,
    unconfirmed,
    verify,
    working,
  };

  /** Resolves once the drawer is there and owners and custom fields are known. */
  async function start(): Promise<void> {
    if (!granted.value || options.disabled() || busy.value) return;
    reset();
    options.report('');
    open.value = true;
    form.ownerUserId = directory.selfId.value;
    // Taken after the reset, so that it stands for this opening and not for the one before.
    const isCurrent = turns.current();
    // One promise for two waiters, so the directory is loaded once.
    const owners = loadOwners();
    // Not awaited: start resolves without the reserved number, and prepared follows when number
    // and owners are both done.
    void Promise.all([number.reserve(), owners]).then(() => {
      if (isCurrent()) prepared.value = true;
    });
    await Promise.all([fetchDrawer(), owners, loadPublishedFields()]);
  }

  async function fetchDrawer(): Promise<void> {
    const isCurrent = turns.current();
    arriving.value = true;
    const arrived = await panelArrives(options.loadDrawer);
    // Closed or opened anew in the meantime: arriving and the report now belong to someone else.
    if (!isCurrent()) return;
    arriving.value = false;
    if (arrived) return;
    // A drawer that cannot be fetched leaves nothing half open. The reason goes to the page,
    // because there is no drawer to show it in.
    reset();
    options.report(PANEL_MISSING_TEXT);
  }

  async function save(): Promise<void> {
    if (!granted.value || busy.value) return;
    message.value = '';
    // Set before the errors are looked at, so a refused first attempt makes them visible.
    tried.value = true;
    if (Object.keys(errors.value).length > 0) return;
    await submit(request());
  }

  /** Sends the same request again: the service answers it with what the first one did. */
  async function verify(): Promise<void> {
    if (granted.value && !working.value && !number.reserving.value) await check();
  }

  /** For the assistant, whose plan handles the outcome itself: the record, or why there is none. */
  async function saveAtOnce(): Promise<CustomerRecord | string> {
    // Otherwise a failed attempt would return the record of an earlier one.
    created = undefined;
    await submit(request());
    // The form stays in use; saved again as it is, it is the same request.
    release();
    // onSaved has set the record by now if the write succeeded; if not, the failure text is the
    // answer.
    return created ?? message.value;
  }

  async function close(): Promise<void> {
    bumpUiEpoch('manual_drawer_close');
    const isCurrent = turns.current();
    // The question may stay open for a while. The second check keeps a late yes from clearing a
    // form that was opened since.
    if ((await mayDrop()) && isCurrent()) reset();
  }

  async function mayDrop(): Promise<boolean> {
    // While something is sent or the directory loads, leaving is refused without a question.
    if (working.value) return false;
    if (!dirty.value) return true;
    return askToDrop('请确认操作', '放弃尚未完成的客户建档？操作结果未知时，请先核对建档结果。');
  }

  function request() {
    return createRequest(form, number.reservationId.value);
  }

  async function loadOwners() {
    const isCurrent = turns.current();
    await directory.load();
    if (!isCurrent()) return;
    const { members, selfId, unavailable } = directory;
    if (unavailable.value) {
      message.value = DIRECTORY_MISSING_TEXT;
    } else if (!members.value.some(({ userId }) => userId === selfId.value)) {
      // The form stays open with this text, so that another owner can be chosen from the
      // directory.
      message.value = '当前账号不在可选负责人目录中，请核对用户中心的租户和部门范围。';
    }
  }

  async function loadPublishedFields() {
    const isCurrent = turns.current();
    try {
      const configuration = await getEffectiveConfigurationApi('CUSTOMER');
      // An answer for another tenant than that of the session is dropped, even if the drawer is
      // still the same.
      if (!isCurrent() || configuration.tenantId !== getSessionTenant()) return;
      const labels = visibleFieldLabels(configuration).join('、');
      publishedFields.value = labels
        ? `已发布字段：${labels}`
        : '当前没有可见的已发布自定义字段；请先在租户业务配置保存草稿并发布。';
    } catch {
      // A failed read costs no more than this note; the error is not passed on, so start does not
      // fail over it.
      if (isCurrent()) {
        publishedFields.value = '自定义字段配置未读取到，建档后可在编辑页刷新核对。';
      }
    }
  }

  // Safe to call in any state, also when nothing is open. The pending request goes too, so its
  // outcome can no longer be checked from here.
  function reset(): void {
    sending.stop();
    directory.clear();
    number.clear();
    open.value = false;
    arriving.value = false;
    prepared.value = false;
    tried.value = false;
    discard();
    publishedFields.value = '';
    // Filled in place: the number helper and the computed errors hold this same reactive object
    // and would lose touch with a new one.
    Object.assign(form, emptyCreateForm());
  }
}
