/*
 * Words the state, kind, scope and term of a knowledge entry for display. State and expiry are
 * judged apart: an entry may still be PUBLISHED when its time is over, and then it is no longer in
 * force.
 */
import type { SalesKnowledge } from '@/api/agent/intelligence';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';
import { formatShanghaiDate } from '@/shared/shanghai-time';

const STATES: Readonly<Record<string, readonly [string, SemanticTone]>> = {
  DRAFT: ['草稿', 'neutral'],
  PUBLISHED: ['已发布', 'success'],
  REVOKED: ['已撤销', 'neutral'],
  SUBMITTED: ['待审核', 'info'],
};

export function knowledgeState(state: string): CrmEnumEntry {
  // Looks at own keys only, since a state such as "constructor" would otherwise find something
  // inherited.
  const known = Object.hasOwn(STATES, state) ? STATES[state] : undefined;
  const [label, semantic] = known ?? ['状态待核对', 'warning'];
  return { description: label, known: known !== undefined, label, semantic };
}

/**
 * Whatever is not METHOD reads as experience, unknown kinds included.
 */
export const knowledgeKindLabel = (kind: string): string =>
  kind === 'METHOD' ? '销售方法' : '实战经验';

export const knowledgeScopeLabel = (scope: string): string => (scope === 'TEAM' ? '企业' : '本人');

/** Its last day, and whether that has passed: the state does not tell. */
export const knowledgeTerm = ({ expiresAt }: SalesKnowledge, now = Date.now()): string =>
  `${formatShanghaiDate(expiresAt)}${Date.parse(expiresAt) <= now ? ' 已过期' : ''}`;

/** Whether analyses may cite it */
export const isInForce = ({ expiresAt, state }: SalesKnowledge, now = Date.now()): boolean =>
  state === 'PUBLISHED' && Date.parse(expiresAt) > now;
