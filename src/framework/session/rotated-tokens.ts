import { isLogoutInProgress, sessionGeneration } from './session-revocation';

/** Access tokens that refreshes of one session replaced. */
interface RotatedTokens {
  currentAccessToken: string;
  generation: number;
  previousAccessTokens: Set<string>;
}

let rotated: RotatedTokens | undefined;

export function rememberRotatedToken(previous: string, next: string, generation: number): void {
  if (previous === '' || previous === next) return;
  const continues = rotated?.generation === generation && rotated.currentAccessToken === previous;
  const previousAccessTokens = new Set(continues ? rotated?.previousAccessTokens : []);
  previousAccessTokens.add(previous);
  rotated = { currentAccessToken: next, generation, previousAccessTokens };
}

/** Whether the token is an older one of the session whose live token is given. */
export function wasRotatedAway(token: string, liveToken: null | string): boolean {
  return (
    rotated !== undefined &&
    !isLogoutInProgress() &&
    rotated.generation === sessionGeneration() &&
    rotated.currentAccessToken === liveToken &&
    rotated.previousAccessTokens.has(token)
  );
}

/** Forgets the replaced tokens, unless they led to the one given. */
export function forgetRotatedTokens(exceptOf?: string): void {
  if (exceptOf === undefined || rotated?.currentAccessToken !== exceptOf) rotated = undefined;
}
