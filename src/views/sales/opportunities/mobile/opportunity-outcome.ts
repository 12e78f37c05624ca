import { message } from '@/components/controls';

/** What a form for a new opportunity led to; `shown`: one that the follow-up belonged to before. */
export interface OpportunityOutcome {
  id: string;
  kind: 'created' | 'linked' | 'shown';
}

/** What the page says once the form has closed. */
export function announceOpportunity({ kind }: OpportunityOutcome): void {
  if (kind === 'created') void message.success('已新建商机');
  if (kind === 'linked') void message.success('已关联商机');
}
