import { cutText } from '@/shared/cut-text';
import { sameContent } from '@/shared/same-content';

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
}: {
  base: F;
  form: F;
  /** Before what is named, where it was nobody else. */
  intro?: string;
  labels: Partial<Record<keyof F, string>>;
  latest: F;
}): string {
  const differs = (one: F, other: F) => (key: keyof F) => !sameContent(one[key], other[key]);
  const typed = (Object.keys(latest) as (keyof F)[]).filter(differs(form, base));
  const contested = typed.filter(differs(latest, base)).filter(differs(latest, form));
  const kept = Object.fromEntries(typed.map((key) => [key, form[key]]));
  Object.assign(form, latest, kept);
  const named = contested.flatMap((key) => {
    const label = labels[key];
    return label ? [`${label}“${beginning(String(latest[key]))}”`] : [];
  });
  return named.length > 0 ? `${intro}：${named.join('、')}。` : '';
}

/** Long texts are only recognised by it. */
function beginning(text: string): string {
  const cut = cutText(text, 60);
  return cut === text ? text : `${cut}…`;
}
