import { ecb } from '@noble/ciphers/aes.js';

export interface AnswerPoint {
  x: number;
  y: number;
}

const KEY_LENGTH = 16;

/** The answer to a challenge as the service reads it: encrypted when the challenge brought a key. */
export function encodeVerificationAnswer(
  answer: AnswerPoint | readonly AnswerPoint[],
  key?: string,
): string {
  const text = JSON.stringify(answer);
  if (!key) return text;
  const bytes = new TextEncoder().encode(key);
  if (bytes.length !== KEY_LENGTH) throw new Error('验证码密钥长度无效');
  const encrypted = ecb(bytes).encrypt(new TextEncoder().encode(text));
  return btoa(String.fromCharCode(...encrypted));
}
