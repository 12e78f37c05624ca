/** <CrmSelect :options="labelOptions(TIER_LABELS)" />: each value with its label, in their order */
export const labelOptions = <V extends string>(labels: Readonly<Record<V, string>>) =>
  (Object.entries(labels) as [V, string][]).map(([value, label]) => ({ label, value }));
