import type {
  Consultation,
  ConsultationLeadState,
  ConsultationList,
  ConsultationStatus,
} from './channel-consultations';

/** Another need, the lead of the current one, its customer, its end. */
export type ConsultationAction = 'close' | 'customer' | 'lead' | 'new';

export interface ConsultationForm {
  customerId: string;
  /** Of the lead */
  name: string;
  reason: string;
  title: string;
}

export const CONSULTATION_STATUS_LABELS: Readonly<Record<ConsultationStatus, string>> = {
  CLOSED: '已关闭',
  OPEN: '进行中',
};

export const CONSULTATION_LEAD_STATE_LABELS: Readonly<Record<ConsultationLeadState, string>> = {
  CUSTOMER_LINKED: '已关联客户',
  LINKED: '已建立线索',
  NONE: '未建立线索',
  PENDING: '线索建立中',
};

export const CONSULTATION_ACTION_TITLES: Readonly<Record<ConsultationAction, string>> = {
  close: '关闭咨询',
  customer: '关联已有客户',
  lead: '建立线索',
  new: '开启独立需求',
};

export const NO_CONSULTATIONS: ConsultationList = { canManage: false, currentId: null, items: [] };

/** Under which the ids of lead requests are kept; none without a signed-in user. */
export const consultationKeyScope = (tenantId: string, userId: string): string =>
  tenantId && userId ? `corvane-crm.consultation:${tenantId}:${userId}` : '';

/** The answer is about this conversation of this tenant, and makes sense. */
export function isConsultationListInScope(
  { currentId, items }: ConsultationList,
  conversationId: string,
  tenantId: string,
): boolean {
  const ids = new Set(items.map(({ id }) => id));
  return (
    ids.size === items.length &&
    (currentId === null || ids.has(currentId)) &&
    items.every((item) => item.conversationId === conversationId && item.tenantId === tenantId)
  );
}

/** Commands are only for the current consultation; a new need waits for its end. */
export function canRunConsultationAction(
  { canManage, currentId }: ConsultationList,
  target: Consultation | undefined,
  action: ConsultationAction,
): boolean {
  if (!canManage) return false;
  if (!target) return action === 'new';
  const { leadRequestState, status } = target;
  if (target.id !== currentId || leadRequestState === 'PENDING') return false;
  if (action === 'new') return status === 'CLOSED';
  return status === 'OPEN' && (action === 'close' || leadRequestState === 'NONE');
}

export type ConsultationFaults = Partial<Record<keyof ConsultationForm, string>>;

/** What is missing in the form, by field */
export function checkConsultationForm(
  action: ConsultationAction,
  { customerId, name, reason, title }: ConsultationForm,
): ConsultationFaults {
  const fits = (text: string, most: number) => text.trim() !== '' && text.trim().length <= most;
  if (action === 'lead') return fits(name, 160) ? {} : { name: '请输入 1–160 字的线索名称。' };
  return {
    ...(action === 'new' && !fits(title, 160) && { title: '请输入 1–160 字的独立需求标题。' }),
    ...(!fits(reason, 500) && { reason: '请输入 1–500 字的处理原因。' }),
    ...(action === 'customer' && !customerId && { customerId: '请选择当前有权查看的客户。' }),
  };
}
