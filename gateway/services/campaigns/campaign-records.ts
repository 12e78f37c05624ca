import type { NumberReservation } from '../../../src/api/sales/customer-records';
import type {
  CampaignAction,
  CampaignChange,
  CampaignHistoryAction,
  CampaignHistoryEntry,
  CampaignMetrics,
  CampaignPayload,
  CampaignRecord,
  CampaignRecordPage,
  CampaignStatus,
  CampaignWriteReceipt,
} from '../../../src/api/sales/marketing';
import {
  CAMPAIGN_ACTIONS,
  CAMPAIGN_OVER_TEXT,
  isCampaignOver,
} from '../../../src/api/sales/marketing-rules';
import { asked } from '../../core/asked';
import { checkedReason } from '../../core/checked-reason';
import { invalid } from '../../core/error';
import { keeperOn } from '../../core/page-rights';
import { pageOf } from '../../core/paging';
import { holdsButton } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { configurationBook } from '../configuration/configuration-book';
import { campaignBook } from './campaign-book';

const records = '/crm-api/v1/marketing-records';
const campaigns = '/crm-api/v1/marketing-campaigns';
const readers = { pages: ['/sales/marketing'] };
const managers = { ...readers, buttons: ['CRM_MARKETING_MANAGE'] };
/** Who signs up is left to the owner. */
const campaignKeeper = keeperOn(readers.pages, '市场活动');

const steps: Readonly<
  Record<CampaignAction, { noted: CampaignHistoryAction; status?: CampaignStatus }>
> = {
  ACTIVATE: { noted: 'ACTIVATED', status: 'ACTIVE' },
  END: { noted: 'ENDED', status: 'ENDED' },
  PAUSE: { noted: 'PAUSED', status: 'PAUSED' },
  RESUME: { noted: 'RESUMED', status: 'ACTIVE' },
  ROTATE_TOKEN: { noted: 'TOKEN_ROTATED' },
};

export function registerCampaignRecords(gateway: Gateway): void {
  const book = gateway.part(campaignBook);
  const reservations = new Map<string, string>();

  function checked(body: CampaignPayload, user: GatewayUser) {
    const { address, budget, channel, currency, endAt, name, ownerUserId, startAt } = body;
    campaignKeeper(gateway, user, ownerUserId);
    if (!name.trim()) throw invalid({ name: '活动名称需填写1至160个字符。' });
    if (!(Date.parse(startAt) < Date.parse(endAt))) {
      throw invalid({ endAt: '结束时间必须晚于开始时间。' });
    }
    if (!(budget >= 0)) throw invalid({ budget: '预算需为非负金额，最多两位小数。' });
    const { singleSubmission, summary, type } = body;
    return {
      ...{ address, budget, channel, currency, endAt, name, ownerUserId },
      ...{ singleSubmission, startAt, summary, type },
    };
  }

  gateway.get<never, CampaignRecordPage>(
    records,
    ({ query, tenantId, user }) => {
      const { is, names } = asked(query);
      const found = book
        .ofTenant(tenantId)
        .filter(
          ({ campaign }) =>
            is('status', campaign.status) &&
            is('type', campaign.type) &&
            is('channel', campaign.channel) &&
            is('ownerUserId', campaign.ownerUserId) &&
            names(campaign.code, campaign.name),
        )
        .sort((a, b) => b.campaign.createdAt.localeCompare(a.campaign.createdAt));
      const page = pageOf(found, query);
      return {
        ...page,
        canCreate: holdsButton(user, 'CRM_MARKETING_MANAGE'),
        items: page.items.map((stored) => book.recordOf(stored, user)),
      };
    },
    readers,
  );

  gateway.post<never, NumberReservation>(
    `${records}/number-reservations`,
    ({ tenantId }) => {
      const number = gateway.part(configurationBook).issueNumber(tenantId ?? '', 'CAMPAIGN');
      if (!number) return { enabled: false };
      const reservationId = crypto.randomUUID();
      reservations.set(reservationId, tenantId ?? '');
      return { enabled: true, number, reservationId };
    },
    managers,
  );

  gateway.post<CampaignPayload & { numberReservationId?: string }, CampaignWriteReceipt>(
    records,
    ({ body, tenantId, user }) => {
      const code = body.code.trim();
      const reserved = reservations.get(body.numberReservationId ?? '');
      if (body.numberReservationId && reserved !== tenantId) {
        throw invalid({ code: '活动编号预留已失效，请重新打开。' });
      }
      if (!code) throw invalid({ code: '活动编号需填写1至80个字符。' });
      if (book.ofTenant(tenantId).some(({ campaign }) => campaign.code === code)) {
        throw invalid({ code: '活动编号已使用，请更换后重新保存。' });
      }
      const { campaign, publicToken } = book.create(user, { ...checked(body, user), code });
      return { campaign, publicToken };
    },
    managers,
  );

  gateway.get<never, CampaignRecord>(
    `${records}/:id`,
    ({ params, user }) => book.recordOf(book.readable(params.id, user), user),
    readers,
  );

  gateway.put<CampaignChange, CampaignRecord>(
    `${records}/:id`,
    ({ body, params, user }) => {
      const stored = book.unchanged(params.id, user, 'edit', body.expectedUpdatedAt);
      const { coverStorageKey } = body;
      Object.assign(stored.campaign, checked(body, user), { coverStorageKey });
      book.note(stored, user, 'UPDATED');
      return book.recordOf(stored, user);
    },
    managers,
  );

  gateway.post<
    { action: CampaignAction; expectedUpdatedAt: string; reason: string },
    CampaignWriteReceipt | undefined
  >(
    `${records}/:id/actions`,
    ({ body, params, user }) => {
      const { action, expectedUpdatedAt } = body;
      const flag = CAMPAIGN_ACTIONS.find(({ key }) => key === action)?.flag;
      if (!flag) throw invalid({ action: '请选择活动操作。' });
      const stored = book.unchanged(params.id, user, flag, expectedUpdatedAt);
      const reason = checkedReason(body.reason);
      const { noted, status } = steps[action];
      if (action === 'ACTIVATE' && isCampaignOver(stored.campaign, gateway.clock.now())) {
        throw invalid({}, CAMPAIGN_OVER_TEXT);
      }
      if (status) stored.campaign.status = status;
      book.note(stored, user, noted, reason);
      return action === 'ROTATE_TOKEN'
        ? { campaign: stored.campaign, publicToken: book.rotateToken(stored) }
        : undefined;
    },
    managers,
  );

  gateway.get<never, CampaignHistoryEntry[]>(
    `${campaigns}/:id/history`,
    ({ params, user }) => book.readable(params.id, user).history,
    readers,
  );

  gateway.get<never, CampaignMetrics>(
    `${campaigns}/:id/metrics`,
    ({ params, user }) => {
      const { campaign, views } = book.readable(params.id, user);
      const signUps = book.ofCampaign(campaign.id);
      const count = (status: string) =>
        signUps.filter(({ submission }) => submission.status === status).length;
      const convertedLeads = count('CONVERTED');
      const { budget, currency } = campaign;
      return {
        budget,
        conversionRate: signUps.length > 0 ? convertedLeads / signUps.length : 0,
        convertedLeads,
        // In cents: 2.01 for two leads is 1.01 each.
        costPerLead:
          convertedLeads > 0 ? Math.round(Math.round(budget * 100) / convertedLeads) / 100 : null,
        currency,
        linkedSubmissions: count('LINKED'),
        pendingSubmissions: count('PENDING'),
        rejectedSubmissions: count('REJECTED'),
        shares: 0,
        submissions: signUps.length,
        views,
      };
    },
    readers,
  );
}
