/*
 * Holds the editable copy of the published policy while its drawer is open, together with the
 * dialog for one exemption. Showing the drawer copies the record into the draft, dialog edits
 * change only the draft, and publishing converts it back and passes it to the policy state. Errors
 * go into the policy state's error, which both layers share.
 */
import { computed, reactive, ref, watch } from 'vue';

import { confirm } from '@/components/desktop/confirm';
import { keepTyped } from '@/records/writes/keep-typed';
import { slicePage } from '@/shared/paging';
import { validatePoolPolicy } from '@/shared/pool-policy';
import type { PoolExemption, PoolPolicy } from '@/shared/pool-policy';
import { sameContent } from '@/shared/same-content';

import { draftOf, emptyDraft, policyOf } from './pool-policy-draft';
import { useCustomerNames } from './use-customer-names';
import type { PoolPolicyState } from './use-pool-policy';

export type PoolDraft = ReturnType<typeof usePoolDraft>;

const EXEMPTIONS_SHOWN = 10;

const LABELS = {
  exemptions: '客户豁免',
  inactiveDays: '无有效跟进期限',
  ownershipProtectionDays: '归属保护期',
  warningDays: '提前提醒',
};

/** The policy in its drawer: looked at, or changed until it is published. */
export function usePoolDraft(options: { policy: () => PoolPolicyState }) {
  const open = ref(false);
  const editing = ref(false);
  const draft = reactive(emptyDraft());
  const place = ref({ current: 1, pageSize: EXEMPTIONS_SHOWN });
  /** The exemption in its dialog; without an index it is new. */
  const exemption = reactive({ customerId: '', index: -1, open: false, reason: '', until: '' });
  const names = useCustomerNames(() => options.policy().current());

  // Gate for the editing actions: the drawer is open for edits and the policy is usable, so
  // nothing changes while a publish is running or unconfirmed.
  const takesInput = computed(() => open.value && editing.value && options.policy().usable.value);

  // Names are read for the exemptions in view, after a removal also for the next ones.
  watch(
    () => (open.value ? slicePage(draft.exemptions, place.value) : []),
    (shown) => void names.read(shown.map(({ customerId }) => customerId)),
  );

  return {
    cancelExemption,
    close,
    draft,
    editExemption,
    editing,
    exemption,
    hasNewExemptions,
    names,
    open,
    place,
    publish,
    removeExemption,
    renew,
    saveExemption,
    show,
    takesInput,
  };

  function show(edits: boolean) {
    const { error, mayPublish, record, usable } = options.policy();
    if (!usable.value || !record.value || (edits && !mayPublish.value)) return;
    error.value = '';
    Object.assign(draft, draftOf(record.value.policy));
    place.value = { current: 1, pageSize: EXEMPTIONS_SHOWN };
    editing.value = edits;
    open.value = true;
  }

  function renew(before: PoolPolicy, now: PoolPolicy): string {
    // Three-way merge: the form is compared with the policy it started from and with the newly
    // published one. The returned text is passed on as the message.
    return keepTyped({ base: draftOf(before), form: draft, labels: LABELS, latest: draftOf(now) });
  }

  function hasNewExemptions(): boolean {
    const { policy } = options.policy().record.value ?? {};
    return policy !== undefined && !sameContent(draft.exemptions, draftOf(policy).exemptions);
  }

  function close() {
    open.value = false;
    exemption.open = false;
  }

  function publish() {
    if (!takesInput.value) return;
    const { error, publish: send } = options.policy();
    const policy = policyOf(draft);
    // The reason is checked only once the policy itself is valid, so one message shows at a time.
    error.value = validatePoolPolicy(policy) || (draft.reason.trim() ? '' : '请填写发布理由。');
    if (!error.value) void send(policy, draft.reason);
  }

  function editExemption(index: number) {
    if (!takesInput.value) return;
    // An index of -1 finds no row, so the dialog starts with blank fields.
    const known = draft.exemptions[index] ?? { customerId: '', reason: '', until: '' };
    options.policy().error.value = '';
    Object.assign(exemption, known, { index, open: true });
  }

  function cancelExemption() {
    options.policy().error.value = '';
    exemption.open = false;
  }

  function saveExemption() {
    if (!takesInput.value) return;
    const { error } = options.policy();
    const until = new Date(exemption.until);
    // This check must come first, because toISOString throws on an invalid date. A valid
    // 2026-11-05T18:00:00+08:00 is stored as 2026-11-05T10:00:00.000Z.
    if (Number.isNaN(until.getTime())) {
      error.value = '请填写包含时区的截止时间，例如2026-11-05T18:00:00+08:00。';
      return;
    }
    const exemptions: PoolExemption[] = [...draft.exemptions];
    // With three exemptions, index -1 splices at 3 and appends, while index 1 replaces the second
    // one.
    exemptions.splice(exemption.index < 0 ? exemptions.length : exemption.index, 1, {
      customerId: exemption.customerId.trim(),
      reason: exemption.reason.trim(),
      until: until.toISOString(),
    });
    // The changed list is validated as part of the whole policy before the draft takes it, so a
    // refused entry leaves the draft as it was and the dialog open.
    error.value = validatePoolPolicy(policyOf(draft, exemptions));
    if (error.value) return;
    draft.exemptions = exemptions;
    exemption.open = false;
  }

  async function removeExemption(index: number) {
    // The row itself is remembered, not its index, since the list may change while the question is
    // open.
    const wanted = draft.exemptions[index];
    if (!takesInput.value || !wanted) return;
    const isCurrent = options.policy().current();
    const confirmed = await confirm('从当前草稿中撤销豁免？发布后才生效，历史保留。');
    if (!confirmed || !isCurrent() || !takesInput.value) return;
    draft.exemptions = draft.exemptions.filter((known) => known !== wanted);
  }
}
