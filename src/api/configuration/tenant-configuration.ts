import type {
  BusinessConfiguration,
  ConfiguredEntity,
  DictionaryOption,
} from '@/shared/business-configuration';

import { encodePathSegment } from '../path-segment';
import { CRM_CREATION_CONFIG, requestClient } from '../request';

/** The whole configuration of a tenant; reads, draft saves and publications all answer it. */
export interface TenantConfiguration {
  draft: BusinessConfiguration;
  /** The published state. */
  effective: BusinessConfiguration;
  history: ConfigurationHistoryEntry[];
  limits: { dictionaryLimit: number; fieldLimit: number };
  /** None before the first publication. */
  publishedVersion?: null | number;
  /** Of the draft; every write names the one it is based on. */
  revision: number;
  tenantId: string;
}

export interface ConfigurationHistoryEntry {
  /** Who published. */
  actor: string;
  publishedAt: string;
  reason: string;
  version: number;
}

export interface ConfigurationWrite {
  expectedRevision: number;
  reason: string;
  requestId: string;
  /** Of a publication: the old version to publish anew, or none for the draft. */
  restoreVersion: null | number;
  /** Of a draft save: the whole new draft. */
  spec: BusinessConfiguration | null;
}

export interface ConfigurationReceipt {
  found: boolean;
  revision: number;
}

export interface ConfigurationVersion {
  effective: BusinessConfiguration;
  publishedVersion: number;
  tenantId: string;
}

export interface EffectiveConfiguration {
  effective: Partial<BusinessConfiguration> & Pick<BusinessConfiguration, 'fields'>;
  tenantId: string;
  /** Keys of the department scopes that the reader belongs to. */
  viewerTeams: string[];
}

/** A dictionary of the user centre, of which a draft can take a copy. */
export interface SharedDictionary {
  label: string;
  source: string;
  type: string;
}

export interface ConfigurationDepartment {
  id: string;
  name: string;
}

const PATH = '/v1/tenant-configuration';

export const getTenantConfigurationApi = () => requestClient.get<TenantConfiguration>(PATH);

export const getConfigurationDepartmentsApi = () =>
  requestClient.get<ConfigurationDepartment[]>(`${PATH}/departments`);

export const saveConfigurationDraftApi = (write: ConfigurationWrite) =>
  requestClient.put<TenantConfiguration>(`${PATH}/draft`, write, CRM_CREATION_CONFIG);

export const publishConfigurationApi = (write: ConfigurationWrite) =>
  requestClient.post<TenantConfiguration>(`${PATH}/publish`, write, CRM_CREATION_CONFIG);

export const getConfigurationReceiptApi = (requestId: string) =>
  requestClient.get<ConfigurationReceipt>(`${PATH}/requests/${encodePathSegment(requestId)}`);

export const getEffectiveConfigurationApi = (entity: ConfiguredEntity, version?: number) =>
  requestClient.get<EffectiveConfiguration>(`${PATH}/effective/${encodePathSegment(entity)}`, {
    params: { version },
  });

export const listSharedDictionariesApi = (keyword = '') =>
  requestClient.get<SharedDictionary[]>(`${PATH}/shared-dictionaries`, { params: { keyword } });

export const getSharedDictionaryOptionsApi = (type: string) =>
  requestClient.get<DictionaryOption[]>(
    `${PATH}/shared-dictionaries/${encodePathSegment(type)}/options`,
  );

export const getConfigurationVersionApi = (version: number) =>
  requestClient.get<ConfigurationVersion>(`${PATH}/versions/${version}`);
