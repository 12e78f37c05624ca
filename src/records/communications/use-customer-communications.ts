import { ref, shallowRef } from 'vue';

import { getCommunicationApi, transcriptionProgressApi } from '@/api/channels/communications';
import type { Communication } from '@/api/channels/communications';
import {
  checkTranscriptSegments,
  isRecording,
  isTranscriptionProgress,
} from '@/api/channels/communication-rules';
import type { TranscriptionProgress } from '@/api/channels/communication-rules';
import { failingWith } from '@/api/failures/failure-text';
import { useScopedConfirmation } from '@/components/desktop/use-scoped-confirmation';
import { provideUnsavedSections, useUnsavedSection } from '@/components/desktop/unsaved-sections';

import { useCommunicationWork } from './communication-work';
import type { CommunicationDraft, CommunicationListing } from './communications-panel';
import { useCommunicationList } from './use-communication-list';

export type CustomerCommunications = ReturnType<typeof useCustomerCommunications>;

const MOST_LETTERS = 4000;

/** The communications of one customer, and the one that is open. */
export function useCustomerCommunications(options: {
  customerId: string;
  /** What a follow-up was written from when the panel was last there */
  draftId?: string | undefined;
  onDraft: (draft: CommunicationDraft | undefined) => void;
  onListing: (listing: CommunicationListing) => void;
}) {
  const { customerId, onDraft, onListing } = options;
  const list = useCommunicationList(customerId, (rows) => onListing({ customerId, rows }));
  const work = useCommunicationWork(failingWith('该沟通已变化、到期或无权访问，请刷新列表。'));
  const record = shallowRef<Communication>();
  const progress = shallowRef<TranscriptionProgress>();
  /** What a follow-up is written from, for as long as the panel is there */
  const draftId = ref(options.draftId ?? '');
  /** Raised when a new communication that was not taken in yet is dropped */
  const intakes = ref(0);
  const { confirm } = useScopedConfirmation();

  const sectionsHoldInput = provideUnsavedSections();
  const hasUnsaved = () => draftId.value !== '' || sectionsHoldInput();
  useUnsavedSection(hasUnsaved);
  void list.load();

  return {
    close,
    confirm,
    customerId,
    draftId,
    forget,
    hasUnsaved,
    hold,
    intakes,
    list,
    openByUser,
    progress,
    receive,
    record,
    releaseDraft,
    sectionsHoldInput,
    startDraft,
    work,
  };

  /** What was told before belongs to something else. */
  function openByUser(id: string): Promise<boolean> {
    if (!work.busy.value) work.success.value = '';
    return open(id);
  }

  /** True once it is open. Whatever is typed in the panel goes only with the user's leave. */
  async function open(id: string): Promise<boolean> {
    if (work.busy.value || !(await mayDrop()) || work.busy.value) return false;
    intakes.value += 1;
    return read(id);
  }

  async function mayDrop(): Promise<boolean> {
    const question = '放弃尚未保存的沟通草稿并打开另一条记录？';
    return !sectionsHoldInput() || confirm(question, { autoFocusButton: 'cancel' });
  }

  async function read(id: string): Promise<boolean> {
    close();
    await work.start(async (isCurrent) => {
      const found = await getCommunicationApi(id);
      checkTranscriptSegments(found.corrected);
      if (found.id !== id) throw new Error('Another communication was answered');
      if (!isCurrent()) return;
      hold(found);
      if (!isRecording(found)) return;
      const known = await transcriptionProgressApi(id);
      if (isCurrent() && isTranscriptionProgress(known)) progress.value = known;
    });
    return record.value?.id === id;
  }

  function close(): void {
    record.value = undefined;
    progress.value = undefined;
  }

  /** As it is now */
  function hold(next: Communication): void {
    record.value = next;
    if (next.id !== draftId.value) return;
    const { corrected, id, revision, status } = next;
    const ready = status === 'READY' || status === 'REVIEWABLE';
    const text = ready ? textOf(corrected) : '';
    const cut = text.length > MOST_LETTERS;
    onDraft({ cut, id, ready, revision, text: text.slice(0, MOST_LETTERS) });
  }

  function startDraft(id: string): void {
    draftId.value = id;
  }

  /** The follow-up is written without a communication. */
  function releaseDraft(): void {
    draftId.value = '';
    onDraft(undefined);
  }

  /** The open one is gone from the service, and with it what was written from it. */
  function forget(): void {
    const isDraft = record.value?.id === draftId.value;
    close();
    if (isDraft) releaseDraft();
    void list.load();
  }

  /** A new one stands in the list; it opens unless that drops what the user keeps. */
  async function receive(id?: string): Promise<void> {
    await list.load(0);
    if (id) await open(id);
  }
}

/** What is left of it after proofreading */
const textOf = (segments: Communication['corrected']): string =>
  segments
    .map(({ text }) => text)
    .filter((text) => text.trim())
    .join('\n');
