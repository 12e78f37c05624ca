/*
 * Takes a public form from the press of the button to a receipt, a refusal or an open outcome.
 * submit() checks the fields, makes the submission key, takes the verification pass and sends;
 * finish() stores the receipt, while fail() sorts the errors into alerts, field errors, a wait or
 * an end. After an open outcome the form stays locked until verify(), asking with the same key,
 * gets a clear answer. reset() ends the running turns, so late responses do not touch a page that
 * has since been left.
 */
import { computed, ref, shallowRef } from 'vue';

import { retryAfterSeconds } from '@/api/public-request';
import type { PublicSubmissionReceipt } from '@/api/public-submission';
import {
  fieldErrorsText,
  normalizeRequestError,
  REQUEST_FAILURE_TEXTS,
} from '@/api/failures/request-error';
import { describeRequestFailure } from '@/api/failures/request-failure';
import type { RequestFailureDescription } from '@/api/failures/request-failure';
import { createTurns } from '@/shared/late-answers';
import { MOBILE_COPY } from '@/shared/mobile-copy';

import { PUBLIC_PAGE_MISSING, toPublicAudience } from './public-cards';
import { useCooldown } from './use-cooldown';
import { HUMAN_VERIFICATION_TEXTS } from './use-human-verification';
import type { HumanVerification } from './use-human-verification';

type ErrorMap = Record<string, string>;
type Values = Readonly<Record<string, unknown>>;

export interface PublicSubmissionAdapter {
  /** Throws when a receipt is none of this page. */
  ensure?: (receipt: PublicSubmissionReceipt) => void;
  erase: () => void;
  /** The form's key for a field as the service names it */
  fieldOf: (name: string) => string | undefined;
  /** With `humanVerification` among them */
  fieldOrder: readonly string[];
  focusField: (field: string) => void;
  /** Asks whether a submission arrived. */
  inspect: (key: string) => Promise<PublicSubmissionReceipt>;
  /** The same for the same content */
  keyOf: () => Promise<string>;
  send: (key: string, pass: string) => Promise<PublicSubmissionReceipt>;
  validate: () => ErrorMap;
  values: () => Values;
  verification: HumanVerification;
}

export interface PublicSubmissionAlert {
  action?: 'verify';
  detail?: string;
  message: string;
  traceId?: string;
  type: 'error' | 'info' | 'warning';
}

export type PublicSubmissionStage =
  'checking' | 'none' | 'not-received' | 'still-unknown' | 'unknown';

const VERIFICATION = 'humanVerification';
/**
 * In seconds, for a 429 from which no waiting time can be read.
 */
const DEFAULT_COOLDOWN = 60;
/**
 * These concern the picture challenge and not a typed field, so fail() shows them at the
 * verification control.
 */
const VERIFICATION_REFUSALS = [
  'HUMAN_VERIFICATION_EXPIRED',
  'HUMAN_VERIFICATION_FAILED',
  'HUMAN_VERIFICATION_REQUIRED',
];

