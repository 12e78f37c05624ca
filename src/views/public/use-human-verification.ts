/*
 * Leads a visitor through a picture challenge and keeps the resulting pass until it is taken or
 * expires. load() fetches a challenge, answer() has the points checked, hold() stores the pass and
 * take() hands it out. drop() is the common way back: it ends the current turn, so a response that
 * arrives afterwards is ignored, and clears pass, timer and challenge. phase drives the texts and
 * decides whether answer() and take() do anything.
 */
import { computed, onScopeDispose, ref, shallowRef } from 'vue';

import { checkHumanAnswerApi, requestHumanChallengeApi } from '@/api/human-verification';
import type {
  HumanVerificationChallenge,
  HumanVerificationPass,
  VerificationTarget,
} from '@/api/human-verification';
import { normalizeRequestError } from '@/api/failures/request-error';
import { createTurns } from '@/shared/late-answers';

import { encodeVerificationAnswer } from './verification-answer';
import type { AnswerPoint } from './verification-answer';

export type HumanVerification = ReturnType<typeof useHumanVerification>;

export type HumanVerificationPhase =
  'checking' | 'expired' | 'idle' | 'load-failed' | 'loading' | 'passed' | 'ready';
export type HumanVerificationNotice = '' | 'busy' | 'expired' | 'failed' | 'unavailable';

export const HUMAN_VERIFICATION_TEXTS = Object.freeze({
  blockPuzzle: '拖动下方滑块，使拼图与缺口重合',
  busy: '操作过于频繁，请稍后再试。',
  checking: '正在校验…',
  expired: '验证已过期，请重新验证',
  failed: '验证失败，请刷新验证码重试',
  loadFailed: '验证码加载失败，请刷新重试',
  loading: '正在加载验证码…',
  passed: '验证成功，可以提交',
  required: '请先完成人机验证',
  unavailable: '暂时无法使用，请稍后重试',
});

/** One proof for each submission that a person sits in front of the page. */
export function useHumanVerification(target: () => undefined | VerificationTarget) {
  const phase = ref<HumanVerificationPhase>('idle');
  const challenge = shallowRef<HumanVerificationChallenge>();
  const notice = ref<HumanVerificationNotice>('');
  /** Goes up whenever what the visitor did so far is void. */
  const attempt = ref(0);
  const overloaded = ref(false);
  const turns = createTurns();
  let pass = '';
  // Infinity stands for a pass without a known end.
  let deadline = Infinity;
  let expiry: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(dispose);

  const statusText = computed(() => {
    const texts = HUMAN_VERIFICATION_TEXTS;
    switch (phase.value) {
      case 'idle': {
        return '';
      }
      case 'load-failed': {
        return overloaded.value ? texts.busy : texts.loadFailed;
      }
      case 'ready': {
        const words = challenge.value?.wordList ?? [];
        return challenge.value?.captchaType === 'clickWord'
          ? `请依次点击：${words.join('、')}`
          : texts.blockPuzzle;
      }
      // The remaining phases are themselves keys of the texts; a new phase needs a text of the
      // same name or a case above.
      default: {
        return texts[phase.value];
      }
    }
  });
  // The reason for a reload is set while loading but shown only once the new picture is ready.
  const noticeText = computed(() =>
    phase.value === 'ready' && notice.value ? HUMAN_VERIFICATION_TEXTS[notice.value] : '',
  );

  return {
    answer,
    attempt,
    challenge,
    // Leaves no challenge behind; a new one comes only through load().
    discard: () => drop('expired'),
    dispose,
    // Takes no argument, so a click event passed by a template cannot end up as the notice.
    load: () => load(),
    notice,
    noticeText,
    phase,
    statusText,
    take,
  };

  function forgetPass() {
    clearTimeout(expiry);
    pass = '';
    deadline = Infinity;
  }

  function drop(next: HumanVerificationPhase) {
    turns.end();
    forgetPass();
    challenge.value = undefined;
    notice.value = '';
    phase.value = next;
  }

  function dispose() {
    drop('idle');
  }

  async function load(why: HumanVerificationNotice = ''): Promise<void> {
    // drop() has to run first: it clears the notice set below and ends the turn that an older load
    // or answer belongs to.
    drop('loading');
    notice.value = why;
    const isCurrent = turns.current();
    try {
      const next = await requestHumanChallengeApi();
      if (!isCurrent()) return;
      // Goes to the catch below, so an incomplete challenge ends in load-failed like a failed
      // request.
      if (!isCompleteChallenge(next)) throw new Error('题目不完整');
      challenge.value = next;
      attempt.value += 1;
      phase.value = 'ready';
    } catch (error) {
      if (!isCurrent()) return;
      overloaded.value = normalizeRequestError(error).status === 429;
      notice.value = '';
      phase.value = 'load-failed';
    }
  }

  async function answer(points: AnswerPoint | readonly AnswerPoint[]): Promise<void> {
    const [asked, page] = [challenge.value, target()];
    if (phase.value !== 'ready' || !asked || !page) return;
    const isCurrent = turns.current();
    // Leaving ready makes a second answer() return at once while this one is being checked.
    phase.value = 'checking';
    notice.value = '';
    try {
      const { captchaType, secretKey, token } = asked;
      const pointJson = encodeVerificationAnswer(points, secretKey);
      const given = await checkHumanAnswerApi(page, { captchaType, pointJson, token });
      if (isCurrent()) hold(given);
    } catch (error) {
      if (!isCurrent()) return;
      const { reason, status } = normalizeRequestError(error);
      if (reason === 'HUMAN_VERIFICATION_FAILED') return load('failed');
      if (reason === 'HUMAN_VERIFICATION_EXPIRED') return load('expired');
      // The same challenge again, from its beginning
      notice.value = status === 429 ? 'busy' : 'unavailable';
      attempt.value += 1;
      phase.value = 'ready';
    }
  }

  function hold({ expiresInSeconds = 0, verification }: HumanVerificationPass) {
    if (!verification) throw new Error('The answer holds no pass');
    pass = verification;
    // Without a usable lifetime the deadline stays at Infinity and no timer is set; with 120 the
    // pass ends 120,000 ms from now.
    if (expiresInSeconds > 0 && Number.isFinite(expiresInSeconds)) {
      deadline = Date.now() + expiresInSeconds * 1000;
      expiry = setTimeout(() => drop('expired'), expiresInSeconds * 1000);
    }
    challenge.value = undefined;
    phase.value = 'passed';
  }

  /** Gives the pass away; it serves one submission. */
  function take(): string {
    if (phase.value !== 'passed' || !pass) return '';
    // The timer can run late, for instance in a background tab, so the clock is asked too.
    if (Date.now() >= deadline) {
      drop('expired');
      return '';
    }
    const given = pass;
    // Also stops the expiry timer, so it cannot drop anything while the submission runs. The phase
    // stays passed, and a second take() finds no pass and returns ''.
    forgetPass();
    return given;
  }
}

function isCompleteChallenge(challenge: HumanVerificationChallenge): boolean {
  const { captchaType, jigsawImageBase64, originalImageBase64, token, wordList } = challenge;
  if (!token || !originalImageBase64) return false;
  if (captchaType === 'blockPuzzle') return Boolean(jigsawImageBase64);
  return captchaType === 'clickWord' && Array.isArray(wordList) && wordList.length > 0;
}
