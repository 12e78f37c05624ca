/*
 * Joins reading and writing for the callback of one application: the configuration for the chosen
 * purpose, the inbox records and the control events. Reading starts at once during setup and again
 * when the purpose changes. The write takes its expected revisions from what was read last, and a
 * saved answer replaces the configuration before everything is reread.
 */
import { ref, shallowRef, watch } from 'vue';

import { answered, hasRevision } from '@/api/failures/answered';
import type { ChannelBinding } from '@/api/channels/channel-management';
import {
  officialInboxApi,
  saveWecomCallbackApi,
  wecomCallbackApi,
  wecomControlsApi,
} from '@/api/channels/channel-reception';
import type {
  WecomCallbackConfiguration,
  WecomCallbackMaterial,
  WecomCallbackPurpose,
  WecomControlEvent,
  WecomInboxRecord,
} from '@/api/channels/channel-reception';

import { wecomMaterialFault } from './reception-texts';
import { useReceptionRead } from './use-reception-read';
import { useReceptionWrite } from './use-reception-write';

/** The callback of a WeCom application: what it is now, and new material for it. */
export function useWecomCallback(options: {
  binding: () => ChannelBinding;
  rereadBinding: () => Promise<boolean>;
}) {
  const { binding, rereadBinding } = options;
  const purpose = ref<WecomCallbackPurpose>('WECHAT_KF');
  const configuration = shallowRef<WecomCallbackConfiguration>();
  const controls = shallowRef<readonly WecomControlEvent[]>();
  const inbox = shallowRef<readonly WecomInboxRecord[]>();

  // Reading begins inside this call, before material exists. That works because read does not
  // touch material, and the callback here runs only on a later refresh.
  const reads = useReceptionRead(read, rereadBinding, () => (material.info.value = ''));
  const material = useReceptionWrite({
    action: 'WECOM_CALLBACK_CONFIG',
    // Without a configuration there is no revision to expect, so the content is undefined and
    // submitting sends nothing. The two revisions differ: one belongs to the application, the
    // other to its callback.
    contentOf: (form): Omit<WecomCallbackMaterial, 'requestId'> | undefined =>
      configuration.value && {
        ...form,
        expectedBindingRevision: binding().revision,
        expectedRevision: configuration.value.revision,
        reason: form.reason.trim(),
      },
    discardedText: '已放弃本机草稿，未撤销服务器操作；若原请求稍后完成，请按请求编号核对。',
    emptyForm: () => ({ encodingAesKey: '', reason: '', token: '' }),
    fault: wecomMaterialFault,
    foundText: '原请求已完成，已重新读取当前配置。',
    onSaved: (answer: WecomCallbackConfiguration) => {
      configuration.value = answer;
      return '配置已保存。请将回调 URL 和刚填写的 Token/AESKey 设置到同一企业微信后台并保存；更换材料后需重新校验。';
    },
    reread: reads.reread,
    send: (write) =>
      answered(saveWecomCallbackApi(binding().id, purpose.value, write), hasRevision),
  });

  watch(purpose, () => {
    // The old configuration belongs to the other purpose; left in place, its revision could go out
    // with material for the new one. Inbox and controls do not depend on the purpose and stay in
    // view.
    configuration.value = undefined;
    material.info.value = '';
    void reads.load();
  });

  return { configuration, controls, inbox, material, purpose, reads };

  async function read(isCurrent: () => boolean) {
    const { id } = binding();
    // Each part is stored as soon as its own answer arrives. The check before storing keeps a
    // superseded read from overwriting newer values.
    await Promise.all([
      answered(wecomCallbackApi(id, purpose.value), hasRevision).then((answer) => {
        if (isCurrent()) configuration.value = answer;
      }),
      answered(officialInboxApi(id), Array.isArray).then((answer) => {
        if (isCurrent()) inbox.value = answer;
      }),
      answered(wecomControlsApi(id), Array.isArray).then((answer) => {
        if (isCurrent()) controls.value = answer;
      }),
    ]);
  }
}
