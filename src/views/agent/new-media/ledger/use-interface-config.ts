/*
 * Sets up how the service reaches an account's platform: authorisation by code or by tokens,
 * renewal, advertiser ids and single secrets. One form holds the fields of all these parts, and
 * five actions each send their own share of it. They run on the same `step`, so while one is busy
 * `submit` lets no other begin. `start` must come first, as it picks the account and fills the
 * form. After the saves that take typed input, the secrets just sent are emptied and the sent
 * fields are settled.
 */
import { computed, ref, shallowRef } from 'vue';

import {
  createOauthAuthorizeUrlApi,
  exchangeOauthCodeApi,
  refreshOauthTokenApi,
  saveAccountAdConfigApi,
  saveAccountSecretApi,
  saveOauthGrantApi,
} from '@/api/agent/new-media/accounts';
import type {
  AccountAdConfig,
  MediaAccount,
  OauthCodeExchange,
  OauthGrantWrite,
} from '@/api/agent/new-media/accounts';
import { filledTexts } from '@/api/agent/new-media/media-request';
import { safeServerMessage } from '@/api/failures/request-error';
import { createUuid } from '@/shared/random';
import { openOutside, webOrigin } from '@/shell/outside-page';

import { outsideAddress } from '../rules/outside-address';
import type { Workbench } from '../workbench/use-workbench';
import { useWorkbenchAction } from '../workbench/use-workbench-action';
import { useWorkbenchForm } from '../workbench/use-workbench-form';

/**
 * Must match keys of `emptyConfig`; a new field for a token or key belongs in both.
 */
const SECRETS = [
  'accessToken',
  'adAccessToken',
  'appSecret',
  'plainSecret',
  'refreshToken',
] as const;

/**
 * A function, so the return address is worked out from the web origin when the form is set up, and
 * no two forms share an object.
 */
const emptyConfig = () => ({
  accessToken: '',
  adAccessToken: '',
  advertiserAccountId: '',
  appSecret: '',
  authorizationCode: '',
  autoRefreshEnabled: true,
  conversionTrackerId: '',
  enableDirectApiPublish: true,
  lastState: '',
  openAppKey: '',
  openUserId: '',
  plainSecret: '',
  redirectUri: `${webOrigin()}/agent/new-media-growth`,
  refreshToken: '',
  secretPurpose: 'OAUTH_TOKEN',
  secretReason: '更新平台接口令牌',
});

export type InterfaceConfigForm = ReturnType<typeof emptyConfig>;

const adsOf = ({ advertiserAccountId, conversionTrackerId }: MediaAccount) => ({
  advertiserAccountId: advertiserAccountId ?? '',
  conversionTrackerId: conversionTrackerId ?? '',
});

/**
 * `??` keeps a stored false for the renewal, and only a missing value becomes true. The texts use
 * `||`, so an empty one on the account gives way to the grant: '' and 'u1' make 'u1'.
 */
const grantOf = ({ oauthGrant, openAppClientKey, openUserId }: MediaAccount) => ({
  autoRefreshEnabled: oauthGrant?.autoRefreshEnabled ?? true,
  openAppKey: openAppClientKey || oauthGrant?.openAppKey || '',
  openUserId: openUserId || oauthGrant?.openUserId || '',
});

/**
 * The account id goes to the API as an argument of its own and `requestId` is added by the time of
 * `send`, so neither is part of the body written here.
 */
type Of<C> = { accountId: string } & Omit<C, 'requestId'>;

