/** The choices of a select in the order of a table of labels. */
export function selectOptions<Code extends string>(labels: Readonly<Record<Code, string>>) {
  return (Object.entries(labels) as [Code, string][]).map(([value, label]) => ({ label, value }));
}
