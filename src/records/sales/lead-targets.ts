import { listLeadRecordsApi } from '@/api/sales/leads';

const MOST = 100;

interface LeadTargets {
  /** There are more than were looked at. */
  cut: boolean;
  targets: { label: string; value: string }[];
}

/** Leads that the user may change, to tie something to. Those of one name are told apart. */
export async function findLeadTargets(keyword: string): Promise<LeadTargets> {
  const query = { deleted: false, enabled: true, keyword, page: 1, size: MOST };
  const { items, total } = await listLeadRecordsApi(query);
  const found = items.filter(({ actions }) => actions.edit);
  const targets = found.map(({ control, lead: { id, name } }) => {
    const isAlone = found.every(({ lead }) => lead.id === id || lead.name !== name);
    const more = isAlone ? [] : [control.companyName, control.contactName];
    return { label: [name, ...more].filter(Boolean).join(' · '), value: id };
  });
  return { cut: total > items.length, targets };
}
