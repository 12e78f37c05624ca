/*
 * Brings a communication in from one of two sources, a linked conversation or a group file, and
 * hands the result to onReceived. Reading the conversations runs in a step of its own, while
 * choosing a file and sending share the other, which is the one that locks the form. A request
 * whose outcome is unknown stays pending, and submit then checks that request before a new one can
 * go out. Consent is needed for each submit and is withdrawn once an import is saved or another
 * file is read.
 */
import { computed, ref, shallowRef } from 'vue';

import { answered } from '@/api/failures/answered';
import {
  importConversationCommunicationApi,
  importGroupCommunicationApi,
  linkedConversationsApi,
} from '@/api/channels/communications';
import type {
  Communication,
  ConversationImport,
  LinkedConversation,
} from '@/api/channels/communications';
import {
  groupCommunicationTemplate,
  parseGroupCommunicationFile,
  GROUP_EXPIRED_TEXT,
  isGroupExpired,
} from '@/api/channels/group-communication';
import type { GroupCommunicationFile } from '@/api/channels/group-communication';
import { failingWith } from '@/api/failures/failure-text';
import { openOr } from '@/api/failures/write-outcome';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

type Limit = ConversationImport['messageLimit'];
type ImportKind = 'conversation' | 'group';

/** One of the two sources, as it was chosen when it first went out */
interface Import {
  /**
   * One of conversationId and file is set, and send tells the source by whether there is a file.
   * The limit travels with both but is used for a conversation alone.
   */
  conversationId?: string;
  file?: GroupCommunicationFile;
  messageLimit: Limit;
}

/**
 * Compared with File.size, so it counts bytes, not letters.
 */
const LARGEST_FILE = 800_000;
const NO_CONVERSATIONS = '当前无可读取的已关联企微会话，或来源权限尚不可用；可到渠道沟通台核对。';

/** Takes over what a linked conversation or an authorised group file holds. */
export function useCommunicationImport(options: {
  customerId: string;
  followUpDraft: boolean;
  onReceived: (communication: Communication) => void;
}) {
  const { customerId, followUpDraft, onReceived } = options;
  const conversations = shallowRef<readonly LinkedConversation[]>([]);
  const conversationId = ref('');
  const messageLimit = ref<Limit>(10);
  const file = shallowRef<GroupCommunicationFile>();
  const consent = ref(false);
  const reads = useStep({ describe: failingWith(NO_CONVERSATIONS) });
  const step = useStep({ describe: String });

  const write = usePendingWrite<Import, Communication>({
    describe: openOr('原接收未确认。请核对权限和来源，再用原按钮恢复；不会新建请求编号。'),
    // The file and the consent go, so the next import needs both anew. The chosen conversation and
    // the limit stay.
    onSaved(communication) {
      consent.value = false;
      file.value = undefined;
      onReceived(communication);
    },
    // All that goes out comes from the pending import and not from the form, so a choice changed
    // meanwhile does not alter a repeated request. An answer without a string as its id does not
    // count as a saved communication.
    send: ({ conversationId: chosen = '', file: group, messageLimit: limit, requestId }) =>
      answered(
        group
          ? importGroupCommunicationApi(requestId, customerId, group, followUpDraft)
          : importConversationCommunicationApi(requestId, customerId, chosen, limit, followUpDraft),
        ({ id }) => typeof id === 'string',
      ),
    step,
  });
  const { pending, unconfirmed } = write;
  /** Its outcome is unknown, and its own button finds out. */
  const openKind = computed((): ImportKind | undefined => {
    if (!unconfirmed.value) return undefined;
    return pending.value?.file ? 'group' : 'conversation';
  });

  useUnsavedSection(() => pending.value !== undefined || file.value !== undefined);

  return {
    busy: step.busy,
    choose,
    consent,
    conversationId,
    conversations,
    downloadGroupCommunicationTemplate,
    failure: computed(() => step.failure.value || reads.failure.value),
    file,
    locked: computed(() => step.busy.value || pending.value !== undefined),
    messageLimit,
    openKind,
    readConversations,
    submit,
  };

  async function readConversations(): Promise<void> {
    await reads.start(async (isCurrent) => {
      const answer = await answered(linkedConversationsApi(customerId), Array.isArray);
      // The list is left alone when a later reading has taken over.
      if (!isCurrent()) return;
      conversations.value = answer;
      if (answer.length === 0) reads.failure.value = NO_CONVERSATIONS;
    });
  }

  async function choose(chosen: File): Promise<void> {
    // Reading the file takes time, and another may be chosen meanwhile. Both the normal path and
    // the catch ask isCurrent before they touch the form.
    const isCurrent = step.visit();
    try {
      // Size and name are looked at first, so a file that is too large is never read into memory.
      const fits = chosen.size <= LARGEST_FILE && /\.json$/i.test(chosen.name);
      const read = fits ? parseGroupCommunicationFile(await chosen.text()) : undefined;
      if (!isCurrent()) return;
      if (!read) throw new Error('Another kind of file');
      file.value = read;
      // It is given for the file that was chosen.
      consent.value = false;
      // The service decides, by its own clock.
      step.failure.value = isGroupExpired(read, Date.now()) ? GROUP_EXPIRED_TEXT : '';
    } catch {
      if (!isCurrent()) return;
      // A file that fails also removes the one chosen before it; otherwise the form would show a
      // failure and still send the older file.
      file.value = undefined;
      step.failure.value =
        '群文件未通过格式核对，请使用本页模板；不接受任意群文件或伪造时间、置信度。';
    }
  }

  async function submit(kind: ImportKind): Promise<void> {
    if (step.busy.value || !consent.value) return;
    // With a group import open, a submit for a conversation stops here. Checking the open one
    // under the other button would confirm something else than the user asked for.
    if (openKind.value && openKind.value !== kind) {
      step.failure.value = '请先恢复原接收请求，勿切换来源。';
      return;
    }
    // The object has a single key, so the test below asks just for the source in question: {
    // conversationId: '' } fails it and nothing is sent, whatever file is held.
    const chosen =
      kind === 'group' ? { file: file.value } : { conversationId: conversationId.value };
    if (openKind.value) await write.check();
    else if (Object.values(chosen).every(Boolean)) {
      await write.submit({ ...chosen, messageLimit: messageLimit.value });
    }
  }

  function downloadGroupCommunicationTemplate(): void {
    const template = new Blob([groupCommunicationTemplate()], { type: 'application/json' });
    saveDownloadedFile(template, '授权群沟通导入模板.json');
  }
}
