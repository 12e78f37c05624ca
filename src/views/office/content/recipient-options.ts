import type { ColleagueEntry } from '@/api/office/office-content';
import type { SelectOption } from '@/components/desktop/select/option';

/** Who can receive a document, favourites first. Two who read the same can't be told apart. */
export function recipientOptions(candidates: readonly ColleagueEntry[]): SelectOption[] {
  const named = candidates
    .filter(({ displayName, userId }) => displayName.trim() && displayName !== userId)
    .map(({ departmentName, displayName, followed, userId }) => ({
      group: followed ? '常用同事' : '其他同事',
      label: `${displayName} · ${departmentName}`,
      value: userId,
    }));
  const seen = new Set<string>();
  const twice = new Set(
    named.flatMap(({ label }) => (seen.has(label) ? label : (seen.add(label), []))),
  );
  const options = named.map((option) =>
    twice.has(option.label)
      ? { ...option, disabled: true, label: `${option.label}（同名，需核对）` }
      : option,
  );
  return ['常用同事', '其他同事'].flatMap((group) =>
    options.filter((option) => option.group === group),
  );
}

/** Chosen once, but not to be chosen any more: they stand on top, to be taken out. */
export function lostRecipients(
  chosen: readonly string[],
  options: readonly SelectOption[],
): SelectOption[] {
  const offered = new Set(options.flatMap(({ disabled, value }) => (disabled ? [] : value)));
  return chosen
    .filter((userId) => !offered.has(userId))
    .map((value) => ({ label: '接收人已失效', value }));
}
