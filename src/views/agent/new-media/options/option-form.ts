/*
 * Fills the form of an option, blank for a category or from an existing option, so that no field
 * is ever null or undefined.
 */
import type { DictCategory, DictOption } from '@/api/agent/new-media/dict-options';
import { isPreset } from '@/api/agent/new-media/dict-presets';

export interface OptionForm {
  baseBehavior: string;
  defaultCtaKeyword: string;
  description: string;
  editing: boolean;
  /** None for a new one, and for a built-in one that the tenant makes its own */
  id: string;
  landingPagePath: string;
  optionCode: string;
  optionLabel: string;
  sortOrder: number;
}

/**
 * Categories that are not listed here have no behaviour, and their forms hold an empty text
 * instead.
 */
const FIRST_BEHAVIOR: Readonly<Partial<Record<DictCategory, string>>> = {
  CONTENT_ENGINE_TYPE: 'ORGANIC_KNOWLEDGE',
  MATERIAL_USAGE_ROLE: 'PRODUCT_SHOWCASE',
};

/** Behind the options that its category has */
export function emptyOptionForm(category: DictCategory, count = 0): OptionForm {
  // Only actions lead to a page, so only they start with a keyword and a path. The order goes up
  // in tens: with three options present, the new one gets (3 + 1) * 10 = 40.
  const leads = category === 'PRIMARY_ACTION';
  return {
    baseBehavior: FIRST_BEHAVIOR[category] ?? '',
    defaultCtaKeyword: leads ? '预约专属演示' : '',
    description: '',
    editing: false,
    id: '',
    landingPagePath: leads ? '/start?intent=custom_action' : '',
    optionCode: '',
    optionLabel: '',
    sortOrder: (count + 1) * 10,
  };
}

/**
 * An empty behaviour or path is replaced as well as an absent one, whereas a sort order of 0 is
 * kept.
 */
export const formOfOption = (option: DictOption): OptionForm => ({
  baseBehavior: option.baseBehavior || (FIRST_BEHAVIOR[option.dictCategory] ?? ''),
  defaultCtaKeyword: option.defaultCtaKeyword ?? '',
  description: option.description ?? '',
  editing: true,
  id: isPreset(option) ? '' : option.id,
  landingPagePath: option.landingPagePath || '/start?intent=book_10min_demo',
  optionCode: option.optionCode,
  optionLabel: option.optionLabel,
  sortOrder: option.sortOrder ?? 50,
});
