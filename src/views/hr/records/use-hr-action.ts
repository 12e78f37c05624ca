/*
 * Drives one step on an HR record, from choosing it to sending it. The shared record-action helper
 * holds the record, the chosen step and the reason, while this composable adds the other inputs,
 * the candidate reviewers and the fault that stops a submission. Starting a step runs `prepare`,
 * which fills those inputs; `submit` then routes them to the API call that fits the step. When the
 * outcome of a write is unknown, `reread` asks the record's history before it falls back on the
 * helper's own reread.
 */
import { computed, reactive, shallowRef } from 'vue';

import type { HrMetric } from '@/api/hr/record-fields';
import {
  evaluatePerformanceApi,
  getHrRecordApi,
  listHrReviewersApi,
  recordHrHandoverApi,
  runHrRecordActionApi,
  selfEvaluatePerformanceApi,
  submitInterviewFeedbackApi,
  updatePerformanceProgressApi,
} from '@/api/hr/records';
import type { HrDirectoryEntry, HrRecord } from '@/api/hr/records';
import { useUserStore } from '@/framework/stores';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { useRecordAction } from '@/records/desktop/use-record-action';
import { toldAs } from '@/records/desktop/use-record-look';

import { emptyActionInputs, faultOfAction } from './hr-actions';
import { linkLabel } from './hr-links';
import { wasDoneByMe } from './own-step';

const unread = toldAs('操作资料未加载，请刷新。');

/** One step of a record that is explained or filled in before it is taken. */
export function useHrAction({ work }: { work: PageWork }) {
  const user = useUserStore();
  const inputs = reactive(emptyActionInputs());
  const reviewers = shallowRef<readonly HrDirectoryEntry[]>([]);

  const steps = useRecordAction<HrRecord, string>({
    idOf: ({ id }) => id,
    // The history is asked instead.
    isDone: () => false,
    offered: ({ actions }) => actions.map((key) => ({ key })),
    onStart: prepare,
    read: getHrRecordApi,
    readFor: (id) => getHrRecordApi(id).catch(unread),
    refusal: '事项或权限已变化，请核对最新状态。',
    versionOf: ({ version }) => String(version),
    work,
  });
  const { action, reason, record } = steps;

  /** Those that the user is asked about: a metric of somebody else is not updated. */
  const metrics = computed(() => {
    // Both lists are checked at run time, so a record without them gives an empty result instead
    // of an exception. With metrics A and B and editable names [B], UPDATE_PROGRESS yields B,
    // while another step yields both.
    const { editableMetricNames, metrics: all } = record.value?.data ?? {};
    const known = Array.isArray(all) ? (all as HrMetric[]) : [];
    if (action.value !== 'UPDATE_PROGRESS') return known;
    const own = Array.isArray(editableMetricNames) ? editableMetricNames : [];
    return known.filter(({ name }) => own.includes(name));
  });
  /** What is registered for them: only progress goes on from there. */
  const registered = computed(() => {
    // A different step gives false and a missing value gives undefined; `||` turns either into an
    // empty object, so names can be looked up in it without a check.
    const known = action.value === 'UPDATE_PROGRESS' && record.value?.data.editableMetricValues;
    return (known || {}) as Readonly<Record<string, string>>;
  });
  const fault = computed(() => {
    const wanted = action.value;
    return wanted ? faultOfAction(wanted, reason.value, inputs) : '';
  });

  return {
    ...steps,
    chooseTarget,
    clear,
    dirty: computed(isDirty),
    fault,
    inputs,
    metrics,
    reread,
    reviewers,
    submit,
  };

  function isDirty(): boolean {
    // `target` and `values` are objects and would count as truthy even when blank, so they are
    // kept out of `texts` and compared by content.
    const { score, target, values, ...texts } = inputs;
    // A prefilled '40' left alone is not a change, but '45' or an emptied field is. A metric with
    // nothing registered counts as '' here.
    const measured = Object.entries(values).some(
      ([name, value]) => value !== (registered.value[name] ?? ''),
    );
    const typed = measured || [reason.value, ...Object.values(texts)].some(Boolean);
    return steps.open.value && (typed || score !== '' || target.id !== '');
  }

  function clear() {
    steps.clear();
    // Assigned into the existing reactive object, because callers hold that same object as
    // `inputs`; a new one would leave their form unconnected.
    Object.assign(inputs, emptyActionInputs());
    reviewers.value = [];
  }

  async function prepare(
    wanted: string,
    { id, subjectUserId }: HrRecord,
    isCurrent: () => boolean,
  ) {
    // Copied, since typing into the shared object would also alter the registered values that
    // `isDirty` compares with.
    inputs.values = { ...registered.value };
    if (wanted !== 'SUBMIT') return;
    const found = await listHrReviewersApi(id).catch(unread);
    // Neither the signed-in user nor the subject is offered as reviewer: with user u1, subject u2
    // and entries u1, u2, u3, only u3 remains.
    const concerned = [user.userInfo?.userId, subjectUserId];
    // Asked after the wait, so a late answer for a step that has been left does not fill the list
    // of the next one.
    if (isCurrent()) reviewers.value = found.filter(({ userId }) => !concerned.includes(userId));
  }

  function chooseTarget(profile: HrRecord) {
    inputs.target = { id: profile.id, label: linkLabel(profile) };
  }

  /** After an open outcome the history tells whether it was this user's doing. */
  async function reread(): ReturnType<Reread> {
    const before = record.value;
    const wanted = action.value;
    const isOpen = work.blocked.value && before && wanted;
    return isOpen && (await wasDoneByMe(before, wanted)) ? TOOK_EFFECT : steps.reread();
  }

  async function submit(): Promise<void> {
    const current = record.value;
    const wanted = action.value;
    if (!current || !wanted || fault.value) return;
    await work.complete(() => send(current, wanted), '操作已完成。');
  }

  function send(current: HrRecord, wanted: string): Promise<unknown> {
    const { reviewerUserId, score, summary, target, values } = inputs;
    const text = reason.value;
    switch (wanted) {
      case 'EVALUATE':
        return evaluatePerformanceApi(current, { ...values }, text);
      case 'FEEDBACK':
        return submitInterviewFeedbackApi(current, Number(score), text);
      case 'HANDOVER':
        return recordHrHandoverApi(current, text);
      case 'SELF_EVALUATE':
        return selfEvaluatePerformanceApi(current, summary);
      case 'UPDATE_PROGRESS':
        return updatePerformanceProgressApi(current, { ...values }, text);
      // Steps without a call of their own are sent by name. Spreading an empty string adds no key,
      // so a blank reviewer with target 'r7' sends just the reason and `targetId`.
      default:
        return runHrRecordActionApi(current, wanted, {
          reason: text,
          ...(reviewerUserId && { reviewerUserId }),
          ...(target.id && { targetId: target.id }),
        });
    }
  }
}
