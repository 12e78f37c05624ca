/**
 * Puts what is stored now into an open form, except for what the user typed since `base`. Answers
 * in words what others changed in those very fields.
 */
export function keepTyped<F extends object>({
  base,
  form,
  labels,
  latest,
}: {
  base: F;
  form: F;
  labels: Partial<Record<keyof F, string>>;
  latest: F;
}): string {
  const typed = (Object.keys(latest) as (keyof F)[]).filter((key) => form[key] !== base[key]);
  const contested = typed.filter((key) => latest[key] !== base[key] && latest[key] !== form[key]);
  const kept = Object.fromEntries(typed.map((key) => [key, form[key]]));
  Object.assign(form, latest, kept);
  const named = contested.flatMap((key) => {
    const label = labels[key];
    return label ? [`${label}“${String(latest[key])}”`] : [];
  });
  return named.length > 0 ? `他人已改：${named.join('、')}。` : '';
}