/** Everything between the button of a published form and the receipt. Nothing is sent again by itself. */
export function usePublicSubmission(adapter: PublicSubmissionAdapter) {
  const { verification } = adapter;
  const alert = shallowRef<PublicSubmissionAlert>();
  const attempted = ref(false);
  const saving = ref(false);
  const stage = ref<PublicSubmissionStage>('none');
  const quotaFull = ref(false);
  /** Nothing is taken any more; what was typed can still be copied. */
  const ended = ref(false);
  const receipt = shallowRef<PublicSubmissionReceipt>();
  /** What the service found wrong, with the values that it saw */
  const refused = shallowRef<{ errors: ErrorMap; values: Values }>();
  const verificationError = ref('');
  const turns = createTurns();
  // The alert about the wait goes when the wait is over. cooldown.stop() does not get here, so
  // leave() clears the alert itself.
  const cooldown = useCooldown(() => (alert.value = undefined));
  // Closes the gap before saving is set: the key is awaited first, and a second press in that time
  // must not start another attempt.
  let pressed = false;
  let lastKey = '';

  const errors = computed((): ErrorMap => {
    if (!attempted.value) return {};
    const values = adapter.values();
    const { errors: sent = {}, values: seen = {} } = refused.value ?? {};
    // A refusal of mobile '1' disappears when the visitor types '12' and returns with '1', because
    // only the refused value is known to be wrong.
    const stillTrue = Object.entries(sent).filter(([field]) => values[field] === seen[field]);
    // The local checks come last, so their text wins over the service's for the same field.
    const all = { ...Object.fromEntries(stillTrue), ...adapter.validate() };
    if (verification.phase.value === 'passed') return all;
    const { expired, required } = HUMAN_VERIFICATION_TEXTS;
    const missing = verification.phase.value === 'expired' ? expired : required;
    return { ...all, [VERIFICATION]: verificationError.value || missing };
  });
  const summary = computed(() => {
    const count = Object.keys(errors.value).length;
    return count > 0 ? fieldErrorsText(count) : '';
  });
  // While it is open whether the form arrived, a further submission is held back; not-received
  // opens it again.
  const locked = computed(() => ['checking', 'still-unknown', 'unknown'].includes(stage.value));
  const finished = computed(() => receipt.value !== undefined || ended.value);
  const submitDisabled = computed(
    () =>
      saving.value || locked.value || quotaFull.value || cooldown.left.value > 0 || finished.value,
  );

  return {
    alert,
    cooldown: cooldown.left,
    ended,
    errors,
    liveCooldown: cooldown.spoken,
    locked,
    quotaFull,
    receipt,
    reset,
    saving,
    stage,
    submit,
    submitDisabled,
    summary,
    verify,
  };

  function reset() {
    // From here on isCurrent() is false for running calls, whose finally blocks then skip their
    // clean-up; pressed and saving are therefore cleared by hand.
    turns.end();
    pressed = false;
    lastKey = '';
    saving.value = false;
    quotaFull.value = false;
    ended.value = false;
    receipt.value = undefined;
    refused.value = undefined;
    verificationError.value = '';
    leave();
  }

  async function submit(): Promise<void> {
    if (pressed || submitDisabled.value) return;
    pressed = true;
    const isCurrent = turns.current();
    try {
      await attempt(isCurrent);
    } finally {
      if (isCurrent()) pressed = false;
    }
  }

  async function attempt(isCurrent: () => boolean) {
    // errors is empty until attempted is set, so this comes before the search below. The old
    // refusal is cleared as well, or an unchanged value that the service once refused could not be
    // sent again.
    attempted.value = true;
    alert.value = undefined;
    refused.value = undefined;
    verificationError.value = '';
    const wrong = adapter.fieldOrder.find((field) => errors.value[field]);
    if (wrong) return adapter.focusField(wrong);
    if (navigator.onLine === false) {
      alert.value = { message: MOBILE_COPY.networkUnreachable, type: 'error' };
      return;
    }
    try {
      lastKey = await adapter.keyOf();
    } catch {
      if (isCurrent()) alert.value = { message: MOBILE_COPY.browserUnsupported, type: 'error' };
      return;
    }
    if (!isCurrent()) return;
    // take() gives the pass away for good, so it waits until the checks and the key have
    // succeeded.
    const pass = verification.take();
    if (!pass) return adapter.focusField(VERIFICATION);
    stage.value = 'none';
    saving.value = true;
    try {
      const answer = await adapter.send(lastKey, pass);
      if (isCurrent()) finish(answer);
    } catch (error) {
      if (isCurrent()) fail(error);
    } finally {
      if (isCurrent()) saving.value = false;
    }
  }

  function leave() {
    alert.value = undefined;
    attempted.value = false;
    stage.value = 'none';
    cooldown.stop();
    verification.dispose();
  }

  function finish(answer: PublicSubmissionReceipt) {
    // A receipt that fails this check throws into the caller's catch before anything is stored or
    // erased.
    adapter.ensure?.(answer);
    receipt.value = answer;
    leave();
    adapter.erase();
  }

  function end({ detail = '', title = '' }: { detail?: string; title?: string }) {
    // leave() clears the alert, so it has to come before the new one is set.
    leave();
    ended.value = true;
    alert.value = { detail, message: title, type: 'warning' };
  }

  function fail(error: unknown) {
    const failure = describeRequestFailure(error, { action: 'submit', surface: 'public' });
    const { detail, message, reason, situation, status, title, traceId } = failure;
    // After other failures the verification is no longer passed, and errors would at once ask for
    // it beside the alert.
    attempted.value = situation === 'field-invalid';
    // Named reasons are tested before general situations, because a closed form may also count as
    // forbidden and would then be shown as a missing page.
    if (reason === 'MARKETING_CAMPAIGN_ENDED' || reason === 'INBOUND_FORM_CLOSED') {
      end(failure);
    } else if (situation === 'not-found' || situation === 'forbidden') {
      end(PUBLIC_PAGE_MISSING);
    } else if (reason === 'INBOUND_DAILY_LIMIT_REACHED') {
      quotaFull.value = true;
      alert.value = { detail, message: title ?? message, type: 'warning' };
      verification.discard();
    } else if (status === 429) {
      waitBeforeNext(retryAfterSeconds(error) ?? DEFAULT_COOLDOWN);
    } else if (situation === 'unknown-outcome') {
      stage.value = 'unknown';
      alert.value = { action: 'verify', message, traceId, type: 'warning' };
      // No new challenge is loaded here, since nothing can be submitted while the outcome is open.
      verification.discard();
    } else if (situation === 'field-invalid') {
      // The pass is spent. load() also moves the phase out of passed at once, without which errors
      // would leave verificationError out.
      void verification.load();
      if (VERIFICATION_REFUSALS.includes(reason ?? '')) {
        verificationError.value = title ?? message;
        adapter.focusField(VERIFICATION);
      } else showRefused(failure);
    } else {
      alert.value = { message: toPublicAudience(message), traceId, type: 'error' };
      void verification.load();
    }
  }

  function waitBeforeNext(seconds: number) {
    cooldown.start(seconds);
    alert.value = {
      detail: `已填写的内容仍在，约 ${seconds} 秒后可以重新提交。`,
      message: REQUEST_FAILURE_TEXTS.tooManyRequests,
      type: 'warning',
    };
    void verification.load();
  }

  function showRefused({ fieldErrors, message }: RequestFailureDescription) {
    const found: ErrorMap = {};
    const unplaced: string[] = [];
    for (const { field, message: text } of fieldErrors) {
      const key = field && adapter.fieldOf(field);
      // Only the first text for a field is kept; texts for names the form does not know are joined
      // in the alert.
      if (key) found[key] ??= text;
      else unplaced.push(text);
    }
    // Kept beside the errors, so that a later comparison can tell which values have changed.
    refused.value = { errors: found, values: adapter.values() };
    const first = adapter.fieldOrder.find((field) => found[field]);
    if (first) adapter.focusField(first);
    if (unplaced.length > 0) alert.value = { message: unplaced.join('；'), type: 'error' };
    else if (Object.keys(found).length === 0) {
      alert.value = { message: toPublicAudience(message), type: 'error' };
    }
  }

  /** After an open outcome: asks the service whether the submission arrived. */
  async function verify(): Promise<void> {
    if (!lastKey || stage.value === 'checking') return;
    const isCurrent = turns.current();
    // Read before the alert is replaced below, as a failed check shows the same number again.
    const traceId = alert.value?.traceId;
    stage.value = 'checking';
    alert.value = {
      detail: '正在用本次提交编号查询是否已收到。',
      message: MOBILE_COPY.verifying,
      type: 'info',
    };
    try {
      const found = await adapter.inspect(lastKey);
      if (isCurrent()) finish(found);
    } catch (error) {
      if (isCurrent()) tellUnverified(error, traceId);
    }
  }

  function tellUnverified(error: unknown, traceId: string | undefined) {
    const { reason, status } = normalizeRequestError(error);
    // A 404 without a reason is taken as the answer that nothing arrived. Any other failure, even
    // a 404 with a reason, settles nothing and keeps the form locked.
    if (status === 404 && !reason) {
      stage.value = 'not-received';
      alert.value = {
        detail: '已填写的内容仍在，确认后可以重新提交。',
        message: '已核对：这份资料没有提交成功。',
        type: 'info',
      };
      return;
    }
    stage.value = 'still-unknown';
    const contact = '如急需联系，请通过其他方式联系提供方';
    alert.value = {
      action: 'verify',
      detail: `系统不会自动重新提交；${contact}${traceId ? `并告知诊断编号 ${traceId}` : ''}。`,
      message: '仍无法确认结果，请稍后再刷新核对。',
      traceId,
      type: 'warning',
    };
  }
}
