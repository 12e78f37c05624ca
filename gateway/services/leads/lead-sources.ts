/*
 * Derives where each lead came from, and serves it by lead id. leadSources walks the book once and
 * fills two maps according to sourceType: intake for inbound forms and imports, marketing for
 * campaigns. The two GET routes read those maps, and a lead without an entry, such as a manual
 * one, gets an empty list.
 */
import type { LeadIntakeSourceEntry } from '../../../src/api/sales/lead-files';
import type { LeadMarketingSourceRecord } from '../../../src/api/sales/marketing';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { leadBook } from './lead-book';

/**
 * At least one element is guaranteed by the type, which is what lets all[0] serve as a fallback
 * below.
 */
type Several<T> = readonly [T, ...T[]];
type Intake = Pick<LeadIntakeSourceEntry, 'formCode' | 'sourceName'>;
type Campaign = Omit<LeadMarketingSourceRecord, 'campaignId' | 'leadId' | 'submissionId'>;

const inboundForms: Several<Intake> = [
  { formCode: 'contact-us', sourceName: '官网联系我们' },
  { formCode: 'quotation', sourceName: '官网在线询价' },
];
const importBatches: Several<Intake> = [
  { formCode: 'lead-import', sourceName: '2026年行业展会名录' },
  { formCode: 'lead-import', sourceName: '合作伙伴推荐名单' },
];
const campaigns: Several<Campaign> = [
  { campaignName: '工业自动化展 · 上海站', channel: 'OFFLINE', utmMedium: '', utmSource: '' },
  { campaignName: '智能产线公开课', channel: 'WECHAT', utmMedium: 'article', utmSource: 'wechat' },
  { campaignName: '质检升级专题推广', channel: 'WEB', utmMedium: 'cpc', utmSource: 'baidu' },
];

/** Import rows, inbound submissions and campaign sign-ups behind the leads, by lead. */
export function leadSources(gateway: Gateway) {
  const intake = new Map<string, LeadIntakeSourceEntry[]>();
  const marketing = new Map<string, LeadMarketingSourceRecord[]>();

  [...gateway.part(leadBook).leads.values()].forEach(({ lead }, index) => {
    const oneOf = <T>(kind: string, all: Several<T>) => {
      // Dividing by 4 first matters because the seeded open leads repeat their source type every
      // four places. Inbound leads sit at 1, 5, 9: a plain index % 2 would give 1 each time, while
      // this gives 0, 1, 0 and uses both forms.
      const nth = Math.floor(index / 4) % all.length;
      return { ...(all[nth] ?? all[0]), id: seedId(kind, nth) };
    };
    const submissionId = seedId('lead-submission', index);
    const received = { receivedAt: lead.createdAt, submissionId };
    if (lead.sourceType === 'INBOUND_SUBMISSION') {
      // oneOf names its id neutrally; it is taken out and put back under the name this kind of
      // record uses, so no bare id remains in the entry.
      const { id: sourceId, ...form } = oneOf('inbound-source', inboundForms);
      intake.set(lead.id, [{ ...form, ...received, sourceId }]);
    } else if (lead.sourceType === 'IMPORT') {
      const { id: batchId, ...batch } = oneOf('lead-import', importBatches);
      intake.set(lead.id, [{ ...batch, ...received, batchId }]);
    } else if (lead.sourceType === 'MARKETING_CAMPAIGN') {
      const { id: campaignId, ...campaign } = oneOf('campaign', campaigns);
      marketing.set(lead.id, [{ ...campaign, campaignId, leadId: lead.id, submissionId }]);
    }
  });

  return { intake, marketing };
}

/** A source record has rights of its own: a share of the lead does not open it. */
export function registerLeadSources(gateway: Gateway): void {
  const book = gateway.part(leadBook);
  const { intake, marketing } = gateway.part(leadSources);

  const serve = <T>(path: string, sources: ReadonlyMap<string, T[]>) => {
    gateway.get<never, T[]>(`/crm-api/v1/leads/:id/${path}`, ({ params, user }) => {
      const stored = book.readable(params.id, user);
      // Someone who can read the lead only through a share gets an empty list rather than an
      // error.
      return book.accessOf(stored, user).inRange ? (sources.get(stored.lead.id) ?? []) : [];
    });
  };
  serve('intake-sources', intake);
  serve('marketing-source-records', marketing);
}
