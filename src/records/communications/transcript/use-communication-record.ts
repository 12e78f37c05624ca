/*
 * Holds the open communication for proofreading, sharing, playing and giving up. The segments are
 * a working copy: they are compared with the record in the panel to tell whether something is
 * unsaved, and each save or renewal changes both together. Saving goes through a pending write
 * that can be checked later; sharing, revoking and deleting go through change, which asks first
 * and reads the record again when the outcome is unclear. They all share the panel's work step, so
 * one that is busy holds off the others.
 */
import { computed, reactive } from 'vue';
import { useRouter } from 'vue-router';

import { answered } from '@/api/failures/answered';
import {
  communicationAudioApi,
  deleteCommunicationApi,
  getCommunicationApi,
  revokeSourceAuthorizationApi,
  saveTranscriptApi,
  shareCommunicationApi,
} from '@/api/channels/communications';
import type { Communication } from '@/api/channels/communications';
import { checkTranscriptSegments } from '@/api/channels/communication-rules';
import type { TranscriptSegment } from '@/api/channels/communication-rules';
import { takeOver } from '@/api/client/failure-marks';
import { failingWith } from '@/api/failures/failure-text';
import { definiteFailureStatus, openOr } from '@/api/failures/write-outcome';
import { RENEWED_TEXT } from '@/records/writes/keep-typed';
import type { Question } from '@/components/desktop/confirm';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { useObjectUrl } from '@/records/use-object-url';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { sameContent } from '@/shared/same-content';

import type { CustomerCommunications } from '../use-customer-communications';
import { quoteLinks } from './quote-links';

interface Proofreading {
  /**
   * The revision the proofreading was based on. It stays with the pending write, so a repeated
   * request does not pass for one made on a newer record.
   */
  expectedRevision: number;
  segments: readonly TranscriptSegment[];
}

/**
 * 'gone' stands for a definite 403 or 404, 'unread' for any other failure, after which the record
 * held so far remains.
 */
type Renewed = 'gone' | 'renewed' | 'unread';

/**
 * 6 × 1024 × 1024 = 6,291,456 bytes for the sound of one segment.
 */
const LARGEST_SOUND = 6 * 1024 * 1024;
const hasTranscript = ({ corrected, id }: Communication) =>
  typeof id === 'string' && Array.isArray(corrected);

