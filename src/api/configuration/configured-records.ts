import type {
  ConfigFieldType,
  ConfiguredEntity,
  FieldReadMode,
} from '@/shared/business-configuration';

import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { requestClient } from '../request';

/** The custom data of one record, with a revision of its own beside the standard data. */
export interface ConfiguredRecord {
  /** Sent back unchanged. */
  baseVersion: number | string;
  /** Empty until the first save issues it. */
  businessNumber?: null | string;
  configurationVersion: number;
  entity: ConfiguredEntity;
  fields: ConfiguredField[];
  /** Whether records of this kind are numbered. */
  numberEnabled: boolean;
  recordId: string;
  revision: number;
  writable: boolean;
}

export interface ConfiguredField {
  active: boolean;
  defaultValue?: null | string;
  key: string;
  label: string;
  options?: { label: string; value: string }[] | null;
  readMode: FieldReadMode;
  required: boolean;
  type: ConfigFieldType;
  /** As stored; masked when it may not be read in full. */
  value?: null | string;
  writable: boolean;
}

export interface ConfiguredRecordWrite {
  baseVersion: number | string;
  configurationVersion: number;
  expectedRevision: number;
  reason: string;
  requestId: string;
  /** Only the fields to change. */
  values: Record<string, string>;
}

export interface ConfiguredRecordReceipt {
  found: boolean;
  requestId: string;
  revision: number;
}

const recordPath = (entity: ConfiguredEntity, recordId: string) =>
  `/v1/configured-records/${encodePathSegment(entity)}/${encodePathSegment(recordId)}`;

export const getConfiguredRecordApi = (
  entity: ConfiguredEntity,
  recordId: string,
  config?: CrmRequestConfig,
) => requestClient.get<ConfiguredRecord>(recordPath(entity, recordId), config);

export const saveConfiguredRecordApi = (
  entity: ConfiguredEntity,
  recordId: string,
  write: ConfiguredRecordWrite,
) => requestClient.put<ConfiguredRecord>(recordPath(entity, recordId), write);

export const getConfiguredRecordReceiptApi = (
  entity: ConfiguredEntity,
  recordId: string,
  requestId: string,
) =>
  requestClient.get<ConfiguredRecordReceipt>(
    `${recordPath(entity, recordId)}/requests/${encodePathSegment(requestId)}`,
  );
