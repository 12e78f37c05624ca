import { ecb } from '@noble/ciphers/aes.js';

import type {
  HumanVerificationChallenge,
  HumanVerificationCheck,
  HumanVerificationPass,
} from '../../../src/api/human-verification';
import { GatewayError } from '../../core/error';
import { randomHex } from '../../core/hex';
import { randomToken } from '../../core/random-token';
import type { Gateway } from '../../core/types';
import type { Point } from './challenge-pictures';
import { puzzlePictures, wordsPicture } from './challenge-pictures';
import { wordPictures } from './word-pictures';

interface Challenge {
  answer: Point[];
  expiresAt: number;
  secretKey?: string;
}

const service = '/crm-acquisition/human-verification';
const minute = 60_000;
const kinds = [
  { key: true, puzzle: true },
  { key: false, puzzle: true },
  { key: true, puzzle: false },
  { key: false, puzzle: false },
];

const refusal = (reason: string, message: string) =>
  new GatewayError(400, { code: 'HUMAN_VERIFICATION_REFUSED', message, reason });

/** Pictures that a person answers, and the passes given for right answers. */
export function humanVerification(gateway: Gateway) {
  const challenges = new Map<string, Challenge>();
  const passes = new Map<string, { expiresAt: number; pageToken: string }>();
  const upcoming = [...kinds];
  let given = 0;

  return {
    challenge,
    check,
    /** Of the newest challenge, for tests, which cannot look at pictures. */
    solution: () => [...challenges.values()].at(-1)?.answer ?? [],
    take,
    /** The kind that comes next: with `puzzle` or words, with a `key` or without */
    upcoming,
  };

  function challenge(): HumanVerificationChallenge {
    const kind = upcoming.shift() ?? kinds[given % kinds.length];
    given += 1;
    const token = randomToken();
    const secretKey = kind?.key ? randomHex(8) : undefined;
    const hold = (answer: Point[]) =>
      challenges.set(token, { answer, expiresAt: gateway.clock.now() + 5 * minute, secretKey });
    const common = { token, ...(secretKey && { secretKey }) };
    if (kind?.puzzle) {
      const gap = { x: 70 + randomBelow(180), y: 20 + randomBelow(80) };
      hold([{ x: gap.x, y: 5 }]);
      return { ...common, ...puzzlePictures(given, gap), captchaType: 'blockPuzzle' };
    }
    const words = shuffled(Object.keys(wordPictures))
      .slice(0, 4)
      .map((word, nth) => ({ word, x: 45 + nth * 72 + randomBelow(16), y: 30 + randomBelow(95) }));
    const asked = shuffled(words).slice(0, 3);
    hold(asked.map(({ x, y }) => ({ x, y })));
    return {
      ...common,
      captchaType: 'clickWord',
      originalImageBase64: wordsPicture(given, words),
      wordList: asked.map(({ word }) => word),
    };
  }

  function check(
    { pointJson, token }: HumanVerificationCheck,
    pageToken: string,
  ): Required<HumanVerificationPass> {
    const asked = challenges.get(token);
    challenges.delete(token);
    if (!asked || asked.expiresAt <= gateway.clock.now()) {
      throw refusal('HUMAN_VERIFICATION_EXPIRED', '验证已过期。');
    }
    const points = pointsOf(pointJson, asked.secretKey);
    const tolerance = asked.answer.length > 1 ? 20 : 5;
    const right =
      points.length === asked.answer.length &&
      asked.answer.every(({ x, y }, nth) => {
        const point = points[nth];
        return point && Math.abs(point.x - x) <= tolerance && Math.abs(point.y - y) <= tolerance;
      });
    if (!right) throw refusal('HUMAN_VERIFICATION_FAILED', '验证失败。');
    const verification = randomToken();
    passes.set(verification, { expiresAt: gateway.clock.now() + 2 * minute, pageToken });
    return { expiresInSeconds: 120, verification };
  }

  /** A pass is good for one submission on the page that it was given for. */
  function take(verification: null | string, pageToken: string) {
    if (!verification) throw refusal('HUMAN_VERIFICATION_REQUIRED', '请先完成人机验证。');
    const pass = passes.get(verification);
    passes.delete(verification);
    const good = pass && pass.pageToken === pageToken && pass.expiresAt > gateway.clock.now();
    if (!good) throw refusal('HUMAN_VERIFICATION_EXPIRED', '验证已过期。');
  }
}

export function registerHumanVerification(gateway: Gateway): void {
  const verification = gateway.part(humanVerification);
  const anyone = { anonymous: true };

  gateway.get(`${service}/challenge`, () => verification.challenge(), anyone);
  gateway.post<HumanVerificationCheck>(
    `${service}/check`,
    ({ body, request: { headers } }) =>
      verification.check(
        body,
        headers.get('X-Inbound-Form-Token') ?? headers.get('X-Marketing-Token') ?? '',
      ),
    anyone,
  );
}

function pointsOf(pointJson: string, secretKey: string | undefined): Point[] {
  try {
    const text = secretKey ? decrypted(pointJson, secretKey) : pointJson;
    const points = JSON.parse(text) as Point | Point[];
    return Array.isArray(points) ? points : [points];
  } catch {
    return [];
  }
}

function decrypted(text: string, secretKey: string): string {
  const bytes = Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
  return new TextDecoder().decode(ecb(new TextEncoder().encode(secretKey)).decrypt(bytes));
}

const randomBelow = (limit: number) => (crypto.getRandomValues(new Uint32Array(1))[0] ?? 0) % limit;

function shuffled<T>(items: readonly T[]): T[] {
  return items
    .map((item) => ({ item, place: randomBelow(1e6) }))
    .sort((a, b) => a.place - b.place)
    .map(({ item }) => item);
}
