/*
 * Builds the mobile list cards of campaigns and sign-ups from their records. Statuses and shared
 * texts come from the two sibling modules; the helpers at the end join the parts of a line and
 * look up labels. Blank names and codes are replaced or left out, so that a card still has a
 * title.
 */
import type { CampaignRecord, CampaignSubmissionRecord } from '@/api/sales/marketing';
import { CAMPAIGN_CHANNEL_LABELS, CAMPAIGN_TYPE_LABELS } from '@/api/sales/marketing-rules';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import type { OwnerName } from '@/records/sales';
import type { RecordCard } from '@/records/mobile/list/record-card';
import { textOrDash } from '@/shared/display-format';

import { campaignBudget, sourceMarks } from '../campaign-texts';
import { campaignStatusEntry, signUpStatusEntry } from '../campaign-statuses';

/**
 * The owner is shown through `name`, which the caller supplies, because the record holds only the
 * user id.
 */
export function campaignCard({ campaign }: CampaignRecord, name: OwnerName): RecordCard {
  const { channel, currency, endAt, ownerUserId, startAt, status, type } = campaign;
  const kind = [labelOf(CAMPAIGN_TYPE_LABELS, type), labelOf(CAMPAIGN_CHANNEL_LABELS, channel)];
  const times = [startAt, endAt].map(formatShanghaiDateTime);
  // With 'CNY' the label reads 预算（CNY）; a blank currency leaves the bare 预算, without empty
  // brackets.
  const unit = currency.trim();
  return {
    title: joined([campaign.code.trim(), campaign.name.trim()]) || '市场活动',
    status: campaignStatusEntry(status),
    tags: [],
    fields: [
      { label: '类型与渠道', value: textOrDash(joined(kind)) },
      { label: '负责人', value: name(ownerUserId) },
      { label: '活动时间', value: times.join(' 至 ') },
      { label: unit ? `预算（${unit}）` : '预算', value: campaignBudget(campaign), numeric: true },
    ],
  };
}

/**
 * The contact details are not put on the card; their field only points to the desktop.
 */
export function signUpCard({ submission }: CampaignSubmissionRecord): RecordCard {
  const { company, createdAt, fullName, status } = submission;
  return {
    title: fullName.trim() || '活动留资',
    status: signUpStatusEntry(status),
    tags: [],
    fields: [
      { label: '企业', value: textOrDash(company?.trim()) },
      { label: '联系方式', value: '在电脑上查看' },
      { label: '来源标记', value: sourceMarks(submission) },
      { label: '留资时间', value: formatShanghaiDateTime(createdAt), numeric: true },
    ],
  };
}

/**
 * Empty parts go before joining, so no separator is left dangling: 'HD-1' and '开放日' give 'HD-1 ·
 * 开放日', but '' and '开放日' give just '开放日'.
 */
const joined = (texts: string[]) => texts.filter(Boolean).join(' · ');

/** Nothing for a code that this client does not know yet. */
function labelOf(labels: Readonly<Record<string, string>>, code: string): string {
  // The own-property check keeps a code such as 'constructor' from finding something inherited
  // from the object prototype.
  return (Object.hasOwn(labels, code) && labels[code]) || '';
}
