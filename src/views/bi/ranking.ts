/** What people are ranked by; only amounts have targets. */
export const RANKING_METRIC_LABELS: Readonly<Record<string, string>> = Object.freeze({
  CONTRACT_AMOUNT: '批准合同金额',
  PAYMENT_AMOUNT: '批准实收金额',
  CONTRACT_COUNT: '合同数',
  NEW_CUSTOMER_COUNT: '新增客户数',
  NEW_CONTACT_COUNT: '新增联系人',
  FOLLOWED_CUSTOMER_COUNT: '跟进客户数',
  FOLLOW_UP_COUNT: '跟进记录数',
});

export const completionText = (rate: null | number | undefined): string =>
  rate === null || rate === undefined ? '未设置目标' : `${rate}%`;