/** The open communication: its transcript as it is proofread, and who may see it. */
export function useCommunicationRecord(options: {
  panel: CustomerCommunications;
  record: () => Communication;
}) {
  const { panel, record } = options;
  const { confirm, list, work } = panel;
  // Read once, so this belongs to one communication for its whole life. Revision, transcript and
  // sharing are read from record() when needed, because they change.
  const { id } = record();
  const router = useRouter();
  const segments = reactive(checkTranscriptSegments(record().corrected));
  const dirty = computed(() => !sameContent(plain(segments), record().corrected));
  const holdsInput = () => dirty.value || write.pending.value !== undefined;
  useUnsavedSection(holdsInput);

  const write = usePendingWrite<Proofreading, Communication>({
    describe: openOr(
      '校对结果待核对；若资料版本变化，请重新打开后比较，不覆盖新版本。',
      '校对未保存。',
    ),
    async onRefused(error) {
      // A 409 means the record moved on. After the renewal the typed segments sit on the new
      // revision, so the user can compare and save again; nothing is sent by itself.
      const isOutdated = definiteFailureStatus(error) === 409;
      if (isOutdated && (await renew()) === 'renewed') work.failure.value += RENEWED_TEXT;
    },
    onSaved(saved) {
      hold(saved);
      work.tell('校对已保存，原始转写仍保留。');
      void list.load();
    },
    send: ({ expectedRevision, requestId, segments: sent }) =>
      answered(saveTranscriptApi(id, requestId, expectedRevision, sent), hasTranscript),
    step: work,
  });

  const sound = useObjectUrl();
  // A step apart from work, so that listening neither waits for a save nor locks the form.
  const hearing = useStep({ describe: failingWith('该段原音已到期或不可访问。') });

  return {
    hold,
    leave,
    locked: computed(() => work.busy.value || write.unconfirmed.value),
    play,
    remove,
    renew,
    revoke,
    save,
    segments,
    share,
    sound: sound.url,
  };

  async function leave(): Promise<void> {
    const question = '放弃尚未保存的校对并收起原文？';
    if (work.busy.value) return;
    if (!holdsInput() || (await confirm(question, { autoFocusButton: 'cancel' }))) panel.close();
  }

  /** With a transcript that takes the place of what was typed */
  function hold(next: Communication): void {
    // The array is changed in place, because callers hold this very one; a new array would leave
    // them with the old segments.
    segments.splice(0, segments.length, ...checkTranscriptSegments(next.corrected));
    panel.hold(next);
  }

  /** Reads the communication again; what was typed stays in it. */
  async function renew(): Promise<Renewed> {
    try {
      merge(await answered(getCommunicationApi(id), hasTranscript));
      return 'renewed';
    } catch (error) {
      takeOver(error);
      return [403, 404].includes(definiteFailureStatus(error) ?? 0) ? 'gone' : 'unread';
    }
  }

  function merge(latest: Communication): void {
    // The base has to be read before panel.hold puts the latest record in its place, or typed
    // segments could no longer be told from untouched ones.
    const { corrected: base } = record();
    // Edits are found by position against the old base but carried over by id. If b of a, b, c was
    // typed in, the result has the typed b and the latest a and c, even if someone else changed b
    // too. A typed segment whose id is no longer there is dropped.
    const typed = new Map(
      segments
        .filter((entry, nth) => !sameContent(entry, base[nth]))
        .map((kept) => [kept.id, kept]),
    );
    const merged = checkTranscriptSegments(latest.corrected).map(
      (entry) => typed.get(entry.id) ?? entry,
    );
    segments.splice(0, segments.length, ...merged);
    panel.hold(latest);
  }

  async function save(): Promise<void> {
    if (work.busy.value) return;
    work.success.value = '';
    const { revision: expectedRevision } = record();
    // An open write is checked rather than sent anew, so what was typed after it went out is not
    // part of this request.
    if (write.pending.value) await write.check();
    else await write.submit({ expectedRevision, segments: plain(segments) });
  }

  /** What is typed stays as it is. */
  async function share(): Promise<void> {
    // Taken before the question, so the request does what the user was asked about, and isDone can
    // compare the renewed record with the state before.
    const { customerTeam, expiresAt } = record();
    const question = customerTeam
      ? '确认撤销分享？其他人将不能继续访问此来源及分析。'
      : '确认分享到当前客户的有权成员？对方仍需同租户客户访问权限，不能修改您的原文。';
    await change(question, {
      danger: customerTeam,
      failed: '分享范围更新未能核对，请刷新原记录。',
      isDone: () => record().customerTeam !== customerTeam,
      async send(revision) {
        // Withdrawing clears the end date; sharing passes on the one the record has.
        const until = customerTeam ? null : expiresAt;
        const shared = shareCommunicationApi(id, revision, !customerTeam, until);
        // Goes to the panel directly and not through the local hold, which would replace the typed
        // segments.
        panel.hold(await answered(shared, hasTranscript));
      },
    });
  }

  function revoke(): Promise<void> {
    return giveUp('确认撤销本来源采集授权？原文、分享及基于该来源的分析将不可继续读取。', {
      failed: '撤销结果待核对，请刷新原列表；不要重新导入原来源。',
      send: revokeSourceAuthorizationApi,
    });
  }

  function remove(): Promise<void> {
    return giveUp('确定删除此沟通？正文和音频将不再可访问。', {
      failed: '删除未能确认，请刷新核对原记录。',
      send: deleteCommunicationApi,
    });
  }

  /** Its words may live on elsewhere: the question says where. */
  async function giveUp(
    question: string,
    step: { failed: string; send: (id: string, revision: number) => Promise<unknown> },
  ): Promise<void> {
    if (work.busy.value) return;
    // A follow-up may have been written from it since it was opened.
    let found: Renewed = 'unread';
    // Renewing catches its own failures and reports them as a result. With 'unread' the question
    // is still asked, on the record as it was last held.
    await work.run(async () => (found = await renew()));
    if (isGone(found)) return panel.forget();
    const kept = quoteLinks(record(), router);
    await change(kept.length > 0 ? `${question}以下内容仍保留其中的文字，请另行核对：` : question, {
      danger: true,
      links: kept,
      failed: step.failed,
      // The panel forgets the communication once the service has agreed; a rejected call skips
      // this and reaches the failure handler of change.
      send: (revision) => step.send(id, revision).then(panel.forget),
    });
  }

  // Asks, sends, and settles what a failure meant. The step is tested for being busy on both sides
  // of the question, as other work may start while the dialog is open.
  async function change(
    question: string,
    step: {
      danger: boolean;
      failed: string;
      /** In the record as it is now; unless told, once that is gone */
      isDone?: () => boolean;
      links?: Question['links'];
      send: (revision: number) => Promise<unknown>;
    },
  ): Promise<void> {
    const { danger, links = [] } = step;
    const look = { danger, links };
    if (work.busy.value || !(await confirm(question, look))) return;
    if (work.busy.value) return;
    work.success.value = '';
    await work.run(
      () => step.send(record().revision),
      async (error) => {
        work.failure.value = openOr(step.failed)(error);
        const refused = definiteFailureStatus(error);
        // Other definite refusals, such as a 400, end here with their message. A 404, a 409 or an
        // unknown outcome calls for another look at the record.
        if (refused !== undefined && refused !== 404 && refused !== 409) return;
        // The next try is made on what it is now, and none on what is gone.
        const now = await renew();
        if (now === 'gone') panel.forget();
        const done = now === 'gone' || (now === 'renewed' && step.isDone?.());
        // The message goes only if the outcome was unknown and the record shows that the change
        // took place. Say an answer to sharing got lost and the renewed record is shared: it
        // worked. After a 409 the message stays, even if the record now looks as wished.
        if (refused === undefined && done) work.failure.value = '';
      },
    );
  }

  /** What is said in one segment of a recording */
  async function play(chunk: number): Promise<void> {
    await hearing.start(
      async (isCurrent) => {
        const heard = await communicationAudioApi(id, chunk);
        // Size and type are checked before the sound is shown, and a late answer does not replace
        // the segment asked for since.
        const fits = heard instanceof Blob && heard.size <= LARGEST_SOUND;
        if (!fits || !heard.type.startsWith('audio/')) throw new Error('No sound was answered');
        if (isCurrent()) sound.show(heard, heard.type);
      },
      (error) => {
        work.failure.value = failingWith('该段原音已到期或不可访问。')(error);
      },
    );
  }
}

/**
 * A function because TypeScript still takes found for 'unread' after the closure has assigned it,
 * and would reject a direct comparison with 'gone'.
 */
const isGone = (found: Renewed) => found === 'gone';
/**
 * Copies each entry, so a pending write holds plain objects that later typing does not reach.
 */
const plain = (segments: readonly TranscriptSegment[]) => segments.map((entry) => ({ ...entry }));
