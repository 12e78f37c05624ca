/*
 * Holds the state of asking questions about figures: the typed text, the last request with its
 * answer, metric details and a suggestion for the next question. Sending runs through the shared
 * step, which also provides the busy flag, and adds approvals to the answer where they were asked
 * for. Results are stored only while their run is still current. The suggestion is derived from
 * the typed text, the last answer and the examples, and taking it or asking again saves the typed
 * text as a draft.
 */
import { computed, ref, shallowRef, watch } from 'vue';
import { useRoute } from 'vue-router';

import { askBiQuestionApi, getBiAskDetailsApi } from '@/api/bi/data-questions';
import type { BiAskAnswer, BiAskDetails, BiAskRequest } from '@/api/bi/data-questions';
import {
  isApprovalQuestion,
  normalizeQuestionText,
  suggestExampleQuestion,
} from '@/api/bi/question-suggestions';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { safeServerMessage } from '@/api/failures/request-error';
import { listApprovalsApi, listApprovalTasksApi } from '@/api/workflow/approvals';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useCommanderWorkspace } from '@/framework/desktop/commander-workspace';
import { useUserStore } from '@/framework/stores';
import type { Step } from '@/records/use-step';

import { useQuestionExamples } from './use-question-examples';
import { withoutApprovals, withWaitingApprovals } from './waiting-approvals';

export type DataQuestions = ReturnType<typeof useDataQuestions>;

/** Questions about figures, in plain words. */
export function useDataQuestions({ step }: { step: Step }) {
  const { busy, failure, run } = step;
  const { draftDataQuestion: text } = useCommanderWorkspace();
  const route = useRoute();
  const user = useUserStore();

  const available = computed(() =>
    hasMenuPermission(navigationSnapshot.value, '/bi/reports', 'CRM_BI_READ'),
  );
  const seesApprovals = computed(() =>
    hasMenuPermission(navigationSnapshot.value, '/office/approvals'),
  );
  // Without the approvals page, questions about approvals are left out of examples, choices and
  // suggestions alike.
  const offered = (question: string) => seesApprovals.value || !isApprovalQuestion(question);

  /** The text that another question took the place of */
  const draft = ref('');
  const request = shallowRef<BiAskRequest>();
  const answer = shallowRef<BiAskAnswer>();
  /** Of the last question that was answered, for the next one */
  let context: unknown;
  const details = shallowRef<BiAskDetails>();
  /** What the details belong to */
  const metric = ref('');

  const examples = useQuestionExamples({ offered });
  const choices = computed(() => (answer.value?.choices ?? []).filter(offered));

  const dismissed = ref(false);
  // The sync flush matters to `takeSuggestion()`: the reset happens during its assignment to the
  // text, so the `true` it sets afterwards stays.
  watch(text, () => (dismissed.value = false), { flush: 'sync' });
  const currentQuerySuggestion = computed(() =>
    busy.value || dismissed.value || !available.value ? undefined : suggest(),
  );

  return {
    answer,
    askAgain,
    available,
    busy,
    choices,
    currentQuerySuggestion,
    details,
    dismissed,
    draft,
    examples,
    loadMetricDetails,
    request,
    restoreDraft,
    send: () => askDataQuestion({ previous: context, question: text.value }),
    takeSuggestion,
    text,
    turnDetails: (page: number) => loadMetricDetails(metric.value, page),
  };

  function suggest(): string | undefined {
    const last = request.value?.question ?? '';
    const typed = normalizeQuestionText(text.value);
    // A question that needs clarifying stays in the field, so text equal to the last question is
    // not new typing.
    const asksAgain =
      answer.value?.disposition === 'CLARIFY' && typed === normalizeQuestionText(last);
    if (!typed || asksAgain) {
      const { followUpQuestion } = answer.value ?? {};
      const isNew = (question: string) =>
        offered(question) && normalizeQuestionText(question) !== normalizeQuestionText(last);
      // The follow-up goes before the choices; one that repeats the last question or may not be
      // offered is passed over.
      const next = [followUpQuestion ?? '', ...choices.value].find((one) => one && isNew(one));
      if (next) return next;
    }
    const typedText = asksAgain ? '' : text.value;
    return suggestExampleQuestion(examples.offered.value, typedText, route.path, last);
  }

  async function askDataQuestion(asked: BiAskRequest): Promise<void> {
    if (busy.value || !available.value || !asked.question.trim()) return;
    // A question from a button also lands in the field, where it remains if the run fails or needs
    // clarifying.
    text.value = asked.question;
    await run(async (isCurrent) => {
      const plain = await askBiQuestionApi(asked);
      const found = await withApprovals(plain);
      // Checked after both requests, so an outdated run changes nothing below.
      if (!isCurrent()) return;
      answer.value = found;
      request.value = asked;
      // The details belonged to the previous answer.
      details.value = undefined;
      dismissed.value = false;
      // Without an answer the text stays for editing, and the context of the last answered
      // question stays in use.
      if (found.disposition !== 'ANSWER') return;
      context = found.context;
      text.value = '';
    });
  }

  async function withApprovals(plain: BiAskAnswer): Promise<BiAskAnswer> {
    // Most of the work below is needed only when the answer names approval types; otherwise no
    // approval lists are requested.
    if (plain.approvalTypes.length === 0) return plain;
    if (!seesApprovals.value) return withoutApprovals(plain);
    // If either list fails, the whole question fails, and no answer without its approvals is
    // stored.
    const [tasks, approvals] = await Promise.all([
      listApprovalTasksApi('PENDING', CRM_TAKEOVER_CONFIG),
      listApprovalsApi(CRM_TAKEOVER_CONFIG),
    ]);
    return withWaitingApprovals(plain, approvals, tasks, user.userInfo?.userId ?? '');
  }

  /** In place of what is typed, which can be brought back */
  async function askAgain(asked: BiAskRequest): Promise<void> {
    // `askDataQuestion()` checks this too, but by then `keepDraft()` would already have replaced
    // the draft.
    if (busy.value) return;
    keepDraft();
    await askDataQuestion(asked);
  }

  function keepDraft(): void {
    // Blank text does not overwrite an earlier draft.
    if (text.value.trim()) draft.value = text.value;
  }

  function restoreDraft(): void {
    // The two swap places, so calling it again undoes it.
    [text.value, draft.value] = [draft.value, text.value];
  }

  function takeSuggestion(): void {
    if (!currentQuerySuggestion.value) return;
    // Read before the text changes, because the suggestion is computed from that text.
    const taken = currentQuerySuggestion.value;
    keepDraft();
    text.value = taken;
    dismissed.value = true;
  }

  async function loadMetricDetails(code: string, page = 1): Promise<void> {
    // Held fast here, so the details are requested for the question on display at the time of the
    // call.
    const asked = request.value;
    if (busy.value || !asked) return;
    await run(
      async (isCurrent) => {
        const found = await getBiAskDetailsApi(asked, code, page);
        if (!isCurrent()) return;
        details.value = found;
        // Set together with the details. After a failed load, turning pages still refers to the
        // metric whose details are shown.
        metric.value = code;
      },
      (error) => {
        failure.value = safeServerMessage(error, '明细未能读取，请稍后重试。');
      },
    );
  }
}
