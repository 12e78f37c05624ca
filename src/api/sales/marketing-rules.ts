import { fieldsOf } from '@/shared/fields-of';

import { composeFailureText, salesFailureReason, withDiagnosticId } from '../failures/failure-text';
import type {
  Campaign,
  CampaignAction,
  CampaignActionFlag,
  CampaignPayload,
  CampaignRecord,
} from './marketing';

export { labelOptions } from '@/shared/label-options';

type Labels<Code extends string = string> = Readonly<Record<Code, string>>;

export const CAMPAIGN_STATUS_LABELS: Labels = Object.freeze({
  DRAFT: '草稿',
  ACTIVE: '进行中',
  PAUSED: '已暂停',
  ENDED: '已结束',
});

export const CAMPAIGN_TYPE_LABELS: Labels = Object.freeze({
  ONLINE_EVENT: '线上活动',
  OFFLINE_EVENT: '线下活动',
  ADVERTISING: '广告推广',
  CONTENT: '内容推广',
  OTHER: '其他',
});

export const CAMPAIGN_CHANNEL_LABELS: Labels = Object.freeze({
  WEB: '网站',
  WECHAT: '微信公众号',
  WECOM: '企业微信',
  DOUYIN: '抖音',
  OFFLINE: '线下',
  OTHER: '其他',
});

export const SUBMISSION_STATUS_LABELS: Labels = Object.freeze({
  PENDING: '待处理',
  CONVERTED: '已转线索',
  LINKED: '已关联',
  REJECTED: '已拒绝',
});

export const SUBMISSION_RESOLUTION_LABELS: Labels = Object.freeze({
  CREATE: '创建线索',
  LINK_LEAD: '关联已有线索',
  LINK_CUSTOMER: '关联已有客户',
  REJECT: '拒绝留资',
});

export const CAMPAIGN_HISTORY_LABELS: Labels = Object.freeze({
  CREATED: '创建',
  UPDATED: '修改',
  ACTIVATED: '启用',
  PAUSED: '暂停',
  RESUMED: '恢复',
  ENDED: '结束',
  TOKEN_ROTATED: '采集链接已轮换',
});

/** The steps of a campaign, in the order of its menu, each with the flag that allows it. */
export const CAMPAIGN_ACTIONS: readonly {
  flag: CampaignActionFlag;
  key: CampaignAction;
  label: string;
}[] = Object.freeze([
  { flag: 'activate', key: 'ACTIVATE', label: '启用' },
  { flag: 'pause', key: 'PAUSE', label: '暂停' },
  { flag: 'resume', key: 'RESUME', label: '恢复' },
  { flag: 'end', key: 'END', label: '结束' },
  { flag: 'rotateToken', key: 'ROTATE_TOKEN', label: '轮换采集链接' },
]);

/** Nobody can sign up for it any more, whatever its status. */
export const isCampaignOver = ({ endAt }: Pick<Campaign, 'endAt'>, now = Date.now()): boolean =>
  Date.parse(endAt) <= now;

/** Why such a draft is not opened */
export const CAMPAIGN_OVER_TEXT = '活动的结束时间已过，请先编辑结束时间。';

/** Cannot be taken back: the campaign, or the link that people hold, ends with it. */
export const isFinalStep = (action: unknown): boolean =>
  action === 'END' || action === 'ROTATE_TOKEN';

/** A campaign as it is typed; times as `YYYY-MM-DDTHH:mm` on the clock of the device. */
export interface CampaignForm extends Record<
  Exclude<keyof CampaignPayload, 'singleSubmission'>,
  string
> {
  channel: CampaignPayload['channel'];
  type: CampaignPayload['type'];
}

/** A text that names the service's own code is none for users. */
const OF_THE_SERVICE = /exception|org\.springframework|com\.corvane/i;

/** Whether a write may have taken effect although it failed: the page blocks further ones until it knows. */
export function isUnconfirmedWriteFailure(failure: unknown): boolean {
  const { status = 0 } = salesFailureReason(failure);
  return status < 400 || status >= 500 || [408, 409, 429].includes(status);
}

