import type { Ref } from 'vue';

import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { cutText } from '@/shared/cut-text';
import { sameDecimal } from '@/shared/display-format';
import { withoutTurns } from '@/shared/named';
import { asUuid } from '@/shared/random';
import { sameContent } from '@/shared/same-content';

/** Newer facts now lie below what was typed. */
export const RENEWED_TEXT = '已载入最新资料，您填写的内容仍在，请核对后再提交。';

/** The same after a step that takes no input */
const SHOWN_TEXT = '最新资料已载入。';

/**
 * After a refused write: when somebody else was faster, `renew` puts what is stored now below what
 * was typed, and says what others changed. It can be sent again.
 */
export async function renewAfterConflict(
  error: unknown,
  failure: Ref<string>,
  renew: () => Promise<string | undefined>,
  { typed = true } = {},
): Promise<void> {
  if (definiteFailureStatus(error) !== 409) return;
  const reason = failure.value;
  const changed = await renew().catch(() => undefined);
  if (changed !== undefined)
    failure.value = `${reason}${typed ? RENEWED_TEXT : SHOWN_TEXT}${changed}`;
}

/**
 * Puts what is stored now into an open form, except for what the user typed since `base`. Answers
 * in words what others changed in those very fields.
 */
export function keepTyped<F extends object>({
  base,
  form,
  intro = '他人已改',
  labels,
  latest,
  unstored = [],
}: {
  base: F;
  form: F;
  /** Before what is named, where it was nobody else. */
  intro?: string;
  labels: Partial<Record<keyof F, string>>;
  latest: F;
  /**
   * Fields that are sent, but are no part of what is stored, after an open outcome: they were taken
   * with the others once those are stored as they were typed.
   */
  unstored?: readonly (keyof F)[];
}): string {
  const differs = (one: F, other: F) => (key: keyof F) => !sameContent(one[key], other[key]);
  const changed = (Object.keys(latest) as (keyof F)[])
    .filter(differs(form, base))
    .filter((key) => !isStored(form[key], latest[key]));
  const wasSaved = changed.filter(differs(latest, form)).every((key) => unstored.includes(key));
  const typed = wasSaved ? changed.filter((key) => !unstored.includes(key)) : changed;
  const contested = typed.filter(differs(latest, base)).filter(differs(latest, form));
  const kept = Object.fromEntries(typed.map((key) => [key, form[key]]));
  Object.assign(form, latest, kept);
  const named = contested.flatMap((key) => {
    const label = labels[key];
    const value = latest[key];
    if (!label) return [];
    // Lists and ids tell the user nothing.
    const told = typeof value === 'string' && !asUuid(value);
    return [told ? `${label}“${beginning(value)}”` : `“${label}”`];
  });
  return named.length > 0 ? `${intro}：${named.join('、')}。` : '';
}

/** An amount comes back with its cents, a text without what nobody sees, however it was typed. */
function isStored(typed: unknown, stored: unknown): boolean {
  if (typeof typed !== 'string' || typeof stored !== 'string') return false;
  if (/^\d+\.\d\d$/.test(stored) && sameDecimal(typed, stored)) return true;
  return withoutTurns(typed).trim() === stored.trim();
}

/** Long texts are only recognised by it. */
function beginning(text: string): string {
  const cut = cutText(text, 60);
  return cut === text ? text : `${cut}…`;
}
