import { encodePathSegment } from '../path-segment';
import { requestClient, type CrmRequestConfig } from '../request';

/** Customers who write to the service, or staff and notices of the application itself. */
export type WecomCallbackPurpose = 'SELF_APP' | 'WECHAT_KF';

/** What a binding needs to hear from WeCom; one for each purpose. */
export interface WecomCallbackConfiguration {
  /** To be entered on the platform's console. */
  callbackUrl?: null | string;
  configured: boolean;
  /** `RECEPTION_ENABLED`, `STALE_AUTHORIZATION`, or neither. */
  receivingState: string;
  /** Whether reception can be switched on at all. */
  receptionReady: boolean;
  revision: number;
  /** When the platform checked the address. */
  verifiedAt?: null | string;
}

interface ReceptionWrite {
  expectedBindingRevision: number;
  /** Of the configuration. */
  expectedRevision: number;
  reason: string;
  requestId: string;
}

export interface WecomCallbackMaterial extends ReceptionWrite {
  encodingAesKey: string;
  token: string;
}

export interface WecomReceptionChange extends ReceptionWrite {
  enabled: boolean;
}

export type DouyinWebhookWrite = ReceptionWrite;

/** Something that came from WeCom, or was fetched there. */
export interface WecomInboxRecord {
  eventType: string;
  id: string;
  /** A code. */
  lastFailure?: null | string;
  processingState: string;
  receivedAt: string;
}

/** What happened to a conversation on the platform itself. */
export interface WecomControlEvent {
  changeType?: null | number | string;
  eventId: string;
  eventType: string;
  occurredAt: string;
}

export interface DouyinWebhookConfiguration {
  callbackUrl?: null | string;
  revision: number;
  /** `STALE_AUTHORIZATION`, or anything else. */
  state: string;
  verifiedAt?: null | string;
}

const service: CrmRequestConfig = { baseURL: '/crm-channel' };

const bindingPath = (bindingId: string, part: string) =>
  `/v1/channel-security/bindings/${encodePathSegment(bindingId)}/${part}`;

export const wecomCallbackApi = (bindingId: string, purpose: WecomCallbackPurpose) =>
  requestClient.get<WecomCallbackConfiguration>(
    bindingPath(bindingId, `wecom-callbacks/${purpose}`),
    service,
  );

export const saveWecomCallbackApi = (
  bindingId: string,
  purpose: WecomCallbackPurpose,
  material: WecomCallbackMaterial,
) =>
  requestClient.post<WecomCallbackConfiguration>(
    bindingPath(bindingId, `wecom-callbacks/${purpose}`),
    material,
    service,
  );

export const setWecomReceptionApi = (bindingId: string, change: WecomReceptionChange) =>
  requestClient.post<unknown>(
    bindingPath(bindingId, 'wecom-callbacks/WECHAT_KF/reception'),
    change,
    service,
  );

export const officialInboxApi = (bindingId: string) =>
  requestClient.get<WecomInboxRecord[]>(bindingPath(bindingId, 'official-inbox'), service);

export const wecomControlsApi = (bindingId: string) =>
  requestClient.get<WecomControlEvent[]>(bindingPath(bindingId, 'wecom-controls'), service);

export const douyinWebhookApi = (bindingId: string) =>
  requestClient.get<DouyinWebhookConfiguration>(bindingPath(bindingId, 'douyin-webhook'), service);

export const saveDouyinWebhookApi = (bindingId: string, write: DouyinWebhookWrite) =>
  requestClient.post<DouyinWebhookConfiguration>(
    bindingPath(bindingId, 'douyin-webhook'),
    write,
    service,
  );
