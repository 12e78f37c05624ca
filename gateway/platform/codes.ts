/*
 * Hands out random codes after a sign-in and trades each for its user id once. The codes live in
 * memory, with their expiry on the gateway's clock.
 */
import { createHash, randomBytes } from 'node:crypto';

import type { Gateway } from '../core/types';

interface IssuedCode {
  /**
   * The SHA-256 digest of the verifier in base64url, which `redeem` works out again to compare.
   */
  challenge: string;
  expiresAt: number;
  redirectUri: string;
  userId: string;
}

/** Authorization codes: each opens one session, within five minutes, for the page that asked. */
export function codeBook({ clock }: Gateway) {
  const codes = new Map<string, IssuedCode>();
  return {
    issue(asked: Omit<IssuedCode, 'expiresAt'>) {
      const code = randomBytes(18).toString('base64url');
      codes.set(code, { ...asked, expiresAt: clock.now() + 300_000 });
      return code;
    },
    redeem(given: { code?: string; codeVerifier?: string; redirectUri?: string }) {
      const issued = codes.get(String(given.code));
      // Removed before the checks, so a failed attempt uses the code up too.
      codes.delete(String(given.code));
      const challenge = createHash('sha256').update(String(given.codeVerifier)).digest('base64url');
      // An unknown code fails at the first comparison, so the next ones can read `issued`. At the
      // exact moment of expiry a code is already void.
      const valid =
        issued?.challenge === challenge &&
        issued.redirectUri === given.redirectUri &&
        issued.expiresAt > clock.now();
      return valid ? issued.userId : undefined;
    },
  };
}
