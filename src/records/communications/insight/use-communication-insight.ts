/*
 * Keeps the state of one communication's analysis and shares it, together with a single step, with
 * the forms for adopting actions and facts. Starting and checking both go through `look`, which
 * accepts an answer, reads the profile and adoptions beside it and then arms the poll. Each result
 * is stored only while its step is still current, so a late answer cannot overwrite newer state.
 */
import { computed, ref, shallowRef } from 'vue';

import {
  getCommunicationAnalysisApi,
  getCommunicationInsightApi,
  getCustomerIntentProfileApi,
  isCommunicationInsightFor,
  listCustomerIntentScoresApi,
  listInsightActionAdoptionsApi,
  resumeCommunicationInsightApi,
  startCommunicationAnalysisApi,
} from '@/api/agent/intelligence';
import type {
  ActionAdoption,
  CommunicationInsight,
  CustomerIntentProfile,
  InsightState,
  IntentScoreRecord,
} from '@/api/agent/intelligence';
import { answered } from '@/api/failures/answered';
import { failingWith } from '@/api/failures/failure-text';
import { onReturn } from '@/framework/kept-page';
import { useStep } from '@/records/use-step';
import { useVisiblePoll } from '@/records/writes/use-visible-poll';

export type InsightPanel = ReturnType<typeof useCommunicationInsight>;

const describe = failingWith('当前分析未能核对，请检查沟通原文及访问权限后重试；未自动重建任务。');
/**
 * The element type includes undefined so that `includes` can be asked before any analysis is
 * known; the answer is then false.
 */
const RUNNING: readonly (InsightState | undefined)[] = ['PREPARING', 'RUNNING'];
const RESUMABLE: readonly (InsightState | undefined)[] = ['CANCELLED', 'FAILED', 'UNKNOWN'];

/**
 * The analysis of one communication, made by the service at the user's wish. One whose start was
 * not answered is looked for, never started again by itself.
 */
