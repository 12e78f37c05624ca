/*
 * Merges the opened customer into a chosen target in two steps: loadPreview asks the service what
 * the merge would do, and merge sends it once that preview is executable, confirmed and given a
 * reason. Changing the target or the reason drops the preview and the confirmation at once, so
 * both have to be repeated. The write goes through the shared runner, whose running flag the
 * preview also takes.
 */
import { computed, reactive, shallowRef, watch } from 'vue';

import type { CustomerRights } from '@/api/sales/customer-access';
import { describeCustomerOperationFailure } from '@/api/sales/customer-operation-failure';
import { previewCustomerMergeApi } from '@/api/sales/customer-operations';
import type { CustomerMergePreview } from '@/api/sales/customer-operations';
import { mergeTargetOptions } from '@/api/sales/customer-rules';
import { createTurns } from '@/shared/late-answers';

import { isReasonGiven } from './operation-rules';
import type { CustomerWorkspace } from './use-customer-workspace';
import type { OperationRunner } from './use-operation-runner';

/** The customer that the open one is merged into; only what was previewed can be confirmed. */
export function useOperationMerge(options: {
  rights: () => CustomerRights;
  runner: OperationRunner;
  workspace: CustomerWorkspace;
}) {
  const { rights, runner, workspace } = options;
  const previews = createTurns();
  const inputs = reactive({ confirmed: false, reason: '', targetId: '' });
  const preview = shallowRef<CustomerMergePreview>();
  /** The latest merge that was known then: after another one the same words ask for a new merge. */
  let since = '';

  const source = computed(() => workspace.opened.value?.customer);
  const targets = computed(() =>
    mergeTargetOptions(workspace.customers.value.filter(({ id }) => id !== source.value?.id)),
  );
  // The reason counts after trimming and needs two characters: ' a ' is too short, ' ab ' is
  // enough.
  const ready = computed(
    () => preview.value?.executable === true && inputs.confirmed && isReasonGiven(inputs.reason),
  );

  // A preview and its confirmation hold for one target and one reason.
  watch(() => [inputs.targetId, inputs.reason], dropPreview, { flush: 'sync' });

  return { dropPreview, inputs, loadPreview, merge, preview, ready, reset, targets };

  function dropPreview() {
    // Ends the turn of a preview still on its way, so that its late answer is not put back.
    previews.end();
    preview.value = undefined;
    inputs.confirmed = false;
  }

  function reset() {
    Object.assign(inputs, { reason: '', targetId: '' });
    // Needed although the watcher drops previews too: it stays quiet when both fields were already
    // empty.
    dropPreview();
  }

  async function loadPreview() {
    const { targetId } = inputs;
    const sourceId = source.value?.id;
    const known = targets.value.some(({ value }) => value === targetId);
    if (runner.busy.value || !sourceId || !rights().merge || !known) return;
    const isCurrent = workspace.isCurrent();
    // Comes before begin, because dropPreview ends the current turn.
    dropPreview();
    const isLatest = previews.begin();
    // Makes the runner busy, so no write starts during the preview; the finally block frees it on
    // success, failure and a stale answer alike.
    runner.running.value = 'preview';
    workspace.failure.value = '';
    try {
      const answer = await previewCustomerMergeApi({
        sourceCustomerId: sourceId,
        targetCustomerId: targetId,
      });
      // The first check fails after the page loaded again or moved on, the second after the target
      // or the reason changed.
      if (!isCurrent() || !isLatest()) return;
      preview.value = answer;
      // Taken with the preview and not at the time of merging, so a repeated attempt from the same
      // preview carries the same mark.
      since = (workspace.merges.value ?? []).reduce(
        (latest, { mergedAt }) => (mergedAt > latest ? mergedAt : latest),
        '',
      );
    } catch (error) {
      if (isCurrent()) workspace.failure.value = describeCustomerOperationFailure(error);
    } finally {
      runner.running.value = '';
    }
  }

  async function merge() {
    const seen = preview.value;
    if (!seen || !ready.value || !rights().merge) return;
    const { sourceCustomerId: customerId, targetCustomerId } = seen;
    // The preview must still be about the opened customer and the selected target.
    if (customerId !== source.value?.id || targetCustomerId !== inputs.targetId) return;
    const reason = inputs.reason.trim();
    const change = { customerId, kind: 'merge' as const, reason, since, targetCustomerId };
    await runner.change(change, () => {
      // The source is merged away, so the reload after this has to open the target.
      workspace.chosenId.value = targetCustomerId;
      reset();
    });
  }
}
