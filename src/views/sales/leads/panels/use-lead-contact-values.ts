/*
 * Holds the contact values of one lead in masked form and edits or reveals them through a dialog
 * whose kind stands in mode. A change of lead id drops what is held and loads again. The dialog
 * goes from open to confirm, which needs loaded values and hands their updatedAt to save as the
 * expected version. When the outcome of a save is unclear, stale locks confirm until check or load
 * has read the values anew.
 */
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue';

import {
  getLeadContactValuesApi,
  revealLeadContactValuesApi,
  updateLeadContactValuesApi,
} from '@/api/sales/lead-files';
import type { LeadContactValues } from '@/api/sales/lead-files';
import { describeMarketingFailure } from '@/api/sales/marketing-rules';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { LOOK_TEXT } from '@/records/writes/open-outcome';
import { useStep } from '@/records/use-step';

/** Null leaves a stored value as it is, the empty text clears it. */
interface ContactInputs {
  email: null | string;
  mobile: null | string;
  purpose: string;
}

/**
 * Built anew for each use: reactive writes through to the object it wraps, so a shared constant
 * would take on the typed text and could no longer clear it.
 */
const emptyInputs = (): ContactInputs => ({ email: null, mobile: null, purpose: '' });

/** The protected values of one lead. Plain ones last as long as the dialog that asked for them. */
export function useLeadContactValues(options: { leadId: () => string; onSaved: () => void }) {
  const values = shallowRef<LeadContactValues>();
  const { busy, failure, run, start, stop } = useStep({ describe: describeMarketingFailure });
  /** After a change that may have been made: what is shown may be outdated, so it is read again first. */
  const stale = ref(false);
  const mode = ref<'' | 'edit' | 'reveal'>('');
  const inputs = reactive(emptyInputs());
  // Once set, confirm returns early, so the same purpose is not sent a second time while the plain
  // values are in view.
  const revealed = shallowRef<Record<string, string>>();
  /** What came of a change whose outcome was open */
  const checked = ref('');

  const locked = computed(() => busy.value || stale.value);
  // In edit mode one of the two values must differ from null. An email of '' with a null mobile
  // and a purpose is complete, since '' asks for clearing; a purpose of blanks is not.
  const complete = computed(
    () =>
      inputs.purpose.trim() !== '' &&
      (mode.value === 'reveal' || inputs.email !== null || inputs.mobile !== null),
  );

  watch(
    options.leadId,
    () => {
      // reset calls stop, so it has to run before load begins its own step.
      reset();
      void load();
    },
    { immediate: true },
  );
  onScopeDispose(reset);

  return {
    busy,
    check,
    checked,
    close,
    complete,
    confirm,
    failure,
    inputs,
    load,
    locked,
    mode,
    open,
    revealed,
    stale,
    values,
  };

  async function load(): Promise<void> {
    values.value = undefined;
    await start(async (isCurrent) => {
      const answer = await getLeadContactValuesApi(options.leadId());
      if (!isCurrent()) return;
      values.value = answer;
      // Set after a successful read only, so a failed load leaves the lock in place.
      stale.value = false;
    });
  }

  function open(next: 'edit' | 'reveal'): void {
    failure.value = '';
    checked.value = '';
    mode.value = next;
  }

  function close(): void {
    if (!busy.value) clearDialog();
  }

  async function confirm(): Promise<void> {
    if (!values.value || locked.value || revealed.value || !complete.value) return;
    // Taken before the request, so that save sends the version the user was looking at.
    const { updatedAt } = values.value;
    checked.value = '';
    // No failure handler is passed here: a failed reveal neither sets stale nor calls renew.
    if (mode.value === 'reveal') return void (await run(reveal));
    await run(
      (isCurrent) => save(isCurrent, updatedAt),
      async (error) => {
        const status = definiteFailureStatus(error);
        failure.value = describeMarketingFailure(error);
        // Without a definite status the change may have been made, so further saves are locked. A
        // 409 is a definite refusal, and fetching the newer version is enough to try again.
        if (status === undefined) {
          stale.value = true;
          failure.value += LOOK_TEXT;
        } else if (status === 409) {
          await renew();
        }
      },
    );
  }

  /** After an open outcome: the values as they are now, beside what was typed. */
  async function check(): Promise<void> {
    // Kept from before the read to tell whether the save arrived: 'T1' before and 'T1' now means
    // nothing was saved, 'T2' now means the values have changed since.
    const before = values.value?.updatedAt;
    await run(async (isCurrent) => {
      const answer = await getLeadContactValuesApi(options.leadId());
      if (!isCurrent()) return;
      values.value = answer;
      stale.value = false;
      const { emailMask, mobileMask, updatedAt } = answer;
      checked.value =
        updatedAt === before
          ? '已核对：没有保存。填写的内容仍在，可以再次提交。'
          : `已核对：资料已更新，现在手机号为${mobileMask || '空'}、邮箱为${emailMask || '空'}。填写的内容仍在，请核对后再决定是否提交。`;
    });
  }

  /** The inputs stay, for the state that the values are in now. */
  async function renew(): Promise<void> {
    const leadId = options.leadId();
    // A failed read is swallowed, so the message about the refused save stays in view.
    const answer = await getLeadContactValuesApi(leadId).catch(() => undefined);
    // No isCurrent is at hand here, so the lead id and the open dialog are compared instead. The
    // new updatedAt is what the next confirm sends.
    if (answer && leadId === options.leadId() && mode.value) values.value = answer;
  }

  async function reveal(isCurrent: () => boolean): Promise<void> {
    const { fields } = await revealLeadContactValuesApi(options.leadId(), inputs.purpose);
    if (isCurrent()) revealed.value = fields;
  }

  async function save(isCurrent: () => boolean, updatedAt: string): Promise<void> {
    const { email, mobile, purpose } = inputs;
    const leadId = options.leadId();
    const answer = await updateLeadContactValuesApi(leadId, mobile, email, purpose, updatedAt);
    if (!isCurrent()) return;
    values.value = answer;
    clearDialog();
    options.onSaved();
  }

  function clearDialog(): void {
    mode.value = '';
    revealed.value = undefined;
    Object.assign(inputs, emptyInputs());
  }

  // Uses clearDialog rather than close, which does nothing while a step is busy.
  function reset(): void {
    stop();
    clearDialog();
    values.value = undefined;
    stale.value = false;
  }
}
