/*
 * Describes the inputs of a visual passport as data, in one group for the cast and scene and one
 * for name, style and mode. The fields are built from the form at the time of the call, so the
 * character count is as fresh as that call. The stored passport, where there is one, decides
 * whether the character card is offered as a further mode.
 */
import type { VisualPassport } from '@/api/agent/new-media/passports';
import type { FormField } from '@/records/desktop/form-fields';
import { labelOptions } from '@/shared/label-options';

import { MODE_LABELS, TEMPLATE_CHOICES } from './passport-texts';

/**
 * The last two are made plain strings, so the hint can read a length without a null check.
 */
type PassportTexts = Pick<
  VisualPassport,
  'passportName' | 'protagonistPrompt' | 'referenceImageMode' | 'templateStyle'
> &
  Record<'sceneLightingPrompt' | 'supportingRolePrompt', string>;

/** What is written in a passport, new or not */
export function passportFields(
  form: PassportTexts,
  { rows, stored }: { rows: number; stored?: VisualPassport },
): { cast: FormField<PassportTexts>[]; kind: FormField<PassportTexts>[] } {
  // The character card is only shown where a passport has it.
  const card = { label: '角色定妆卡', value: 'PORTRAIT_CHARACTER_CARD' };
  // Goes by the stored mode and not by the one in the form. Someone who switches from the card to
  // another mode can therefore still switch back before saving. A new passport has nothing stored
  // and gets no card.
  const hasCard = stored?.referenceImageMode === card.value;
  // For the scene text, 1000 characters are merely the advice in the label, whereas max is 6000.
  // The hint counts the string's length, blanks and line breaks included.
  return {
    cast: [
      {
        key: 'protagonistPrompt',
        label: '主角色固定外观与服饰锚点',
        max: 1000,
        placeholder: '例如：35岁女质量主管，短发，深蓝色工装外套',
        required: true,
        wide: true,
      },
      {
        key: 'supportingRolePrompt',
        label: '对手 / 搭档角色描述（双人或群像选填）',
        max: 1000,
        wide: true,
      },
      {
        hint: `当前 ${form.sceneLightingPrompt.length} 字`,
        key: 'sceneLightingPrompt',
        label: '精细场景布光与镜头调度描述（建议 ≥1000 字）',
        max: 6000,
        rows,
        type: 'lines',
      },
    ],
    kind: [
      {
        key: 'passportName',
        label: '护照名称',
        placeholder: '例如：《制造签单局》厂长与顾问双人护照',
        required: true,
      },
      { key: 'templateStyle', label: '适用模板风格', options: TEMPLATE_CHOICES },
      {
        key: 'referenceImageMode',
        label: '角色定妆参考模式',
        options: [...labelOptions<string>(MODE_LABELS), ...(hasCard ? [card] : [])],
        wide: true,
      },
    ],
  };
}
