/*
 * Loads and offers what the identity dialogs let the user choose. prepare empties the dialog's
 * choices and reads the one list that the action needs; search and readTarget serve the merge. The
 * lists are read in the caller's step and the chosen target in a step of its own, but both report
 * to the same failure text. Answers are stored only while they are current, so a slow one can't
 * replace a newer one.
 */
import { computed, ref, shallowRef } from 'vue';

import { answered } from '@/api/failures/answered';
import { channelPlatformLabel } from '@/api/channels/channel-labels';
import {
  conversationAgentsApi,
  conversationCommunicationApi,
  identityTargetsApi,
} from '@/api/channels/manual-communication';
import type {
  ConversationAgent,
  ConversationCommunication,
  IdentityAction,
  IdentityTarget,
} from '@/api/channels/manual-communication';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import type { CustomerAccount } from '@/api/sales/customer-access';
import { listAccountsApi } from '@/api/sales/customer-operations';
import { describeChannelRead } from '@/records/channels/channel-failures';
import { useStep } from '@/records/use-step';
import type { Step } from '@/records/use-step';

/** What can be chosen in the dialogs: agents, customers, and conversations of the same person. */
export function useIdentityChoices(
  conversationId: string,
  step: Step,
  record: () => ConversationCommunication | undefined,
) {
  const agents = shallowRef<readonly ConversationAgent[]>([]);
  // Undefined until first read, unlike an empty list. clear leaves it alone, because the panel
  // takes the linked customer's name from it, also with no dialog open.
  const customers = shallowRef<readonly CustomerAccount[]>();
  const targets = shallowRef<readonly IdentityTarget[]>([]);
  /** The chosen one, as it is now. */
  const target = shallowRef<ConversationCommunication>();
  const keyword = ref('');
  // Kept apart from the caller's step so that choosing another target can overtake the read of the
  // previous one.
  const targetReads = useStep({ describe: describeChannelRead, failure: step.failure });

  return {
    agentOptions: computed(() => {
      const { agentId, agentName } = record() ?? {};
      const offered = agents.value.map(({ id, name }) => ({ label: name, value: id }));
      // The empty value stands for no agent and comes first; it matches what the form holds for a
      // record without one.
      return [{ label: '未分配', value: '' }, ...withCurrent(offered, agentId, agentName)];
    }),
    clear,
    customerOptions: computed(() => {
      const customerId = record()?.customerId;
      const known = customers.value ?? [];
      // Looked up before the filter: a linked customer that is no longer ACTIVE is not offered,
      // yet its name is still found here.
      const linked = known.find(({ id }) => id === customerId);
      const offered = known
        .filter(({ status }) => status === 'ACTIVE')
        .map(({ id, name }) => ({ label: name, value: id }));
      return [{ label: '解除关联', value: '' }, ...withCurrent(offered, customerId, linked?.name)];
    }),
    customers,
    keyword,
    prepare,
    readCustomers,
    readTarget,
    search,
    target,
    targetOptions: computed(() => [
      { label: '请选择确认属于同一人的会话', value: '' },
      ...targets.value.map(({ accountName, displayName, id, platform }) => ({
        label: `${channelPlatformLabel(platform)} / ${accountName} · ${displayName}`,
        value: id,
      })),
    ]),
  };

  async function prepare(action: IdentityAction): Promise<void> {
    clear();
    await step.run(async (isCurrent) => {
      // Correcting a name and separating identities need no list, so for them the step has nothing
      // to read.
      if (action === 'ASSIGN') {
        const answer = await answered(conversationAgentsApi(conversationId), Array.isArray);
        if (isCurrent()) agents.value = answer;
      } else if (action === 'LINK_CUSTOMER') {
        await readCustomers(isCurrent);
      } else if (action === 'MERGE_IDENTITY') {
        await readTargets(isCurrent);
      }
    });
  }

  async function search(): Promise<void> {
    // Old target and old results go before the read, so nothing found under the previous keyword
    // can be chosen meanwhile.
    dropTarget();
    targets.value = [];
    await step.run(readTargets);
  }

  async function readTargets(isCurrent: () => boolean): Promise<void> {
    const found = identityTargetsApi(conversationId, keyword.value.trim());
    const answer = await answered(found, Array.isArray);
    if (isCurrent()) targets.value = answer;
  }

  /** Also for the name of the one that is linked. */
  async function readCustomers(isCurrent: () => boolean): Promise<void> {
    const answer = await answered(listAccountsApi(CRM_TAKEOVER_CONFIG), Array.isArray);
    if (isCurrent()) customers.value = answer;
  }

  /** Its version goes with the merge. */
  async function readTarget(targetId: string): Promise<void> {
    // Dropped even before the new one is read; otherwise a merge could go out with the new id and
    // the version of the old target.
    dropTarget();
    if (!targetId) return;
    await targetReads.start(async (isCurrent) => {
      const answer = await conversationCommunicationApi(targetId);
      if (answer.conversationId !== targetId) throw new Error('沟通资料与所选会话不符');
      if (isCurrent()) target.value = answer;
    });
  }

  function dropTarget() {
    // Ending the turn as well keeps a read under way from putting the dropped target back.
    targetReads.turns.end();
    target.value = undefined;
  }

  function clear() {
    dropTarget();
    agents.value = [];
    targets.value = [];
    keyword.value = '';
  }
}

/** What stands there keeps its name, also when nobody can choose it any more. */
function withCurrent(
  offered: readonly { label: string; value: string }[],
  value: null | string | undefined,
  name: null | string | undefined,
) {
  // Needs both id and name; without a name there is nothing to show and the list stays as it is.
  // If agent a7 is set but not offered, it stands on top as a disabled option, so the field isn't
  // blank and a7 can't be chosen anew.
  const isMissing = value && name && !offered.some((option) => option.value === value);
  return isMissing ? [{ disabled: true, label: name, value }, ...offered] : offered;
}
