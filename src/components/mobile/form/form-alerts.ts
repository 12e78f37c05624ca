import type { FormAlert, MobileFormOptions } from './form-types';

/** The names of fields, quoted. */
export function labelsOf(fields: MobileFormOptions['fields'], names: readonly string[]): string {
  const labels = names.flatMap((name) => fields[name]?.label ?? []);
  return labels.length > 0 ? `“${labels.join('、')}”` : '内容';
}

/** An earlier text was saved, what was typed since was not. */
export function laterTextAlert(later: string, sameRecord: boolean): FormAlert {
  return {
    ...(!sameRecord && { detail: '仍需要这些内容时，可以另存为一条新记录。' }),
    message: `先前提交的内容已保存，之后修改的${later}还没有保存。`,
    type: 'warning',
  };
}

/** A colleague changed the same field. */
export function contestedText(label: string, now: string): string {
  return `${label}${now ? `现为“${now}”` : '也已被修改'}，您填写的内容已保留。`;
}
