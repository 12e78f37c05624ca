import { listContentRecordsApi } from '@/api/office/office-content';
import type { ContentRecord, ContentRecordKind } from '@/api/office/office-content';
import { sameContent } from '@/shared/same-content';

import { formOf } from './content-form';
import type { ContentForm } from './content-form';

/**
 * Whether a new draft was stored although its answer is missing. It carries no request id: one of
 * the user's own that says the same, and was not there when its form opened, is the one.
 */
export function sentDraft(kind: ContentRecordKind) {
  let before: Promise<readonly string[]> = Promise.resolve([]);

  return { arrived, begin, ready: () => before };

  function begin(): void {
    before = ownDrafts('')
      .then((drafts) => drafts.map(({ id }) => id))
      .catch(() => []);
  }

  async function arrived(typed: ContentForm): Promise<boolean> {
    const [known, drafts] = await Promise.all([before, ownDrafts(typed.title)]);
    return drafts.some((draft) => !known.includes(draft.id) && saysTheSame(draft, typed));
  }

  async function ownDrafts(title: string): Promise<readonly ContentRecord[]> {
    const mine = { keyword: title.trim(), kind, scope: 'MINE', status: 'DRAFT' } as const;
    return (await listContentRecordsApi({ ...mine, page: 1, size: 20 })).items;
  }
}

/** The service may put the first day of a report's period in place of the day that was sent. */
function saysTheSame(stored: ContentRecord, typed: ContentForm): boolean {
  const first = stored.businessDate;
  const { businessDate: day, title } = typed;
  const expected = { ...typed, businessDate: first, title: title.trim() };
  return (
    first <= day && day <= (stored.periodEnd || first) && sameContent(formOf(stored), expected)
  );
}
