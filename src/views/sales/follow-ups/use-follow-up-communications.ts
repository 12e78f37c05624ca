import { computed, onDeactivated, ref, shallowRef, watch } from 'vue';

import type { CommunicationRow } from '@/api/channels/communications';
import { failingWith } from '@/api/failures/failure-text';
import { getCustomerRecordApi } from '@/api/sales/customer-records';
import type { ActivityType, FollowUpSubject } from '@/api/sales/follow-up-operations';
import { askToDrop } from '@/components/desktop/confirm';
import { onReturn } from '@/framework/kept-page';
import type {
  CommunicationDraft,
  CommunicationListing,
  CommunicationsPanel,
} from '@/records/communications/communications-panel';
import { useStep } from '@/records/use-step';

import type { FollowUpForm } from './follow-up-form';

const describe = failingWith(
  '客户沟通权限暂未核对，可继续查看仍有权读取的跟进；请稍后刷新对象范围。',
);
const CUT_TEXT = '沟通文本较长，跟进内容只取了前4000字；请核对并精简，全文见沟通原文。';
const REPLACE_TEXT = '沟通文本已就绪。请核对原文，选择是否替换已编辑的跟进内容。';

/** What was said to the chosen customer, beside what was written about them. */
export function useFollowUpCommunications(options: {
  form: FollowUpForm;
  subject: () => FollowUpSubject | undefined;
  writable: () => boolean;
}) {
  const { form, subject, writable } = options;
  const panel = shallowRef<CommunicationsPanel>();
  const rows = shallowRef<readonly CommunicationRow[]>([]);
  /** Whether the user may write communications of the customer; none while nobody knows */
  const right = shallowRef<{ canWrite: boolean }>();
  const notice = ref('');
  const away = ref(false);
  /** Raised with what is dropped */
  const rounds = ref(0);
  const { start, stop } = useStep({ describe });

  const customerId = computed(() => {
    const chosen = subject();
    return chosen?.subjectType === 'CUSTOMER' ? chosen.subjectId : '';
  });
  const modeOf = (activity: ActivityType) =>
    writable() && (activity === 'CALL' || activity === 'MESSAGE') ? activity : 'READ';
  const mode = computed(() => modeOf(form.fields.activityType));

  watch(customerId, readRight, { immediate: true });
  // What was said of its text goes with it, also once the follow-up is saved.
  watch(form.source, (source) => {
    if (!source) notice.value = '';
  });
  // Nothing records out of sight; what is only read stays open.
  onDeactivated(() => (away.value = panel.value?.hasUnsaved() ?? true));
  onReturn(() => (away.value = false));

  return {
    busy: computed(() => panel.value?.isBusy() ?? false),
    chooseActivity,
    clear,
    customerId,
    holdsInput: () => panel.value?.hasUnsaved() ?? false,
    list,
    mayFinish,
    mode,
    notice,
    open,
    panel,
    panelKey: computed(() => `${customerId.value} ${mode.value} ${rounds.value}`),
    release,
    right,
    rows,
    shown: computed(() => !away.value && customerId.value !== '' && right.value !== undefined),
    take,
    takeText,
  };

  async function readRight(): Promise<void> {
    stop();
    rows.value = [];
    right.value = undefined;
    notice.value = '';
    const { value: id } = customerId;
    if (!id) return;
    await start(
      async (isCurrent) => {
        const { actions, customer } = await getCustomerRecordApi(id);
        if (isCurrent() && customer.id === id) right.value = { canWrite: actions.edit };
      },
      (error) => {
        notice.value = describe(error);
      },
    );
  }

  /** Everything typed or recorded in the panel is dropped. */
  function clear(): void {
    if (panel.value?.hasUnsaved()) rounds.value += 1;
    notice.value = '';
  }

  function list({ customerId: listed, rows: next }: CommunicationListing): void {
    if (listed === customerId.value) rows.value = next;
  }

  function take(draft: CommunicationDraft | undefined): void {
    if (!form.take(draft)) notice.value = REPLACE_TEXT;
    else tellCut();
  }

  /** Only what was taken over and left as it is lacks its end. */
  function tellCut(): void {
    const { value: source } = form.source;
    notice.value = source?.cut && form.fields.content === source.text ? CUT_TEXT : '';
  }

  /** The notes can be saved although nobody knows when the recording is written down. */
  function release(): void {
    panel.value?.releaseDraft();
    take(undefined);
  }

  function takeText(): void {
    form.takeText();
    tellCut();
  }

  /** Another kind of follow-up takes in other things: the panel begins anew. */
  async function chooseActivity(activity: ActivityType): Promise<void> {
    const changes = modeOf(activity) !== mode.value;
    if (changes && !(await mayDrop('更换跟进方式'))) return;
    form.fields.activityType = activity;
  }

  /** After a follow-up is written, its form begins anew, and what belongs to a call is gone. */
  async function mayFinish(): Promise<boolean> {
    return mode.value === 'READ' || mayDrop('建立跟进记录');
  }

  async function mayDrop(step: string): Promise<boolean> {
    const holds = panel.value?.sectionsHoldInput() ?? false;
    return !holds || askToDrop(`放弃尚未保存的沟通草稿并${step}？`);
  }

  async function open(communicationId: string): Promise<boolean> {
    return (await panel.value?.openFromTimeline(communicationId)) ?? false;
  }
}
