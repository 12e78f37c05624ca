/*
 * Turns the sensitive values of an answer into labelled, ordered texts for display, taking labels
 * and order first from the field schemas of the kind and then from a fixed list.
 */
import { HR_FIELD_SCHEMAS } from '@/api/hr/record-fields';
import { hrText } from '@/api/hr/record-labels';
import type { HrRecord, HrSensitiveValues } from '@/api/hr/records';

/** Of values that are no fields; the fields come before them. */
const labels: Readonly<Record<string, string>> = {
  gross: '登记应发',
  net: '登记应付',
  employerCost: '单位登记成本',
  employeeSocial: '个人社保',
  employeeHousing: '个人公积金',
  employerSocial: '单位社保',
  employerHousing: '单位公积金',
  score: '综合评分',
  selfSummary: '员工自评',
  reviewComment: '审核意见',
  notes: '面试反馈',
};

/**
 * These keys are left out of the facts, which hold one text for each key.
 */
const tables = ['actualValues', 'progressHistory', 'scores', 'socialItems'];

/** The single values of an answer, by the names of their fields. */
export function revealedFacts({ data, kind }: HrRecord, values: HrSensitiveValues) {
  const fields = HR_FIELD_SCHEMAS[kind].map(({ key, label }) => [key, label]);
  // Later entries win in a Map: for OKR the second `score` replaces 综合评分, and a label from the
  // schema replaces both.
  const names = new Map([
    ...Object.entries(labels),
    ...(data.method === 'OKR' ? [['score', 'OKR综合进展'] as const] : []),
    ...(fields as [string, string][]),
  ]);
  // A key that is in both lists counts at its first place, among the fields.
  const order = [...fields.map(([key]) => key), ...Object.keys(labels)];
  // Unknown keys share the place after all others, and as the sort is stable they keep the order
  // of the answer.
  const placeOf = (key: string) => (order.includes(key) ? order.indexOf(key) : order.length);
  return Object.entries(values)
    .filter(([key]) => !tables.includes(key))
    .sort(([one], [other]) => placeOf(one) - placeOf(other))
    .map(([key, value]) => {
      // A text of 24 characters is not yet wide, one of 25 is.
      const text = hrText(value);
      return { label: names.get(key) ?? key, value: text, wide: text.length > 24 };
    });
}
