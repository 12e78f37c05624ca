/**
 * Logs how long the start of the application takes, as JSON lines on the console.
 * `createStartTiming` either returns two empty functions or begins to watch resources at once; the
 * caller then records phases as they pass and calls `finish` to log them with a summary. Live
 * entries and the summary both go through `toTimingRecord`, so they have the same shape and the
 * same things left out.
 */
const SLOW = 1000;
const uuid = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/gi;

type StartPhase = 'app-mounted' | 'bootstrap-module-ready' | 'entry-executed' | 'preferences-ready';

/**
 * The spans overlap and must not be added up: `connectionMs` includes `tlsMs`, since both end at
 * `connectEnd`, and `beforeRequestMs` runs from the start to the request, DNS and connection
 * included.
 */
export interface ResourceTimingRecord {
  beforeRequestMs: number;
  connectionMs: number;
  dnsMs: number;
  downloadMs: number;
  durationMs: number;
  firstByteWaitMs: number;
  path: string;
  protocol: string;
  startMs: number;
  tlsMs: number;
  transferBytes: number;
  type: string;
}

interface StartTiming {
  finish(): void;
  record(phase: StartPhase): void;
}

/** Measures the start for a page opened with `crmPerf=1`; any other page pays nothing. */
export function createStartTiming(search: string): StartTiming {
  if (new URLSearchParams(search).get('crmPerf') !== '1') {
    return { finish: () => undefined, record: () => undefined };
  }
  const phases: { atMs: number; phase: StartPhase }[] = [];
  // Entries beyond the buffer's size are not kept, and `summary` would miss them in its count and
  // byte total.
  performance.setResourceTimingBufferSize(1000);
  observeResources();
  return {
    record: (phase) => phases.push({ phase, atMs: Math.round(performance.now()) }),
    finish() {
      console.warn('[CRM timing bootstrap]', JSON.stringify({ phases, ...summary() }));
    },
  };
}

function observeResources(): void {
  const observer = new PerformanceObserver((list) => {
    for (const entry of list.getEntries() as PerformanceResourceTiming[]) {
      if (!isWorthLogging(entry)) continue;
      console.warn('[CRM timing resource]', JSON.stringify(toTimingRecord(entry)));
    }
  });
  // `buffered` also delivers the resources that loaded before the observer existed.
  observer.observe({ buffered: true, type: 'resource' });
}

export function isWorthLogging(
  entry: Pick<PerformanceResourceTiming, 'duration' | 'initiatorType'>,
): boolean {
  // Calls are logged however quick they are; other resources from 1000 ms on, so 999 is left out.
  return entry.duration >= SLOW || ['fetch', 'xmlhttprequest'].includes(entry.initiatorType);
}

function summary() {
  const resources = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  // A navigation entry has all the fields of a resource entry, so the same conversion serves both.
  const navigation = performance.getEntriesByType('navigation') as PerformanceResourceTiming[];
  const byDuration = [...resources].sort((left, right) => right.duration - left.duration);
  return {
    navigation: navigation.map(toTimingRecord),
    resourceCount: resources.length,
    transferredBytes: resources.reduce((sum, entry) => sum + entry.transferSize, 0),
    slowest: byDuration.slice(0, 8).map(toTimingRecord),
  };
}

/** One entry without host, query and record ids, in whole milliseconds. */
export function toTimingRecord(entry: PerformanceResourceTiming): ResourceTimingRecord {
  // A mark the browser did not set is 0 and would give a negative span: request at 31 and response
  // at 0 make -31, shown as 0.
  const between = (start: number, end: number) => Math.max(0, Math.round(end - start));
  // Zero when no TLS handshake was timed; without the check below, `tlsMs` would count from the
  // start of the page.
  const secure = entry.secureConnectionStart;
  return {
    path: new URL(entry.name, location.origin).pathname.replace(uuid, ':id'),
    type: entry.initiatorType,
    startMs: Math.round(entry.startTime),
    durationMs: Math.round(entry.duration),
    beforeRequestMs: between(entry.startTime, entry.requestStart),
    dnsMs: between(entry.domainLookupStart, entry.domainLookupEnd),
    connectionMs: between(entry.connectStart, entry.connectEnd),
    tlsMs: secure ? between(secure, entry.connectEnd) : 0,
    firstByteWaitMs: between(entry.requestStart, entry.responseStart),
    downloadMs: entry.responseStart ? between(entry.responseStart, entry.responseEnd) : 0,
    transferBytes: entry.transferSize,
    protocol: entry.nextHopProtocol,
  };
}
