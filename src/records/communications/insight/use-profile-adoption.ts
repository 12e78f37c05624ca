/*
 * Writes a fact from the analysis into the customer's profile after the user confirms it, or
 * revokes a profile field. Both writes name the revision they were based on and share the panel's
 * step, so they do not run beside its other work. Whether saved or refused, the profile is read
 * again, because the next write needs the current revision.
 */
import {
  adoptProfileFactApi,
  intentProfileFieldLabel,
  profileFieldRevision,
  revokeProfileFieldApi,
} from '@/api/agent/intelligence';
import type { FactAdoptionWrite, IntentProfileValue } from '@/api/agent/intelligence';
import { openOr } from '@/api/failures/write-outcome';
import { useScopedConfirmation } from '@/components/desktop/use-scoped-confirmation';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { usePendingWrite } from '@/records/writes/use-pending-write';

import type { InsightPanel } from './use-communication-insight';

type FactAdoption = Omit<FactAdoptionWrite, 'humanConfirmed'>;

interface FieldRevocation {
  expectedRevision: number;
  field: string;
}

/** A person confirms what the analysis found out about the customer, or takes it back. */
export function useProfileAdoption(panel: InsightPanel) {
  const { customerId, insight, notice, profile, readProfile, step } = panel;
  const { busy, failure } = step;
  const { confirm } = useScopedConfirmation();

  const adoption = usePendingWrite<FactAdoption, unknown>({
    describe: openOr(
      '采纳结果待核对；原编号会保留，字段版本冲突时请比较后重新确认。',
      '采纳未完成，请比较当前画像后重新确认。',
    ),
    // Somebody else was faster: the next try is made on what they confirmed.
    onRefused: renew,
    onSaved: renew,
    // `adopt` does not supply the request id; the pending write adds it, and the service is
    // addressed with it.
    send: ({ candidateIndex, expectedRevision, insightId, requestId }) =>
      adoptProfileFactApi(requestId, insightId, candidateIndex, expectedRevision),
    step,
  });
  const revocation = usePendingWrite<FieldRevocation, unknown>({
    describe: openOr('撤销结果未能核对，请刷新资料。', '撤销未完成。'),
    onRefused: renew,
    onSaved: renew,
    send: ({ expectedRevision, field, requestId }) =>
      revokeProfileFieldApi(customerId, field, requestId, expectedRevision),
    step,
  });
  useUnsavedSection(
    () => adoption.pending.value !== undefined || revocation.pending.value !== undefined,
  );

  return { adopt, revoke };

  async function renew(): Promise<void> {
    // With the profile undefined, `adopt` stops early, so no fact is confirmed against values or
    // revisions that may be outdated.
    await readProfile().catch(() => {
      profile.value = undefined;
      notice.value = '画像暂未读到，请核对当前分析后再采纳。';
    });
  }

  async function adopt(candidateIndex: number): Promise<void> {
    const { value: shown } = insight;
    const fact = shown?.analysis?.facts[candidateIndex];
    // The profile must be loaded, since both the old value in the question and the expected
    // revision come from it.
    if (!shown?.canAdopt || !fact || !profile.value || busy.value) return;
    const label = intentProfileFieldLabel(fact.field);
    const now = profile.value.values.find(({ field }) => field === fact.field)?.value ?? '未确认';
    const agreed = await confirm(
      `确认将“${label}”由“${now}”改为“${fact.value}”？请先核对引用原话。`,
    );
    // Checked again because another step may have begun while the question was open.
    if (!agreed || busy.value) return;
    const { value: open } = adoption.pending;
    // Three cases: with no open request a new one is sent; the same candidate of the same analysis
    // is looked up again; any other candidate has to wait until the open one is settled.
    if (!open) {
      const expectedRevision = profileFieldRevision(profile.value, fact.field);
      await adoption.submit({ candidateIndex, expectedRevision, insightId: shown.id });
    } else if (open.candidateIndex === candidateIndex && open.insightId === shown.id) {
      await adoption.check();
    } else failure.value = '上次采纳结果待核对，请先刷新确认。';
  }

  async function revoke({ field, revision }: IntentProfileValue): Promise<void> {
    const agreed = await confirm('确认撤销此画像字段？历史分析仍保留，旧采纳请求不能覆盖新版本。', {
      danger: true,
    });
    if (!agreed || busy.value) return;
    // A repeated revocation of the same field checks the open request instead of sending another.
    if (revocation.pending.value?.field === field) await revocation.check();
    else await revocation.submit({ expectedRevision: revision, field });
  }
}
