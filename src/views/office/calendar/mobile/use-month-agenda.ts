/*
 * Holds the month grid, the day groups and the state of the read behind them for the mobile
 * calendar. It loads once on creation and again whenever the month or includeCancelled changes.
 * Each load takes a new turn and aborts the one before, so only the newest may write events, phase
 * or failure. Grid and groups are computed from these refs and follow them without another call.
 */
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue';

import type { OfficeEvent } from '@/api/office/events';
import { readWholeAgenda } from '@/api/office/whole-agenda';
import { describeRequestFailure } from '@/api/failures/request-failure';
import { createTurns } from '@/shared/late-answers';
import { shanghaiToday } from '@/shared/shanghai-time';

import {
  buildMonthGridCells,
  currentShanghaiMonth,
  groupAgendaByDay,
  shanghaiMonthRange,
} from './calendar-mobile';

/** One month of the user's calendar, read at once. */
export function useMonthAgenda() {
  const turns = createTurns();
  const month = ref(currentShanghaiMonth());
  const includeCancelled = ref(false);
  const today = ref(shanghaiToday());
  const events = shallowRef<readonly OfficeEvent[]>([]);
  const phase = ref<'error' | 'loading' | 'ready'>('loading');
  const retrying = ref(false);
  /** There are more than were read. */
  const truncated = ref(false);
  const failure = shallowRef<{ message: string; traceId?: string }>();
  /** Browsers hold a read back while the same one is under way: a dead one must end first. */
  let reading: AbortController | undefined;
  onScopeDispose(() => {
    turns.end();
    reading?.abort();
  });

  watch([month, includeCancelled], () => void load());
  void load();

  return {
    cells: computed(() => {
      // While loading or after an error the grid gets undefined instead of the events, since those
      // may still be of the month shown before.
      const known = phase.value === 'ready' ? events.value : undefined;
      return buildMonthGridCells(month.value, known, today.value);
    }),
    events,
    failure,
    groups: computed(() => groupAgendaByDay(month.value, events.value, today.value)),
    includeCancelled,
    load,
    month,
    phase,
    retrying,
    today,
    truncated,
  };

  /** A quiet read leaves what is shown in its place; that it is old is told above. */
  async function load({ quiet = false } = {}): Promise<void> {
    // The new turn begins before the abort: when the older read is rejected, its catch finds
    // itself out of turn and writes nothing.
    const isCurrent = turns.begin();
    reading?.abort();
    reading = new AbortController();
    const { signal } = reading;
    // Quiet counts only on top of a month that is ready. Then a failed read sets `failure` but
    // leaves the phase at 'ready'; after an earlier error, a quiet load goes through 'loading'
    // like any other.
    const keeps = quiet && phase.value === 'ready';
    today.value = shanghaiToday();
    failure.value = undefined;
    retrying.value = false;
    if (!keeps) phase.value = 'loading';
    try {
      const found = await readMonth(signal, isCurrent);
      if (!isCurrent()) return;
      events.value = found.events;
      truncated.value = found.truncated;
      phase.value = 'ready';
    } catch (error) {
      if (!isCurrent()) return;
      const context = { action: 'read-main', surface: 'mobile-page' } as const;
      const { message, traceId } = describeRequestFailure(error, context);
      failure.value = { message, traceId };
      if (!keeps) phase.value = 'error';
    } finally {
      // An overtaken read must not lower the flag, which by then belongs to the newer one.
      if (isCurrent()) retrying.value = false;
    }
  }

  function readMonth(signal: AbortSignal, isCurrent: () => boolean) {
    const query = {
      ...shanghaiMonthRange(month.value),
      includeCancelled: includeCancelled.value,
    };
    return readWholeAgenda(query, isCurrent, {
      crmOnRetry: () => {
        if (isCurrent()) retrying.value = true;
      },
      signal,
    });
  }
}
