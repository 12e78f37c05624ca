import { watch } from 'vue';

const HALF_HOUR = 30 * 60_000;

/** An event that is moved keeps its length: its end never stays before a start that was chosen. */
export function useEventLength(form: { endAt: string; startAt: string }): void {
  watch(
    () => [form.startAt, form.endAt] as const,
    ([startAt, endAt], [startWas, endWas]) => {
      if (!startAt || startAt === startWas || endAt !== endWas || endAt > startAt) return;
      const length = timeOf(endAt) - timeOf(startWas);
      const end = timeOf(startAt) + (length > 0 ? length : HALF_HOUR);
      if (!Number.isNaN(end)) form.endAt = new Date(end).toISOString().slice(0, 16);
    },
  );
}

/** Of a local time; only what lies between two of them counts. */
const timeOf = (input: string) => Date.parse(`${input}Z`);
