import { reactive, ref, watch } from 'vue';

import { createChannelAccountApi } from '@/api/channels/channel-management';
import type { ChannelAccount, ChannelPlatform } from '@/api/channels/channel-management';
import { describeRequestFailure } from '@/api/request-failure';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { message } from '@/components/controls';
import { askToDrop } from '@/components/desktop/confirm';
import { LEAVE_QUESTION } from '@/records/channels/channel-failures';
import { canManageChannels } from '@/records/channels/channel-rights';
import { useStep } from '@/records/use-step';

const LONGEST_NAME = 120;

/** A new channel account, still without an application that serves it. */
export function useAccountRegistration(options: {
  onRegistered: (account: ChannelAccount) => void;
  platform: () => ChannelPlatform;
}) {
  const open = ref(false);
  const form = reactive({ displayName: '', platform: options.platform() });
  const traceId = ref('');
  const step = useStep({ describe });

  watch(canManageChannels, (may) => !may && close());

  return { cancel, failure: step.failure, form, open, saving: step.busy, start, submit, traceId };

  function start() {
    if (!canManageChannels()) return;
    step.stop();
    Object.assign(form, { displayName: '', platform: options.platform() });
    open.value = true;
  }

  async function submit(): Promise<void> {
    if (step.busy.value || !canManageChannels()) return;
    const displayName = form.displayName.trim();
    if (!displayName || displayName.length > LONGEST_NAME) {
      message.warning('请输入 1–120 字的账号名称');
      return;
    }
    await step.run(async (isCurrent) => {
      const { platform } = form;
      const account = await createChannelAccountApi({ displayName, platform }, CRM_TAKEOVER_CONFIG);
      if (!isCurrent()) return;
      close();
      message.success('账号已登记，状态为待账号接入');
      options.onRegistered(account);
    });
  }

  async function cancel(): Promise<void> {
    if (!form.displayName.trim() || (await askToDrop(...LEAVE_QUESTION))) close();
  }

  function close() {
    open.value = false;
    form.displayName = '';
  }

  function describe(error: unknown): string {
    const failure = describeRequestFailure(error, { action: 'submit', surface: 'desktop-overlay' });
    traceId.value = failure.traceId ?? '';
    return failure.situation === 'session-expired' ? '' : failure.message;
  }
}
