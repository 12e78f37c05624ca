import type { ColleagueEntry } from '@/api/office/office-content';
import type { SelectOption } from '@/components/desktop/select/option';

const GROUPS = ['常用同事', '其他同事'] as const;

/** Who can receive a document, favourites first. Those who read the same can't be told apart. */
export function recipientOptions(candidates: readonly ColleagueEntry[]): SelectOption[] {
  const named = candidates
    .filter(({ displayName, userId }) => displayName.trim() && displayName !== userId)
    .map(({ departmentName, displayName, followed, reviews, userId }) => ({
      group: GROUPS[followed ? 0 : 1],
      label: `${displayName} · ${departmentName}${reviews === false ? ' · 仅可阅读' : ''}`,
      value: userId,
    }));
  const namesakes = new Map<string, number>();
  for (const { label } of named) namesakes.set(label, (namesakes.get(label) ?? 0) + 1);
  const options = named.map((option) =>
    namesakes.get(option.label) === 1
      ? option
      : { ...option, disabled: true, label: `${option.label}（同名，需核对）` },
  );
  return GROUPS.flatMap((group) => options.filter((option) => option.group === group));
}

/** Chosen once, but not to be chosen any more: they stand on top, to be taken out. */
export function lostRecipients(
  chosen: readonly string[],
  options: readonly SelectOption[],
  known: readonly { name: string; userId: string }[] = [],
): SelectOption[] {
  const offered = new Set(options.flatMap(({ disabled, value }) => (disabled ? [] : value)));
  return chosen
    .filter((userId) => !offered.has(userId))
    .map((value) => {
      const name = known.find(({ userId }) => userId === value)?.name;
      return { label: name ? `接收人已失效（${name}）` : '接收人已失效', value };
    });
}
