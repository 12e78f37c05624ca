/*
 * Runs one form for two jobs, recording a new account and changing a known one, and `accountId`
 * tells them apart: it is empty for a new one. `create` and `edit` go through `begin`, which sets
 * that id, and then fill the fields. `save` checks the input and builds the matching request body.
 * The answer is then patched into the workspace and the form is shut.
 */
import { computed, ref } from 'vue';

import { createMediaAccountApi, updateMediaAccountApi } from '@/api/agent/new-media/accounts';
import type {
  MediaAccount,
  MediaAccountCreate,
  MediaAccountUpdate,
} from '@/api/agent/new-media/accounts';
import { advertises, STILL_ADVERTISES } from '@/api/agent/new-media/advertising-rules';
import { useUserStore } from '@/framework/stores';

import { currentUserDisplayName, ownerDisplayName } from '../rules/person-name';
import type { Workbench } from '../workbench/use-workbench';
import { useWorkbenchAction } from '../workbench/use-workbench-action';
import { useWorkbenchForm } from '../workbench/use-workbench-form';
import { accountFields } from './account-fields';
import { emptyAccountFilter } from './account-filter';
import {
  ACCOUNT_SECRETS,
  changedAccountOf,
  emptyAccountForm,
  formOfAccount,
  newAccountOf,
} from './account-form';
import { withSavedAccount } from './patched-accounts';

/**
 * The empty string in the first variant is what `done`, `onSaved` and `send` branch on.
 * `requestId` is left out of both bodies because `send` receives it separately.
 */
type Written =
  | { accountId: ''; body: Omit<MediaAccountCreate, 'requestId'> }
  | { accountId: string; body: Omit<MediaAccountUpdate, 'requestId'> };

/** An account of the ledger, new or changed, with whatever it signs in with */
export function useAccountForm(workbench: Workbench) {
  const user = useUserStore();
  /** None for a new one */
  const accountId = ref('');
  const fields = useWorkbenchForm(workbench, {
    empty: emptyAccountForm,
    labels: { accountName: '账号名称', consultationEntry: '咨询承接入口', remark: '运营备注' },
    secrets: ACCOUNT_SECRETS,
    // Goes through the same mapping as `edit`, so stored and typed values have the same shape.
    // Gives undefined once the account is no longer in the list.
    stored(read) {
      const account = read.platformAccounts.find(({ id }) => id === accountId.value);
      return account && storedFields(account);
    },
  });

  const saving = useWorkbenchAction(workbench, {
    done: (answer: MediaAccount | null | undefined, { accountId: changed, body }) =>
      changed
        ? `媒体账号【${answer?.accountName || body.accountName}】台账信息已更新。`
        : '媒体账号已录入台账，手机、邮箱与登录凭据均已通过 AES-256-GCM 加密保存。',
    fallback: '保存媒体账号台账失败',
    fields,
    // The patch comes from the server's answer, not from the form. An answer without id or name
    // leaves the workspace as it is, and the form is shut all the same.
    onSaved(answer, { accountId: changed }) {
      workbench.patch((workspace) => withSavedAccount(workspace, answer));
      // What was just recorded is in view.
      if (!changed) Object.assign(workbench.accountFilter, emptyAccountFilter());
      fields.shut();
    },
    // Taking the two apart loses the tie between id and body, hence the casts; the truthy id is
    // what makes them hold.
    send: ({ accountId: changed, body, requestId }: Written & { requestId: string }) =>
      changed
        ? updateMediaAccountApi(changed, { ...(body as MediaAccountUpdate), requestId })
        : createMediaAccountApi({ ...(body as MediaAccountCreate), requestId }),
  });

  // `fields` in the result is the computed list of inputs and not the form helper of that name,
  // whose members are spread in first.
  return {
    ...fields,
    accountId,
    create,
    edit,
    fields: computed(() =>
      accountFields(workbench.workspace.value, {
        stored: accountId.value !== '',
        unbinds: { email: unbinds('Email'), mobile: unbinds('Mobile') },
      }),
    ),
    save,
    saving,
  };

  /** It is to be put out of use, and still costs money. */
  function stillAdvertises(): boolean {
    // The state must also have been typed, so the check concerns a switch to SUSPENDED made in
    // this form.
    const stops =
      fields.form.lifecycleStatus === 'SUSPENDED' && fields.isTyped(['lifecycleStatus']);
    const { adCampaignBindings } = workbench.workspace.value ?? {};
    return stops && advertises(adCampaignBindings, { id: accountId.value });
  }

  /** The stored number or address was taken away, and none put in its place. */
  function unbinds(kind: 'Email' | 'Mobile'): boolean {
    const { form } = fields;
    // A new account has nothing bound, so the id is checked first. Picking another bound entry or
    // typing a plain value is a replacement and gives false.
    const wasBound = accountId.value !== '' && fields.isTyped([`bound${kind}Id`]);
    return wasBound && !form[`bound${kind}Id`] && !form[`plain${kind}`].trim();
  }

  function create(): void {
    begin('');
    // The first product line of the workspace is preselected; with none at hand, the code already
    // in the form is kept.
    const [line] = workbench.workspace.value?.productLines ?? [];
    const { productLineCode } = fields.form;
    fields.start({
      ownerName: currentUserDisplayName(user.userInfo),
      productLineCode: line?.code ?? productLineCode,
    });
  }

  function edit(account: MediaAccount): void {
    begin(account.id);
    fields.start(storedFields(account));
  }

  function storedFields(account: MediaAccount) {
    const owner = { id: account.ownerUserId, name: account.ownerName };
    return formOfAccount(account, ownerDisplayName(user.userInfo, owner, ''));
  }

  // Has to run before `fields.start`, because the lookup of stored values depends on the id set
  // here.
  function begin(id: string): void {
    accountId.value = id;
    workbench.pageErrorText.value = '';
    saving.restart();
  }

  async function save(): Promise<void> {
    const { form } = fields;
    // The checks run from cheap to specific, and the first that fails ends the save: a save under
    // way, a blank name, then an account that still advertises.
    if (saving.busy.value) return;
    if (!form.accountName.trim()) return workbench.showPageError('请填写媒体账号名称');
    if (saving.refuse({ lifecycleStatus: stillAdvertises() ? `该账号${STILL_ADVERTISES}` : '' })) {
      return;
    }
    // Only a change carries these flags; the body of a new account is built from the form alone.
    const clears = { clearBoundEmail: unbinds('Email'), clearBoundMobile: unbinds('Mobile') };
    await saving.submit(
      accountId.value
        ? { accountId: accountId.value, body: changedAccountOf({ ...form, ...clears }) }
        : { accountId: '', body: newAccountOf(form) },
    );
  }
}