/** The one text that a screen shows for a failed call on campaigns, intake and the values of leads. */
export function describeMarketingFailure(failure: unknown): string {
  const reason = salesFailureReason(failure);
  const { status, traceId } = reason;
  if ((status === 400 || status === 422) && !reason.reason) {
    const sent = sentText(failure);
    if (/[\u4e00-\u9fff]/.test(sent) && !OF_THE_SERVICE.test(sent)) {
      return withDiagnosticId(sent, traceId);
    }
  }
  return composeFailureText(
    refusalText(reason),
    reason,
    '操作未完成，请核对网络、权限和最新状态。',
  );
}

function refusalText({ reason, status }: { reason: string; status?: number }): string {
  if (status === 409) return '记录已变化，请刷新并重新确认。';
  if (status === 403 || status === 404) return '当前资料不可访问或权限已变化，请刷新范围。';
  const refusedInput = (status === 400 || status === 422) && !reason;
  return refusedInput ? '填写资料未通过校验，请核对各项内容后重新保存。' : '';
}

/** A field code in a sentence for users makes it no worse, so this looks at what the server wrote. */
function sentText(failure: unknown): string {
  const { data, response } = fieldsOf(failure);
  const text = [fieldsOf(response).data, data, failure]
    .map(fieldsOf)
    .flatMap(({ detail, message, msg }) => [message, msg, detail])
    .find(Boolean);
  return typeof text === 'string' ? text.trim() : '';
}

export function campaignRowMenu(record: CampaignRecord): { key: string; label: string }[] {
  return [
    { key: 'submissions', label: '查看留资' },
    { key: 'metrics', label: '查看指标' },
    ...CAMPAIGN_ACTIONS.filter(({ flag }) => record[flag]).map(({ key, label }) => ({
      key,
      label,
    })),
  ];
}

export const emptyCampaignForm = (): CampaignForm => ({
  address: '',
  budget: '0',
  channel: 'WEB',
  code: '',
  currency: 'CNY',
  endAt: '',
  name: '',
  ownerUserId: '',
  startAt: '',
  summary: '',
  type: 'ONLINE_EVENT',
});

/** What is wrong with the form, or the empty text. */
export function validateCampaignForm(form: CampaignForm, creating: boolean): string {
  const isText = (text: string, longest: number) =>
    text.trim() !== '' && text.trim().length <= longest;
  if (creating && !isText(form.code, 80)) return '活动编号需填写1至80个字符。';
  if (!isText(form.name, 160)) return '活动名称需填写1至160个字符。';
  if (
    !form.ownerUserId ||
    !Object.hasOwn(CAMPAIGN_TYPE_LABELS, form.type) ||
    !Object.hasOwn(CAMPAIGN_CHANNEL_LABELS, form.channel)
  ) {
    return '请选择有效的活动类型、渠道和负责人。';
  }
  if (!(Date.parse(form.startAt) < Date.parse(form.endAt))) return '结束时间必须晚于开始时间。';
  if (!/^\d{1,17}(?:\.\d{1,2})?$/.test(form.budget)) {
    return '预算需为非负金额，最多两位小数。';
  }
  if (!/^[a-z]{3}$/i.test(form.currency.trim())) return '币种需填写三位字母。';
  return form.address.length > 500 || form.summary.length > 2000
    ? '地址最多500字，简介最多2000字。'
    : '';
}

export function toCampaignPayload(form: CampaignForm): CampaignPayload {
  const instant = (time: string) => new Date(time).toISOString();
  return {
    ...form,
    budget: Number(form.budget),
    code: form.code.trim(),
    currency: form.currency.trim().toUpperCase(),
    endAt: instant(form.endAt),
    name: form.name.trim(),
    singleSubmission: true,
    startAt: instant(form.startAt),
  };
}

/** Of a step on a campaign or sign-up, or of a look at plain values. */
export function validateMarketingReason(text: string): string {
  const { length } = text.trim();
  const controls = [...text].some((character) => character < ' ' || character === '\u007F');
  return length > 0 && length <= 500 && !controls ? '' : '请填写1至500字的有效原因。';
}
