/** `body`: the answer as it came; `data`: what the platform's envelope holds; `raw`: with status and headers. */
export type ResponseReturn = 'body' | 'data' | 'raw';

/** Options of one call. */
export interface CrmRequestConfig {
  /** Prefix of another service, `/crm-office` for one. */
  baseURL?: string;
  /** Whether `{}` is an answer; unless given, it is one for commands, which nobody reads. */
  crmMayBeEmpty?: boolean;
  /** Runs just before a GET answered 503 is sent once more. */
  crmOnRetry?: () => void;
  /** `false`: a GET answered 503 is not sent again. */
  crmRetry?: boolean;
  /** The failure only reaches the caller: no new sign-in, no notice. */
  crmSilent?: boolean;
  /** The caller shows every failure itself, save a lost sign-in. */
  crmTakeover?: boolean;
  /** Body of a DELETE. */
  data?: unknown;
  headers?: Record<string, string>;
  onUploadProgress?: (progress: ProgressEvent) => void;
  params?: object;
  responseReturn?: ResponseReturn;
  /** Of an answer that is no JSON. */
  responseType?: 'arraybuffer' | 'blob' | 'text';
  signal?: AbortSignal;
  timeout?: number;
}

export interface CrmClientConfig {
  responseReturn: 'body' | 'data';
  timeout?: number;
}

/** For a write whose answer is needed, such as the new record. */
export const CRM_CREATION_CONFIG: Readonly<CrmRequestConfig> = Object.freeze({
  crmMayBeEmpty: false,
});
export const CRM_SILENT_CONFIG: Readonly<CrmRequestConfig> = Object.freeze({ crmSilent: true });
export const CRM_TAKEOVER_CONFIG: Readonly<CrmRequestConfig> = Object.freeze({ crmTakeover: true });

/** The options of one call laid over those that its endpoint always has. */
export function mergeRequestConfig(
  base: CrmRequestConfig,
  config?: CrmRequestConfig,
): CrmRequestConfig {
  return config ? { ...base, ...config } : base;
}
