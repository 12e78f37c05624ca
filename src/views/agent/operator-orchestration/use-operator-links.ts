import { usePageTools } from '@/records/use-page-tools';

import type { OperatorLink } from './operator-texts';

/** Leads to other pages, or to a part of this one; only where there is something. */
export function useOperatorLinks() {
  const { granted, open } = usePageTools('/agent/operator-orchestration');

  return {
    follow,
    open: (links: readonly OperatorLink[] = []) =>
      links.filter(({ target }) => (target.startsWith('#') ? partOf(target) : granted(target))),
  };

  async function follow({ query, target }: OperatorLink): Promise<void> {
    if (target.startsWith('#')) partOf(target)?.scrollIntoView({ behavior: 'smooth' });
    else await open({ path: target, query });
  }
}

/** A single order may stand among all of them. */
function partOf(target: string): HTMLElement | null {
  return (
    document.getElementById(target.slice(1)) ??
    document.getElementById('operator-corporate-orders-section')
  );
}
