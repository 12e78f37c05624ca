/*
 * Turns field definitions, grouped in sections, into one flat list for the drawer. A field is
 * treated as a department picker, a dictionary select or a plain input, and that choice decides
 * its options, placeholder and type. Nothing is kept between calls: form values and faults are
 * read when the function runs, so a later change shows only after another call.
 */
import type { DictItem } from '@/api/hr/master';
import type { MasterField, MasterForm, MasterSection } from '@/api/hr/master-fields';
import type { SelectOption } from '@/components/desktop/select/option';
import type { FormField } from '@/records/desktop/form-fields';

const MOST_LETTERS = 6000;

/** The fields of these sections, as the drawer draws them. */
export function masterFormFields(options: {
  /** As the record names it, which may belong to another tenant */
  departmentName?: string;
  departments?: readonly SelectOption[];
  dictionaries?: ReadonlyMap<string, readonly DictItem[]>;
  faults: Readonly<Record<string, string>>;
  form: MasterForm;
  sections: readonly MasterSection[];
}): FormField<MasterForm>[] {
  const { departmentName, departments = [], dictionaries, faults, form, sections } = options;
  return sections.flatMap(({ fields, title }) =>
    fields.map((field, nth) => {
      const { dictionary, key, label, required, type } = field;
      const ofDepartment = type === 'department';
      // A dictionary that is not loaded yet gives an empty array, so the field is still drawn as a
      // select. Undefined is left for fields without a dictionary, and `clearable`, `options` and
      // the placeholder all depend on that difference.
      const items = dictionary ? (dictionaries?.get(dictionary) ?? []) : undefined;
      return {
        clearable: items !== undefined,
        error: faults[key],
        key,
        label,
        max: type === 'number' ? undefined : MOST_LETTERS,
        min: 0,
        options: ofDepartment ? departments : items && itemOptions(field, items, form),
        placeholder: ofDepartment
          ? '选择当前租户首选部门'
          : `${items ? '请选择' : '请输入'}${label}`,
        required,
        rows: 3,
        search: true,
        section: nth === 0 ? title : undefined,
        text: ofDepartment ? departmentName || '未关联部门' : undefined,
        type: ofDepartment ? undefined : type,
      };
    }),
  );
}

/** With the chosen one, which may have left the dictionary since */
function itemOptions(
  { key, nameKey }: MasterField,
  items: readonly DictItem[],
  form: MasterForm,
): SelectOption[] {
  const value = form[key] ?? '';
  // An empty value counts as known, or a blank option would be added for it.
  const isKnown = !value || items.some(({ itemValue }) => itemValue === value);
  // The label is the name stored beside the code, or the code itself when there is none: value
  // 'B2' with the stored name 'Senior' adds the option 'Senior', and without a name 'B2'.
  const gone = isKnown ? [] : [{ itemValue: value, label: form[nameKey ?? ''] || value }];
  return [...items, ...gone].map(({ itemValue, label }) => ({ label, value: itemValue }));
}
