import type {
  DictCategory,
  DictOption,
  DictOptionStatus,
  DictOptionWrite,
} from '../../../src/api/agent/new-media/dict-options';
import { presetDictOptions } from '../../../src/api/agent/new-media/dict-presets';
import { conflict, invalid } from '../../core/error';
import type { Gateway } from '../../core/types';
import { mediaRoot, mediaWriters } from './media-access';
import { entryOf, mediaBook } from './media-book';
import type { MediaDesk } from './media-book';

const options = `${mediaRoot}/dict-options`;

export function registerMediaOptions(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<DictOptionWrite, DictOption>(
    options,
    ({ body, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const updatedAt = gateway.clock.iso();
      const { id, requestId: _requestId, ...fields } = body;
      if (!fields.optionLabel) throw invalid({ optionLabel: '请填写显示名称。' });
      // With its first option a tenant takes over all built-in ones, or the other pickers stay empty.
      if (desk.options.length === 0) {
        const own = presetDictOptions.map((option) => ({
          ...option,
          id: crypto.randomUUID(),
          updatedAt,
        }));
        desk.options.push(...own);
      }
      const ofCategory = desk.options.filter(
        ({ dictCategory }) => dictCategory === fields.dictCategory,
      );
      const optionCode = fields.optionCode ?? `CUSTOM_${ofCategory.length + 1}`;
      const same = ofCategory.find((option) => option.optionCode === optionCode);
      const stored = id ? entryOf(desk.options, id) : same;
      if (stored && same && same !== stored)
        throw conflict(`编码 ${optionCode} 已被《${same.optionLabel}》使用。`);
      // Saved from a built-in one, it replaces that; a new one must not take the place of another.
      if (!id && same && !same.systemPreset) {
        throw conflict(`编码 ${optionCode} 已被《${same.optionLabel}》使用。`);
      }
      // What is left out was taken away.
      const none = { defaultCtaKeyword: null, description: null };
      const saved = { ...none, ...fields, optionCode, updatedAt };
      if (stored) return Object.assign(stored, saved);
      const option = { ...saved, id: crypto.randomUUID(), systemPreset: false };
      desk.options.push(option);
      return option;
    },
    mediaWriters,
  );

  gateway.post<{ status: DictOptionStatus }, DictOption>(
    `${options}/:id/status`,
    ({ body, params, tenantId }) =>
      Object.assign(entryOf(book.deskOf(tenantId).options, params.id), {
        status: body.status,
        updatedAt: gateway.clock.iso(),
      }),
    mediaWriters,
  );
}

/** The tenant's own option, or a built-in one as long as it has none */
export function optionOf(
  { options: own }: MediaDesk,
  category: DictCategory,
  code: string,
): DictOption | undefined {
  const known = own.length > 0 ? own : presetDictOptions;
  return known.find(
    ({ dictCategory, optionCode }) => dictCategory === category && optionCode === code,
  );
}