/** What the service needs to act for an account on its platform; no secret is ever shown back. */
export function useInterfaceConfig(workbench: Workbench) {
  const { operations: step, pageErrorText, showPageError } = workbench;
  const account = shallowRef<MediaAccount>();
  const config = useWorkbenchForm(workbench, {
    empty: emptyConfig,
    labels: {
      advertiserAccountId: '官方广告主账户 ID',
      conversionTrackerId: '转化跟踪 ID',
      openAppKey: '开放平台 AppKey',
      openUserId: '平台用户 ID',
    },
    secrets: SECRETS,
    // While an authorisation is locked, the spread of false adds nothing and only the advertiser
    // ids are given. `platformLocked` is declared further down, so this must not be called while
    // the form is being created.
    stored(read) {
      const stands = read.platformAccounts.find(({ id }) => id === account.value?.id);
      return stands && { ...adsOf(stands), ...(!platformLocked.value && grantOf(stands)) };
    },
  });
  const { form } = config;
  /** Where the user gives the authorisation, in case the browser has opened no window */
  const authorizeUrl = ref('');

  const exchanging = useWorkbenchAction(workbench, {
    done: () => '已完成官方授权码换取令牌并加密入库。',
    fallback: '换取开放平台令牌失败',
    fields: config.part(['openAppKey']),
    // The code and the app secret are emptied, and only fields that belong to this exchange are
    // settled. Text typed into the advertiser part stays an open change.
    onSaved: () => {
      config.fill({ appSecret: '', authorizationCode: '' });
      config.settle(['enableDirectApiPublish', 'lastState', 'openAppKey', 'redirectUri']);
    },
    send: ({ accountId, ...exchange }: Of<OauthCodeExchange> & { requestId: string }) =>
      exchangeOauthCodeApi(accountId, exchange),
    step,
  });
  const granting = useWorkbenchAction(workbench, {
    done: () => '开放平台 OAuth 授权令牌已加密保存。',
    fallback: '保存开放平台 OAuth 授权失败',
    fields: config.part(['autoRefreshEnabled', 'openAppKey', 'openUserId']),
    // Both tokens and the app secret leave the form once stored. The user id is settled here and
    // not by the exchange, which does not send it.
    onSaved: () => {
      config.fill({ accessToken: '', appSecret: '', refreshToken: '' });
      config.settle(['autoRefreshEnabled', 'enableDirectApiPublish', 'openAppKey', 'openUserId']);
    },
    send: ({ accountId, ...grant }: Of<OauthGrantWrite> & { requestId: string }) =>
      saveOauthGrantApi(accountId, grant),
    step,
  });
  // Sends nothing but the account id, so there are no fields to empty or settle afterwards.
  const refreshing = useWorkbenchAction(workbench, {
    done: () => '开放平台访问令牌已完成轮换续期。',
    fallback: '续期开放平台令牌失败',
    forgets: true,
    send: ({ accountId }: { accountId: string }) => refreshOauthTokenApi(accountId),
    step,
  });
  const savingAds = useWorkbenchAction(workbench, {
    done: () => '广告主账户参数已保存。',
    fallback: '保存广告主参数失败',
    fields: config.part(['advertiserAccountId', 'conversionTrackerId']),
    // Only the advertiser token is emptied; the two ids stay in view as the stored values.
    onSaved: () => {
      config.fill({ adAccessToken: '' });
      config.settle(['advertiserAccountId', 'conversionTrackerId']);
    },
    send: ({ accountId, ...ads }: Of<AccountAdConfig> & { requestId: string }) =>
      saveAccountAdConfigApi(accountId, ads),
    step,
  });
  const savingSecret = useWorkbenchAction(workbench, {
    done: () => '接口凭据已通过 AES-256-GCM 加密更新。',
    fallback: '保存接口凭据失败',
    fields: config.part([]),
    forgets: true,
    onSaved: () => {
      config.fill({ plainSecret: '' });
      config.settle(['secretPurpose', 'secretReason']);
    },
    // Picks the body by name, where the sends with a rest object pass on whatever else they
    // receive.
    send: ({ accountId, plainSecret, reason, secretPurpose }: SecretWrite) =>
      saveAccountSecretApi(accountId, { plainSecret, reason, secretPurpose }),
    step,
  });
  /** Both ways to authorise write the same fields: while one is open, they stay as they were sent. */
  const platformLocked = computed((): boolean => exchanging.locked.value || granting.locked.value);
  // `start` restarts each of these. An action left out would carry its state over from the account
  // before.
  const actions = [exchanging, granting, refreshing, savingAds, savingSecret];

  return {
    account,
    authorizeUrl,
    busy: step.busy,
    close: config.close,
    exchange,
    form,
    grant,
    open: config.open,
    platformLocked,
    refresh: () => submit((accountId) => refreshing.submit({ accountId })),
    requestAuthorization,
    saveAds,
    savingAds,
    saveSecret,
    savingSecret,
    start,
  };

  // The account is set before the form starts, because the lookup of stored values goes by its id.
  // A link made for the account before is cleared as well.
  function start(chosen: MediaAccount): void {
    workbench.tell('');
    authorizeUrl.value = '';
    account.value = chosen;
    actions.forEach((action) => action.restart());
    config.start({ ...adsOf(chosen), ...grantOf(chosen) });
  }

  // The common gate of all the buttons. Without an account, or while a step is busy, it does
  // nothing at all; only then is a missing entry reported. `send` gets the id of the account at
  // the moment of the press.
  function submit(send: (accountId: string) => unknown, missing = ''): unknown {
    if (!account.value || step.busy.value) return undefined;
    return missing ? showPageError(missing) : send(account.value.id);
  }

  /** Nothing is stored by it, so a lost answer only asks for another link. */
  function requestAuthorization() {
    const openAppKey = form.openAppKey.trim();
    const redirectUri = form.redirectUri.trim();
    const missing = openAppKey && redirectUri ? '' : '请先填写开放平台 AppKey 与回调地址';
    return submit((accountId) => {
      pageErrorText.value = '';
      return step.run(
        async (isCurrent) => {
          // Each press makes a new id, so asking again is a new request and not a repeat.
          const request = { openAppKey, redirectUri, requestId: createUuid() };
          const { authorizeUrl: url, state } = await createOauthAuthorizeUrlApi(accountId, request);
          // While waiting, the user may have closed the dialog or gone on to another account. The
          // link and its state would then end up in the wrong form.
          if (!isCurrent() || account.value?.id !== accountId || !config.open.value) return;
          // The later exchange sends this state back and refuses to start without it.
          config.fill({ lastState: state });
          // An answer that is no usable web address becomes '', and the throw leads to the error
          // message below in place of opening a window.
          authorizeUrl.value = outsideAddress(url) ?? '';
          if (!authorizeUrl.value) throw new Error('No web address was answered');
          openOutside(authorizeUrl.value);
          workbench.tell('已打开官方扫码授权窗口，授权后粘贴 code 即可换取令牌。');
        },
        (error) => showPageError(safeServerMessage(error, '生成开放平台扫码授权链接失败')),
      );
    }, missing);
  }

  // Code and state are required, while the app secret and key are sent along without being
  // demanded. The values are read at the press, before anything is sent.
  function exchange() {
    const { appSecret, enableDirectApiPublish, openAppKey } = form;
    const authorizationCode = form.authorizationCode.trim();
    const state = form.lastState.trim();
    return submit(
      (accountId) =>
        exchanging.submit({
          accountId,
          authorizationCode,
          enableDirectApiPublish,
          redirectUri: form.redirectUri.trim(),
          state,
          ...filledTexts({ appSecret, openAppKey }),
        }),
      authorizationCode && state ? '' : '请填写回调 code 与防伪 state',
    );
  }

  // The access token and the app key are required. With access token 'T1' and a blank refresh
  // token, 'T1' is sent as both.
  function grant() {
    const { appSecret, autoRefreshEnabled, enableDirectApiPublish, openUserId } = form;
    const accessToken = form.accessToken.trim();
    const openAppKey = form.openAppKey.trim();
    return submit(
      (accountId) =>
        granting.submit({
          accessToken,
          accountId,
          autoRefreshEnabled,
          enableDirectApiPublish,
          openAppKey,
          reason: '配置开放平台 OAuth 授权令牌',
          refreshToken: form.refreshToken.trim() || accessToken,
          ...filledTexts({ appSecret, openUserId }),
        }),
      accessToken && openAppKey ? '' : '请填写开放平台 AppKey 与访问令牌',
    );
  }

  // The form calls the token `adAccessToken` to keep it apart from the platform's `accessToken`;
  // the request knows it by the shorter name. Only the advertiser id is demanded.
  function saveAds() {
    const { adAccessToken: accessToken, conversionTrackerId } = form;
    const advertiserAccountId = form.advertiserAccountId.trim();
    return submit(
      (accountId) =>
        savingAds.submit({
          accountId,
          advertiserAccountId,
          reason: '配置广告平台账户与转化回传标识',
          ...filledTexts({ accessToken, conversionTrackerId }),
        }),
      advertiserAccountId ? '' : '请填写官方广告主账户 ID',
    );
  }

  // A blank reason is replaced by a standard one, so the user is stopped only for a missing
  // secret.
  function saveSecret() {
    const plainSecret = form.plainSecret.trim();
    return submit(
      (accountId) =>
        savingSecret.submit({
          accountId,
          plainSecret,
          reason: form.secretReason.trim() || '更新平台接口凭据',
          secretPurpose: form.secretPurpose,
        }),
      plainSecret ? '' : '请填写要加密保存的令牌或密钥',
    );
  }
}

/**
 * Kept flat, with the account id beside the body fields, because an action is submitted with a
 * single object; `send` splits it again.
 */
interface SecretWrite {
  accountId: string;
  plainSecret: string;
  reason: string;
  secretPurpose: string;
}
