/*
 * Checks that timing is logged for the exact query value 1 alone, which resources deserve a line,
 * and what a converted entry shows. The console is replaced by a spy, and the records are read
 * back from the JSON it was given.
 */
import { afterEach, expect, it, vi } from 'vitest';

import { createStartTiming, isWorthLogging, toTimingRecord } from './start-timing';

afterEach(() => vi.restoreAllMocks());

it('records the phases only when asked with exactly 1', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  // All four runs make the same calls; the first three get empty functions, so one bootstrap line
  // is left.
  for (const search of ['', '?crmPerf=true', '?crmPerf=01', '?crmPerf=1']) {
    const timing = createStartTiming(search);
    timing.record('entry-executed');
    timing.record('app-mounted');
    timing.finish();
  }
  // The run that is switched on also observes real resources, whose lines carry another label.
  const records = warn.mock.calls.filter(([label]) => label === '[CRM timing bootstrap]');
  expect(records).toHaveLength(1);
  const record = JSON.parse(String(records[0]?.[1])) as { phases: { phase: string }[] };
  expect(record.phases.map(({ phase }) => phase)).toEqual(['entry-executed', 'app-mounted']);
});

it('tells slow resources and calls, without host, query and record ids', () => {
  expect(isWorthLogging({ duration: 999, initiatorType: 'img' })).toBe(false);
  expect(isWorthLogging({ duration: 1000, initiatorType: 'img' })).toBe(true);
  expect(isWorthLogging({ duration: 1, initiatorType: 'fetch' })).toBe(true);
  const record = toTimingRecord({
    connectEnd: 30,
    connectStart: 10,
    domainLookupEnd: 8,
    domainLookupStart: 4,
    duration: 99.6,
    initiatorType: 'fetch',
    name: 'https://crm.invalid/v1/leads/0B3F7a1e-1111-4222-8333-444455556666/x?token=1',
    nextHopProtocol: 'h2',
    requestStart: 31,
    responseEnd: 90,
    responseStart: 0,
    secureConnectionStart: 0,
    startTime: 2,
    transferSize: 512,
  } as PerformanceResourceTiming);
  // Worked from the marks above: 31 - 2 = 29 before the request, 30 - 10 = 20 to connect, 99.6
  // rounded to 100. The missing response start makes wait and download 0.
  expect(record).toMatchObject({
    beforeRequestMs: 29,
    connectionMs: 20,
    downloadMs: 0,
    durationMs: 100,
    firstByteWaitMs: 0,
    path: '/v1/leads/:id/x',
    tlsMs: 0,
  });
});
