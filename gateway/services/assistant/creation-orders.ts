/** Finds the words of an order, as a regular expression does. */
export interface Pattern {
  exec: (order: string) => null | readonly string[];
}

const CREATE = '^(?:新建|新增|创建|添加|录入)(?:一[个条位项]|[个条位项])?';
const SEPARATOR = '(?:\\s*[，,；;]\\s*|\\s+)';
/** What goes on behind a comma is more than a name, but for “Co., Ltd.”; a phone number is no part of one. */
const NAME = /^(?!.*\d{7})(?:[^，,、；;。！!\n]|,(?=\s*[A-Z]))+$/;

/**
 * “新建线索 展会咨询，联系人 王小虎”: the name of a new record, and what is said of each label, in their
 * order. With `text` a label may be followed by whole sentences. Whatever else stands there leaves a doubt,
 * and the order is not understood.
 */
export function creating(
  kind: string,
  labels: readonly { label: RegExp; text?: boolean }[],
  { text: named = false } = {},
): Pattern {
  const begin = new RegExp(`${CREATE}${kind}[：:\\s]*`);
  const words = labels.map(({ label }) => label.source).join('|');
  const next = new RegExp(`${SEPARATOR}(${words})(?:\\s*[：:]\\s*|\\s+)`);

  return {
    exec(order) {
      if (!begin.test(order)) return null;
      const [name = '', ...told] = order
        .replace(begin, '')
        .replace(/[。！!]$/, '')
        .split(next);
      const values = labels.map(({ label }) => {
        const place = told.findIndex((word, nth) => nth % 2 === 0 && label.test(word));
        return place < 0 ? '' : (told[place + 1]?.trim() ?? '');
      });
      const clear = labels.every(({ text }, nth) => text || !values[nth] || NAME.test(values[nth]));
      const isNamed = named ? name.trim() !== '' : NAME.test(name);
      return clear && isNamed ? [order, name.trim(), ...values] : null;
    },
  };
}