export function useCommunicationInsight(communicationId: string, customerId: string) {
  const insight = shallowRef<CommunicationInsight>();
  /** The next step finds out whether there is one, before another one starts. */
  const looksFirst = ref(false);
  const profile = shallowRef<CustomerIntentProfile>();
  /** None while nobody knows what was taken over already */
  const adoptions = shallowRef<readonly ActionAdoption[]>();
  const scores = shallowRef<readonly IntentScoreRecord[]>();
  const notice = ref('');
  const step = useStep({ describe });
  const { busy, failure, run } = step;
  // The poll asks through `check`, which arms it again by way of `look`. It counts as under way
  // only while the analysis is preparing or running.
  const poll = useVisiblePoll({
    ask: () => check(),
    busy: () => busy.value,
    underWay: () => RUNNING.includes(insight.value?.state),
    wait: 8000,
  });
  // The tasks may be done by now.
  onReturn(() => {
    // Without adopted actions there is nothing to refresh, and a running step is not disturbed.
    if (adoptions.value?.length && !busy.value) void step.renew(readAdoptions);
  });

  return {
    adoptions,
    begin,
    check,
    customerId,
    insight,
    looksFirst,
    notice,
    profile,
    readAdoptions,
    readProfile,
    readScores,
    resumable: computed(() => RESUMABLE.includes(insight.value?.state)),
    resume,
    scores,
    step,
  };

  async function begin(): Promise<void> {
    if (busy.value) return;
    // Set before the request goes out, so that it also holds when no answer comes. `look` clears
    // it once an answer has been dealt with.
    looksFirst.value = true;
    await look(() => startCommunicationAnalysisApi(communicationId));
  }

  async function check(): Promise<void> {
    if (busy.value) return;
    const { value: known } = insight;
    // A known analysis is asked for by its own id; otherwise the service is asked what it has for
    // the communication.
    await look(() =>
      known ? getCommunicationInsightApi(known.id) : getCommunicationAnalysisApi(communicationId),
    );
  }

  async function look(ask: () => Promise<'' | CommunicationInsight | null>): Promise<void> {
    await run(
      async (isCurrent) => {
        const answer = await ask();
        if (!isCurrent()) return;
        // An empty answer means that no analysis is registered. It is not an error, so the flag is
        // cleared below and a new start is possible.
        if (!answer) {
          failure.value = '当前资料尚无分析回执，可重新发起分析。';
        } else if (isCommunicationInsightFor(answer, communicationId, customerId)) {
          insight.value = answer;
          await readBeside(answer, isCurrent);
        } else throw new Error('The analysis of another communication');
        looksFirst.value = false;
      },
      (error) => {
        // After a failure nothing shown can be relied on. Dropping the insight also makes the next
        // `check` search by communication instead of by the old id.
        insight.value = undefined;
        profile.value = undefined;
        adoptions.value = undefined;
        notice.value = '';
        looksFirst.value = true;
        failure.value = describe(error);
      },
    );
    poll.arm();
  }

  /** An analysis can be read without them, but nothing adopted. */
  async function readBeside({ state }: CommunicationInsight, isCurrent: () => boolean) {
    // Settled separately, so that a failing profile does not discard the adoptions or the reverse.
    // Before the READY state the adoptions are set to an empty list, meaning known to be none,
    // rather than undefined, meaning not known.
    const results = await Promise.allSettled([
      readProfile(isCurrent),
      state === 'READY' ? readAdoptions(isCurrent) : (adoptions.value = []),
    ]);
    if (!isCurrent()) return;
    // The results keep the order of the calls above: profile first, adoptions second.
    const [ownProfile, ownAdoptions] = results.map(({ status }) => status === 'fulfilled');
    if (!ownProfile) profile.value = undefined;
    if (!ownAdoptions) adoptions.value = undefined;
    notice.value =
      ownProfile && ownAdoptions
        ? ''
        : '分析状态已保留。画像或已采纳行动暂未读到，请核对当前分析后再采纳；未重复发起分析。';
  }

  // Called without an argument, it takes its own `isCurrent` from the step; inside a running step
  // the caller passes that step's check on. A profile of another customer is rejected by the test
  // below.
  async function readProfile(isCurrent = step.visit()): Promise<void> {
    const read = await answered(
      getCustomerIntentProfileApi(customerId),
      (answer) => answer.customerId === customerId && Array.isArray(answer.values),
    );
    if (isCurrent()) profile.value = read;
  }

  // Throws when the read fails and leaves the old list in place, so each caller decides whether
  // that list may still be used.
  async function readAdoptions(isCurrent = step.visit()): Promise<void> {
    if (!insight.value) return;
    const read = await answered(listInsightActionAdoptionsApi(insight.value.id), Array.isArray);
    if (isCurrent()) adoptions.value = read;
  }

  async function readScores(): Promise<void> {
    if (busy.value) return;
    await run(async (isCurrent) => {
      const read = await answered(listCustomerIntentScoresApi(customerId), Array.isArray);
      if (isCurrent()) scores.value = read;
    }, failed('历史评分未能读取；仅展示当前仍有权来源对应的本人历史记录。'));
  }

  async function resume(): Promise<void> {
    const { value: known } = insight;
    if (!known || busy.value) return;
    await run(async (isCurrent) => {
      const answer = await resumeCommunicationInsightApi(known.id);
      const isOwn = isCommunicationInsightFor(answer, communicationId, customerId);
      // The answer replaces the insight only if it belongs to this communication and customer;
      // otherwise the known state stays.
      if (isCurrent() && isOwn) insight.value = answer;
    }, failed('原任务未能恢复，请先核对原状态。'));
    // A resumed analysis may be running again, so polling has to be armed anew.
    poll.arm();
  }

  function failed(text: string) {
    return (error: unknown) => {
      failure.value = failingWith(text)(error);
    };
  }
}
