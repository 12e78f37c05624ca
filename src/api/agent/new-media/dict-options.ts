import { encodePathSegment } from '../../path-segment';
import { postForAnswer, postToMedia } from './media-request';

export type DictCategory =
  'CONTENT_ENGINE_TYPE' | 'MATERIAL_USAGE_ROLE' | 'PRIMARY_ACTION' | 'PROBLEM_SOURCE';

export type DictOptionStatus = 'ACTIVE' | 'ARCHIVED';

export interface DictOption {
  /** The built-in behaviour that an engine type or a material's role stands for */
  baseBehavior?: null | string;
  /** What visitors quote when they get in touch */
  defaultCtaKeyword?: null | string;
  description?: null | string;
  dictCategory: DictCategory;
  id: string;
  /** Where a conversion action leads */
  landingPagePath?: null | string;
  optionCode: string;
  optionLabel: string;
  sortOrder: number;
  status: DictOptionStatus;
  systemPreset: boolean;
  updatedAt: string;
}

export interface DictOptionWrite {
  baseBehavior?: string;
  defaultCtaKeyword?: string;
  description?: string;
  dictCategory: DictCategory;
  /** None for a new one */
  id?: string;
  landingPagePath?: string;
  optionCode?: string;
  optionLabel: string;
  requestId: string;
  sortOrder: number;
  status: DictOptionStatus;
}

export function saveDictOptionApi(option: DictOptionWrite): Promise<DictOption> {
  return postForAnswer('dict-options', option);
}

export function setDictOptionStatusApi(
  optionId: string,
  change: { requestId: string; status: DictOptionStatus },
): Promise<unknown> {
  return postToMedia(`dict-options/${encodePathSegment(optionId)}/status`, change);
}
