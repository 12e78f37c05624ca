import { fetchPublicRead, fetchPublicWrite } from './public-request';

/** A picture that a person answers by dragging a piece or by clicking words in order. */
export interface HumanVerificationChallenge {
  captchaType: string;
  jigsawImageBase64?: string;
  originalImageBase64: string;
  /** For the answer to this challenge; 16 bytes */
  secretKey?: string;
  token: string;
  wordList?: string[];
}

export interface HumanVerificationCheck {
  captchaType: string;
  pointJson: string;
  token: string;
}

export interface HumanVerificationPass {
  expiresInSeconds?: number;
  /** Goes with one submission. */
  verification?: string;
}

/** The published page that a check is for. */
export interface VerificationTarget {
  kind: 'inbound' | 'marketing';
  token: string;
}

const service = '/crm-acquisition/human-verification';
const tokenHeaders = { inbound: 'X-Inbound-Form-Token', marketing: 'X-Marketing-Token' } as const;

export const publicTokenHeader = ({ kind, token }: VerificationTarget): Record<string, string> => ({
  [tokenHeaders[kind]]: token,
});

export function requestHumanChallengeApi(): Promise<HumanVerificationChallenge> {
  return fetchPublicRead(`${service}/challenge`, {}, '验证码加载失败');
}

export function checkHumanAnswerApi(
  target: VerificationTarget,
  check: HumanVerificationCheck,
): Promise<HumanVerificationPass> {
  return fetchPublicWrite(`${service}/check`, publicTokenHeader(target), check, '验证失败');
}
