import type { Campaign } from '../../../src/api/sales/marketing';
import { maskValue } from '../../core/mask';
import { randomToken } from '../../core/random-token';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { leadBook } from '../leads/lead-book';
import { leadSources } from '../leads/lead-sources';
import type { StoredCampaign, StoredSignUp } from './campaign-book';

const day = 24 * 60 * 60 * 1000;

/** Those that leads came from, in the order in which the leads name them. */
const details: Pick<Campaign, 'address' | 'budget' | 'status' | 'summary' | 'type'>[] = [
  {
    address: '上海市浦东新区龙阳路2345号 W3 馆 A12',
    budget: 180_000,
    status: 'ACTIVE',
    summary: '现场演示在线检测工位与柔性装配线，预约可获一对一方案讲解。',
    type: 'OFFLINE_EVENT',
  },
  {
    address: '',
    budget: 12_000,
    status: 'ACTIVE',
    summary: '四讲线上公开课，讲解产线数据采集与节拍优化。',
    type: 'ONLINE_EVENT',
  },
  {
    address: '',
    budget: 56_800.5,
    status: 'PAUSED',
    summary: '面向汽车零部件企业的质检升级专题。',
    type: 'ADVERTISING',
  },
];
const waiting = [
  ['方启明', '昆山启明精密', '希望了解视觉检测的最低批量。'],
  ['孟晓晴', '宁波晴川电器', ''],
  ['高志远', '无锡远航传动', '三月到展位详谈，请提前联系。'],
] as const;

const surnames = [...'陈林黄郑徐孙朱胡郭何高罗梁宋'];
const givenNames = ['建平', '晓岚', '志强', '雅琴'];
const visitorsFrom = ['常熟东南机械', '太仓港精密部件', '江阴澄江轴承', '张家港保税区铸造', ''];

export function seedCampaigns(gateway: Gateway): StoredCampaign[] {
  const start = gateway.clock.now();
  const found = new Map(
    [...gateway.part(leadSources).marketing.values()]
      .flat()
      .map((source) => [source.campaignId, source] as const),
  );
  const tenantId = gateway.users[0]?.tenantId ?? '';
  const owners = gateway.users.filter((user) => user.tenantId === tenantId);
  return [...found.values()].map(({ campaignId, campaignName, channel }, index) => {
    const createdAt = new Date(start - (60 + index * 9) * day).toISOString();
    return {
      campaign: {
        address: '',
        budget: 0,
        status: 'ACTIVE',
        summary: '',
        type: 'OTHER',
        ...details[index % details.length],
        channel,
        code: `HD-2026-${String(index + 1).padStart(3, '0')}`,
        createdAt,
        currency: 'CNY',
        endAt: new Date(start + (30 + index * 10) * day).toISOString(),
        id: campaignId,
        name: campaignName,
        ownerUserId: owners[index % owners.length]?.id ?? '',
        singleSubmission: true,
        startAt: createdAt,
        tenantId,
        updatedAt: createdAt,
      },
      history: [
        {
          action: 'ACTIVATED',
          changedAt: createdAt,
          changedByUserId: 'SYSTEM',
          id: seedId('campaign-history', index),
          reason: '到达计划的开始时间',
        },
        {
          action: 'CREATED',
          changedAt: createdAt,
          changedByUserId: owners[index % owners.length]?.id ?? '',
          id: seedId('campaign-created', index),
        },
      ],
      publicToken: randomToken(),
      tenantId,
      views: 860 - index * 240,
    };
  });
}

/** The sign-ups behind leads, then some of the first campaign, the latest of which nobody has looked at. */
export function seedSignUps(gateway: Gateway): StoredSignUp[] {
  const { leads } = gateway.part(leadBook);
  const sources = [...gateway.part(leadSources).marketing.values()].flat();
  const became = sources.flatMap((source) => {
    const stored = leads.get(source.leadId);
    if (!stored) return [];
    const { contactValues, control, lead, tenantId } = stored;
    const { campaignId, leadId, submissionId: id, utmMedium, utmSource } = source;
    const signUp = signUpOf({
      campaignId,
      company: control.companyName,
      contact: { email: contactValues.email, mobile: contactValues.mobile },
      createdAt: lead.createdAt,
      fullName: control.contactName ?? '',
      id,
      leadId,
      remark: control.intention ?? '',
      status: 'CONVERTED',
      tenantId,
      utmMedium,
      utmSource,
    });
    const resolution = { action: 'CREATE', leadId, processedAt: lead.createdAt } as const;
    return { ...signUp, resolution };
  });
  const [first] = sources;
  const tenantId = leads.get(first?.leadId ?? '')?.tenantId ?? '';
  const open = waiting.map(([fullName, company, remark], index) =>
    signUpOf({
      campaignId: first?.campaignId ?? '',
      company,
      contact: { email: '', mobile: `1370000${4100 + index * 37}` },
      createdAt: new Date(gateway.clock.now() - (index + 1) * 0.3 * day).toISOString(),
      fullName,
      id: seedId('campaign-sign-up', index),
      remark,
      status: 'PENDING',
      tenantId,
    }),
  );
  const names = surnames.flatMap((surname) => givenNames.map((given) => surname + given));
  const rejected = names.map((fullName, index) => {
    const stored = signUpOf({
      campaignId: first?.campaignId ?? '',
      company: visitorsFrom[index % visitorsFrom.length] ?? '',
      contact: { email: '', mobile: `1380000${1200 + index * 53}` },
      createdAt: new Date(gateway.clock.now() - (8 + index * 0.7) * day).toISOString(),
      fullName,
      id: seedId('campaign-visitor', index),
      rejectReason: '仅领取资料，没有采购需求。',
      remark: '',
      status: 'REJECTED',
      tenantId,
    });
    const { updatedAt: processedAt } = stored.submission;
    return { ...stored, resolution: { action: 'REJECT', processedAt } as const };
  });
  return first ? [...became, ...open, ...rejected] : [];
}

type Seed = Pick<StoredSignUp, 'contact' | 'remark'> &
  Omit<StoredSignUp['submission'], 'consentAt' | 'email' | 'mobile' | 'updatedAt'>;

function signUpOf({ contact, remark, ...rest }: Seed): StoredSignUp {
  const { createdAt } = rest;
  return {
    contact,
    remark,
    submission: {
      ...rest,
      consentAt: createdAt,
      email: contact.email && maskValue(contact.email),
      mobile: contact.mobile && maskValue(contact.mobile),
      updatedAt: createdAt,
    },
    submissionKey: rest.id,
    tenantId: rest.tenantId,
  };
}
