/*
 * Drives the drawer for one application: it selects the application, reads its history and starts
 * the authorisation of a website on the platform. The drawer holds only an id; the application
 * itself is looked up in the shared list and so follows every reread. History has its own step, so
 * its failure does not mix with that of commands. A launch runs in the shared step and, once its
 * answer has passed the check, leaves the page by posting a form.
 */
import { ref, shallowRef } from 'vue';

import { answered } from '@/api/failures/answered';
import {
  authorizeChannelBindingApi,
  channelBindingAuditApi,
} from '@/api/channels/channel-management';
import type {
  ChannelBinding,
  ChannelBindingAuditEntry,
  ChannelOAuthLaunch,
} from '@/api/channels/channel-management';
import { isTrustedLaunch } from '@/api/channels/oauth-launch';
import { describeConfigurationError } from '@/api/configuration/configuration-error';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { describeChannelRead } from '@/records/channels/channel-failures';
import { canManageBinding } from '@/records/channels/channel-rights';
import type { ChannelPeople } from '@/records/channels/use-channel-people';
import { useStep } from '@/records/use-step';

import type { ChannelWork } from './channel-write';

/** The application in the drawer, its history, and the authorisation that starts there. */
export function useBindingView(work: ChannelWork, people: ChannelPeople) {
  const { guarded, list, reset, step } = work;
  const bindingId = ref('');
  const trialWhitelist = ref(false);
  const audit = shallowRef<readonly ChannelBindingAuditEntry[]>();
  const reads = useStep({ describe: describeChannelRead });

  const binding = list.latest(bindingId);

  return {
    audit,
    auditFailure: reads.failure,
    binding,
    clear,
    launchChannelOAuth,
    readAudit,
    show,
    trialWhitelist,
  };

  function show({ id }: ChannelBinding): Promise<void> {
    return guarded(() => {
      reset();
      // The id comes first, because readAudit takes it from there.
      bindingId.value = id;
      void readAudit();
    });
  }

  async function readAudit(): Promise<void> {
    void people.loadNames();
    await reads.start(async (isCurrent) => {
      const answer = await answered(channelBindingAuditApi(bindingId.value), Array.isArray);
      // An answer for an application that has been left meanwhile must not appear under the next
      // one.
      if (isCurrent()) audit.value = answer;
    });
  }

  /** Leaves for the platform's own page. */
  async function launchChannelOAuth(): Promise<void> {
    // Until the configuration has been read both values are missing; configured is then undefined
    // and the launch ends below.
    const { callbackUrl = '', configured } = list.oauth.value ?? {};
    const { value: target } = binding;
    if (target?.kind !== 'DOUYIN_WEBSITE' || !configured || step.busy.value) return;
    if (!canManageBinding(target)) return;
    // Failures go to tellNotStarted, as a launch has no receipt that could settle it later.
    await step.run(async (isCurrent) => {
      const answer = await authorizeChannelBindingApi(target.id, trialWhitelist.value);
      if (!isCurrent()) return;
      // The answer is checked against the configured callback address before ticket and proof are
      // posted anywhere.
      if (isTrustedLaunch(answer, callbackUrl)) leaveFor(answer);
      else step.failure.value = '授权地址无效';
    }, tellNotStarted);
  }

  /** Nothing is open that could be looked up. */
  function tellNotStarted(error: unknown) {
    // A definite status means that the service answered and refused, so its reason is told.
    // Without one the outcome is unknown, and the text points to the network.
    const refused = definiteFailureStatus(error) !== undefined;
    step.failure.value = refused
      ? describeConfigurationError(error)
      : '未能开始授权，请检查网络后重试。';
  }

  function clear() {
    bindingId.value = '';
    trialWhitelist.value = false;
    audit.value = undefined;
    // Ends a history read that is still under way, so that it cannot fill the emptied drawer.
    reads.stop();
  }
}

/** Ticket and proof stand in no address, only in the body of this one form. */
function leaveFor({ authorizationUrl, launchProof, launchTicket }: ChannelOAuthLaunch): void {
  const form = document.createElement('form');
  form.action = authorizationUrl;
  // Posting puts the hidden fields into the request body; a GET would append them to the address.
  form.method = 'post';
  form.target = '_self';
  form.hidden = true;
  for (const [name, value] of Object.entries({ ticket: launchTicket, proof: launchProof })) {
    const field = document.createElement('input');
    Object.assign(field, { name, type: 'hidden', value });
    form.append(field);
  }
  // Browsers do not submit a form that is outside the document, so it is attached for a moment.
  document.body.append(form);
  try {
    form.submit();
  } finally {
    // The fields are collected while submit runs, so the form can go at once. In finally it also
    // goes when submit throws, and ticket and proof do not stay in the page.
    form.remove();
  }
}
