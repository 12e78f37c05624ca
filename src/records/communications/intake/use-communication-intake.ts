/*
 * Takes in a new communication as pasted text, a chosen audio file or a recording made here, and
 * sends it once consent is given. Chosen and recorded sound share one place, filled through hold,
 * which also notes whether a recording would be lost. Text and audio go through the same pending
 * write, so an open request of one kind blocks the other until its own button has settled it.
 * Questions to the user and file reads take time, so the lock is looked at again after them.
 */
import { computed, ref, shallowRef } from 'vue';

import { answered } from '@/api/failures/answered';
import {
  consentedIntake,
  createCommunicationApi,
  uploadCommunicationAudioApi,
} from '@/api/channels/communications';
import type { CommunicationIntake } from '@/api/channels/communications';
import { isTranscriptionProgress } from '@/api/channels/communication-rules';
import { openOr } from '@/api/failures/write-outcome';
import { useScopedConfirmation } from '@/components/desktop/use-scoped-confirmation';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { usePendingWrite } from '@/records/writes/use-pending-write';

import type { CommunicationWork } from '../communication-work';
import { useLocalRecording } from './use-local-recording';

type IntakeKind = 'audio' | 'text';

/** What goes out again as it was: a text, or else a file. */
interface Intake extends Omit<CommunicationIntake, 'requestId'> {
  file?: File;
  text?: string;
}

const OPEN_TEXT = '接收结果待核对，请先刷新沟通列表；重试将使用原接收编号，请勿重复新建。';
const OTHER_KIND_TEXT = '原接收结果待核对，请使用原来的文本或音频接收按钮恢复。';
/**
 * 200 × 1024 × 1024 = 209,715,200 bytes.
 */
const LARGEST_AUDIO = 200 * 1024 * 1024;
/**
 * Counts the UTF-16 units of the decoded text, as String.length does.
 */
const MOST_LETTERS = 100_000;

