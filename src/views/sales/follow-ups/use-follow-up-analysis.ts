/*
 * Holds what an AI analysis of the chosen record needs: the reference it is about, an optional
 * file of one follow-up, and whether advice may go into the form. Advice comes in through fill as
 * a draft and is not saved here. Subject, form and work belong to the caller and are read at the
 * time of use, while attachment and requirementsOpen are state of its own that clear resets.
 */
import { computed, ref, shallowRef } from 'vue';

import { isManagedAiPurposeAvailable } from '@/api/agent/managed-ai';
import type { ManagedAiPurpose, ManagedAiReferenceType } from '@/api/agent/managed-ai';
import type { RecordFile } from '@/api/record-files';
import type {
  ActivityType,
  FollowUpRecord,
  FollowUpSubject,
  FollowUpSubjectType,
} from '@/api/sales/follow-up-operations';
import { askToDrop } from '@/components/desktop/confirm';
import { useDelayedBusy } from '@/components/state';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import type { PageWork } from '@/records/desktop/use-page-work';

import type { FollowUpForm } from './follow-up-form';
import type { FollowUpTimeline } from './use-follow-up-timeline';

/**
 * Exhaustive by its type: a new subject type fails to compile until it has a purpose.
 */
const PURPOSES: Readonly<Record<FollowUpSubjectType, ManagedAiPurpose>> = {
  CUSTOMER: 'CUSTOMER_FOLLOWUP_ANALYSIS',
  LEAD: 'LEAD_FOLLOWUP_ANALYSIS',
  OPPORTUNITY: 'OPPORTUNITY_REVIEW',
};

/** What the service makes of a record's follow-ups: advice for the next one, and its requirements. */
export function useFollowUpAnalysis(options: {
  chooseActivity: (activity: ActivityType) => unknown;
  form: FollowUpForm;
  subject: () => FollowUpSubject | undefined;
  timeline: FollowUpTimeline;
  work: PageWork;
  writable: () => boolean;
}) {
  const { form, subject, timeline, work, writable } = options;
  /** A file of a follow-up that is analysed with it */
  const attachment = shallowRef<{ file: RecordFile; followUpId: string }>();
  const requirementsOpen = ref(false);
  /** Offers come and go only with what takes a while. */
  const slow = useDelayedBusy(work.busy);

  const about = computed(() => {
    const record = subject();
    if (!record) return undefined;
    const { file, followUpId } = attachment.value ?? {};
    // Empty parts are left out of the reference: record s1 alone gives 's1', and with file a3 of
    // follow-up f2 it gives 's1:f2:a3'.
    return {
      purpose: PURPOSES[record.subjectType],
      referenceId: [record.subjectId, followUpId, file?.id].filter(Boolean).join(':'),
      referenceType: record.subjectType.toLowerCase() as ManagedAiReferenceType,
    };
  });

  return {
    about,
    attachment,
    clear,
    fill,
    fillable: computed(() => writable() && !slow.value),
    // An untouched form gives way without a question; otherwise the user's answer decides. fill
    // itself does not ask.
    mayFill: async () =>
      !form.dirty.value ||
      askToDrop('替换当前未保存的跟进草稿？', 'AI建议只填入草稿，核对并确认后才会保存。'),
    offersRequirements: computed(
      () =>
        subject()?.subjectType === 'CUSTOMER' &&
        isManagedAiPurposeAvailable(
          navigationSnapshot.value,
          'REQUIREMENTS_CONFIRMATION',
          'customer',
        ),
    ),
    openRequirements,
    requirementsOpen,
    takesFileOf,
    /** Changes with every follow-up that is written, deleted or restored */
    version: computed(() =>
      timeline.followUps.value
        .map(
          ({ createdAt, id, lifecycleRevision = 0 }) => `${id}:${createdAt}:${lifecycleRevision}`,
        )
        .join('|'),
    ),
  };

  function fill(advice: string): void {
    // Checked against the immediate busy state, not the delayed one behind fillable: the offer may
    // still be in sight when a task has just begun.
    if (!writable() || work.busy.value) return;
    // Replaces the whole content, which is why mayFill has to be asked first.
    form.fields.content = `跟进建议（待执行）：\n${advice}`;
    // What becomes of a call stays one.
    if (!form.source.value) void options.chooseActivity('NOTE');
    work.tell('已填入建议草稿，请核对内容；不要将计划写成已发生的跟进。');
  }

  /** Files of what a customer was as a lead belong to another record. */
  function takesFileOf({ subjectId }: FollowUpRecord): boolean {
    // With no record chosen both are undefined, and the answer is no.
    const { purpose, referenceType } = about.value ?? {};
    return (
      writable() &&
      subjectId === subject()?.subjectId &&
      purpose !== undefined &&
      referenceType !== undefined &&
      isManagedAiPurposeAvailable(navigationSnapshot.value, purpose, referenceType)
    );
  }

  async function openRequirements(): Promise<void> {
    // While other work runs the call does nothing; otherwise the panel opens once panelsReady has
    // resolved to true.
    if (!work.busy.value && (await work.panelsReady())) requirementsOpen.value = true;
  }

  function clear(): void {
    attachment.value = undefined;
    requirementsOpen.value = false;
  }
}
