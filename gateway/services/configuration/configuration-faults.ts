/*
 * Decides whether a draft may be stored, and answers with the first fault as a message for the
 * user. The size limits come first, then the general rules, then the comparison with published
 * versions, and last each single entry; an empty text means that all of them passed.
 */
import type {
  BusinessConfiguration,
  ConfigFieldSpec,
} from '../../../src/shared/business-configuration';
import { entryFaults } from '../../../src/shared/configuration-faults';
import {
  CONFIG_ENTITY_LABELS,
  validateConfiguration,
} from '../../../src/shared/configuration-rules';
import type { PublishedVersion } from './configuration-book';

export const configurationLimits = { dictionaryLimit: 100, fieldLimit: 200 };

/** Why a draft cannot be stored, or an empty text. */
export function faultOfDraft(
  draft: BusinessConfiguration,
  versions: readonly PublishedVersion[],
): string {
  const { dictionaryLimit, fieldLimit } = configurationLimits;
  if (draft.fields.length > fieldLimit) return `自定义字段不能超过 ${fieldLimit} 个。`;
  if (draft.dictionaries.length > dictionaryLimit) return `字典不能超过 ${dictionaryLimit} 个。`;
  return validateConfiguration(draft) || faultOfChange(draft, versions) || faultOfEntries(draft);
}

/** Records hold values of whatever was published once. */
function faultOfChange(draft: BusinessConfiguration, versions: readonly PublishedVersion[]) {
  const inDraft = (wanted: ConfigFieldSpec) =>
    draft.fields.find(({ entity, key }) => entity === wanted.entity && key === wanted.key);
  // Only the newest version is searched for missing fields, whereas the type check below goes
  // through all versions.
  const lost = versions[0]?.spec.fields.find((field) => !inDraft(field));
  if (lost) return `已发布字段“${lost.label}”的业务域和键不能修改，可停用该字段。`;
  // A field that the draft lacks is compared with its own type and so counts as unchanged.
  const changed = versions
    .flatMap(({ spec }) => spec.fields)
    .find((field) => (inDraft(field)?.type ?? field.type) !== field.type);
  return changed ? `已发布字段“${changed.label}”的类型不能修改。` : '';
}

/** The entry is named: it need not be the one that was changed. */
function faultOfEntries(draft: BusinessConfiguration): string {
  for (const kind of ['fields', 'numbering', 'teams', 'dictionaries'] as const) {
    for (const [index, entry] of draft[kind].entries()) {
      const fault = Object.values(entryFaults(draft, kind, index)).find(Boolean);
      // Numbering rules have no label, so they are named after their entity; other entries fall
      // back to their key when the label is empty.
      const name = 'label' in entry ? entry.label || entry.key : CONFIG_ENTITY_LABELS[entry.entity];
      if (fault) return `“${name}”：${fault}`;
    }
  }
  return '';
}