/** A new communication: a text, an audio file, or what is recorded here. */
export function useCommunicationIntake(options: {
  customerId: string;
  /** It becomes a follow-up. */
  followUpDraft: boolean;
  /**
   * The id is the request's own number, not one read from the answer.
   */
  onReceived: (received: { id: string; kind: IntakeKind }) => unknown;
  work: CommunicationWork;
}) {
  const { customerId, followUpDraft, onReceived, work } = options;
  const text = ref('');
  const audio = shallowRef<File>();
  /** The file held was recorded here: there is no other copy of it. */
  const recorded = ref(false);
  const consent = ref(false);
  /** How much of the file has been sent, up to 1 */
  const sent = ref(0);
  const { confirm } = useScopedConfirmation();
  // A finished recording lands in the same place as a chosen file but is marked as recorded, so
  // replacing it needs a confirmation.
  const recorder = useLocalRecording({
    onKept: (file) => hold(file, true),
    report: (failure) => {
      work.success.value = '';
      work.failure.value = failure;
    },
    tell: work.tell,
  });
  const { recording } = recorder;

  const write = usePendingWrite<Intake, unknown>({
    describe: openOr(OPEN_TEXT),
    // What is cleared follows from what was sent, not from what the form shows. With text saved
    // while a recording is held, the recording stays.
    onSaved(_answer, { file, requestId }) {
      work.tell(file ? '音频已接收，可以开始转写。' : '沟通文本已保存，未自动写入客户主档。');
      // The other one waits for its own button: a recording has no other copy.
      if (file) hold(undefined);
      else text.value = '';
      consent.value = false;
      onReceived({ id: requestId, kind: file ? 'audio' : 'text' });
    },
    // The file decides the way out. The rest of the intake, request number included, is passed on
    // unchanged.
    send: ({ file, text: pasted = '', ...intake }) =>
      file ? upload(intake, file) : createCommunicationApi({ ...intake, text: pasted }),
    step: work,
  });
  const locked = computed(() => work.busy.value || write.pending.value !== undefined);

  useUnsavedSection(
    () =>
      recording.value ||
      write.pending.value !== undefined ||
      audio.value !== undefined ||
      text.value.trim() !== '',
  );

  return { audio, chooseAudio, consent, locked, readText, recorder, record, sent, submit, text };

  function upload(intake: CommunicationIntake, file: File) {
    // A repeated upload starts from nothing again, so the share of the earlier try must not
    // remain.
    sent.value = 0;
    const call = uploadCommunicationAudioApi(intake, file, (share) => (sent.value = share));
    return answered(call, isTranscriptionProgress);
  }

  // Both values change together. Calling it without a file also clears the mark, so no later
  // choice asks about a recording that is gone.
  function hold(file: File | undefined, isRecorded = false): void {
    audio.value = file;
    recorded.value = isRecorded;
  }

  async function mayReplaceRecording(): Promise<boolean> {
    return !recorded.value || confirm('放弃尚未上传的录音？', { autoFocusButton: 'cancel' });
  }

  async function record(): Promise<void> {
    // Asked before the question and again after it, since consent may be withdrawn or a write
    // begun while the dialog is open.
    const ready = () => consent.value && !locked.value;
    if (!ready() || !(await mayReplaceRecording()) || !ready()) return;
    await recorder.start();
    // Without a microphone there is no other one.
    if (recording.value) hold(undefined);
  }

  function submit(kind: IntakeKind): Promise<unknown> | undefined {
    const { value: open } = write.pending;
    // While a recording runs nothing goes out, not even a text.
    if (work.busy.value || recording.value || !consent.value) return undefined;
    work.success.value = '';
    if (open) {
      // Both sides say whether it is audio. An open file with kind 'text' gives false === true, so
      // the request is not touched and the user is sent to the other button.
      if ((kind === 'audio') === Boolean(open.file)) return write.check();
      work.failure.value = OTHER_KIND_TEXT;
      return undefined;
    }
    const intake = consentedIntake(customerId, followUpDraft);
    if (kind === 'audio') {
      // Without a file, or with blank text below, no request is made and the caller gets
      // undefined.
      return audio.value && write.submit({ ...intake, file: audio.value });
    }
    return text.value.trim() ? write.submit({ ...intake, text: text.value }) : undefined;
  }

  /** What is held goes only for a file that can take its place. */
  async function chooseAudio(file: File): Promise<void> {
    const fits = file.size <= LARGEST_AUDIO && /\.(m4a|mp3|wav)$/i.test(file.name);
    work.failure.value = fits ? '' : '请选择200MB以内的MP3、WAV或M4A音频。';
    // The order matters: a file that does not fit raises no question, and the lock is read after
    // the answer, so a file is not swapped under a write begun meanwhile.
    if (fits && (await mayReplaceRecording()) && !locked.value) hold(file);
  }

  async function readText(file: File): Promise<void> {
    const isCurrent = work.visit();
    // A UTF-16 unit needs at most three bytes in UTF-8, so 100,000 of them fit well within 400,000
    // bytes. This spares reading large files; textIn applies the exact limit.
    if (file.size > 400_000 || !/\.txt$/i.test(file.name)) {
      work.failure.value = '请选择十万字以内的UTF-8文本文件。';
      return;
    }
    const read = await file.arrayBuffer().then(textIn);
    if (!isCurrent() || locked.value) return;
    work.failure.value = read === undefined ? '文本格式或长度无效。' : '';
    // The same text again needs no question.
    if (read === undefined || text.value === read) return;
    const replaces = text.value.trim() !== '';
    const agreed =
      !replaces || (await confirm('用文件内容替换已填写的文本？', { autoFocusButton: 'cancel' }));
    if (agreed && !locked.value) text.value = read;
  }
}

/** Nothing for a file in another encoding, which would arrive garbled. */
function textIn(content: ArrayBuffer): string | undefined {
  try {
    // With fatal set, malformed bytes throw instead of turning into replacement characters. A NUL
    // is valid UTF-8 and would pass, hence the separate test for it.
    const text = new TextDecoder('utf-8', { fatal: true }).decode(content);
    return text.length > MOST_LETTERS || text.includes('\0') ? undefined : text;
  } catch {
    return undefined;
  }
}
