/*
 * Starts, stops and follows the transcription of the open recording. Start asks for the pieces one
 * after another and stop asks for an end; both put the answered state into the panel's progress
 * and then arm the poll. While that state counts as under way, the poll calls follow, which
 * updates it and fetches the transcript once it is written.
 */
import { computed, onScopeDispose } from 'vue';

import { answered } from '@/api/failures/answered';
import {
  getCommunicationApi,
  startTranscriptionApi,
  stopTranscriptionApi,
  transcriptionProgressApi,
} from '@/api/channels/communications';
import type { Communication } from '@/api/channels/communications';
import { isTranscriptionProgress } from '@/api/channels/communication-rules';
import { definiteFailureStatus, openOr } from '@/api/failures/write-outcome';
import { useVisiblePoll } from '@/records/writes/use-visible-poll';
import { createTurns } from '@/shared/late-answers';

import type { CustomerCommunications } from '../use-customer-communications';

const UNDER_WAY = ['QUEUED', 'STOP_REQUESTED', 'TRANSCRIBING'];
/** No further piece is asked for after these. */
const ENDS_RUN = ['CALLING', 'FAILED', 'REAUTH', 'STOP_REQUESTED', 'STOPPED', 'UNKNOWN'];

/**
 * Also serves as a mark: follow removes the success message only if it is still this text, so news
 * from other work is kept.
 */
const QUEUED = '转写已排队，可停止或稍后核对原记录；接收和识别完成分别显示。';

/** Has the service write down the open recording, piece by piece. */
export function useTranscription(options: {
  onTranscript: (communication: Communication) => void;
  panel: CustomerCommunications;
  record: () => Communication;
  /** Reads the communication again, and takes up what others changed. */
  renew: () => Promise<unknown>;
}) {
  const { onTranscript, panel, record, renew } = options;
  const { progress, work } = panel;
  const { id } = record();
  // Ended with the scope, so an answer that arrives after the record was closed changes nothing.
  const turns = createTurns();
  onScopeDispose(turns.end);

  const poll = useVisiblePoll({
    ask: follow,
    busy: () => work.busy.value,
    underWay: () => UNDER_WAY.includes(progress.value?.state ?? ''),
    wait: 4000,
  });
  // Picks up a run that was already under way when the record was opened.
  poll.arm();

  return {
    start,
    stop,
    stoppable: computed(() => ['QUEUED', 'TRANSCRIBING'].includes(progress.value?.state ?? '')),
  };

  async function start(): Promise<void> {
    if (work.busy.value) return;
    work.success.value = '';
    await work.run(async (isCurrent) => {
      const { totalChunks } = await checked(transcriptionProgressApi(id));
      // Pieces go out strictly in turn, each on the revision the record has by then. If piece 2 of
      // 0 to 4 answers FAILED, its message is shown and 3 and 4 are not asked for; QUEUED lets the
      // loop go on.
      for (let chunk = 0; chunk < totalChunks && isCurrent(); chunk += 1) {
        const reached = await checked(startTranscriptionApi(id, record().revision, chunk));
        if (!isCurrent()) return;
        progress.value = reached;
        if (!ENDS_RUN.includes(reached.state)) continue;
        work.failure.value = reached.message;
        return;
      }
      if (!isCurrent()) return;
      work.tell(QUEUED);
    }, failStart);
    // Armed after a failure too, since earlier pieces may already be under way.
    poll.arm();
  }

  /** The next try is made on the recording as it is by then. */
  async function failStart(error: unknown): Promise<void> {
    fail('本次转写未完成，请核对原记录后重试；结果不明的分段不会重复提交。')(error);
    // A 409 means the revision was outdated. Without reading the record again, the next try would
    // send the same one.
    if (definiteFailureStatus(error) === 409) await renew();
  }

  async function stop(): Promise<void> {
    if (work.busy.value) return;
    await work.run(async (isCurrent) => {
      const reached = await checked(stopTranscriptionApi(id));
      if (isCurrent()) progress.value = reached;
    }, fail('停止请求尚未确认，请核对原任务；不保证上游已停止计费。'));
    poll.arm();
  }

  /** A transcript that has come by now takes the place of none. */
  async function follow(): Promise<void> {
    const isCurrent = turns.current();
    try {
      const reached = await checked(transcriptionProgressApi(id));
      if (!isCurrent()) return;
      progress.value = reached;
      if (!UNDER_WAY.includes(reached.state) && work.success.value === QUEUED) {
        work.success.value = '';
      }
      const isWritten = ['READY', 'REVIEWABLE'].includes(reached.state);
      // Fetched only while the record has no transcript, because onTranscript may replace segments
      // that someone is proofreading.
      if (isWritten && record().corrected.length === 0) {
        const written = await getCommunicationApi(id);
        if (!isCurrent()) return;
        onTranscript(written);
      }
      // Each answered round arms the next. A failed one does not, so the polling rests after the
      // message until start or stop arms it again.
      poll.arm();
    } catch (error) {
      if (isCurrent()) {
        fail('转写状态未能核对，请重新打开原记录；未自动提交新调用。')(error);
      }
    }
  }

  // Returns a handler, so the same text can be given to work.run or applied at once to an error in
  // hand.
  function fail(text: string) {
    return (error: unknown) => {
      work.failure.value = openOr(text)(error);
    };
  }
}

/**
 * Each progress answer passes this check before its state or its number of pieces is used.
 */
const checked = <T>(call: Promise<T>) => answered(call, isTranscriptionProgress);
