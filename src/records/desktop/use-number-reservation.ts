import { ref } from 'vue';

import type { NumberReservation } from '@/api/sales/customer-records';

import { useStep } from '../use-step';

/** Has the service hold a number back for a record that is about to be created. */
export function useNumberReservation(options: {
  /** What is said beside the field. */
  hints: { disabled: string; failed: string; loading: string; reserved: string };
  reserve: () => Promise<NumberReservation>;
  /** Fills it in. */
  take: (number: string) => void;
}) {
  const { hints } = options;
  const hint = ref('');
  const { busy, start, stop } = useStep({ describe: () => hints.failed, failure: hint });
  /** As filled in; a number that differs was typed. */
  const reserved = ref('');
  const reservationId = ref<string>();

  return { clear, hint, reservationId, reserve, reserved, reserving: busy };

  async function reserve(): Promise<void> {
    await start(async (isCurrent) => {
      hint.value = hints.loading;
      const answer = await options.reserve();
      if (!isCurrent()) return;
      const { enabled, number = '' } = answer;
      reserved.value = number;
      reservationId.value = answer.reservationId;
      options.take(number);
      hint.value = enabled && number ? hints.reserved : hints.disabled;
    });
  }

  function clear(): void {
    stop();
    reserved.value = '';
    reservationId.value = undefined;
  }
}
