/*
 * Serves the routes that show and change how a binding hears from its platform: callbacks per
 * purpose, a webhook, and the lists of what came in. A write finds the binding in the book, passes
 * checkedWrite, changes the Reception in place, notes the action and then builds its answer from
 * the changed state. Configuring resets a Reception, and the platform has to check its address
 * before receiving can be switched on. Whether it is stale is worked out from the generations on
 * each read and is not stored.
 */
import type {
  DouyinWebhookConfiguration,
  DouyinWebhookWrite,
  WecomCallbackConfiguration,
  WecomCallbackMaterial,
  WecomCallbackPurpose,
  WecomControlEvent,
  WecomInboxRecord,
  WecomReceptionChange,
} from '../../../src/api/channels/channel-reception';
import { checkedReason } from '../../core/checked-reason';
import { conflict, expectVersion, forbidden, invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { accountPages, publicChannels, security } from './bindings';
import { channelBook } from './channel-book';
import { checkManages } from './channel-rights';
import { isReceiving, isStale } from './stored-channels';
import type { Reception, StoredBinding } from './stored-channels';

const purposes: readonly WecomCallbackPurpose[] = ['WECHAT_KF', 'SELF_APP'];

/** What applications hear from their platforms, and how that is set up. */
export function registerChannelReception(gateway: Gateway): void {
  const book = gateway.part(channelBook);
  const path = `${security}/bindings/:id`;

  // Purposes are written into the paths, so each has its own pair of routes and an unknown purpose
  // matches none of them.
  for (const purpose of purposes) {
    const callback = `${path}/wecom-callbacks/${purpose}`;
    const answerOf = (stored: StoredBinding) => callbackAnswer(stored, purpose);

    gateway.get<never, WecomCallbackConfiguration>(
      callback,
      ({ params, user }) => answerOf(book.binding(params.id, user)),
      accountPages,
    );

    gateway.post<WecomCallbackMaterial, WecomCallbackConfiguration>(
      callback,
      ({ body, params, user }) => {
        const stored = book.binding(params.id, user);
        // Rights and versions come before the form of the material, and nothing is changed until
        // both have passed.
        const reason = checkedWrite(stored, stored.callbacks[purpose], body, user);
        // Two characters are refused and three pass; a line break does not count as a character
        // here.
        if (!/^.{3,128}$/.test(body.token)) throw invalid({ token: '令牌须为 3 至 128 个字符。' });
        // Exactly 43 characters, without a closing equals sign. Token and key are checked for
        // their form, and configure stores neither.
        if (!/^[A-Za-z0-9+/]{43}$/.test(body.encodingAesKey)) {
          throw invalid({ encodingAesKey: '消息加密密钥须为 43 位字母或数字。' });
        }
        configure(stored, stored.callbacks[purpose]);
        book.note(stored, user.id, 'WECOM_CALLBACK_CONFIG', reason);
        return answerOf(stored);
      },
      accountPages,
    );
  }

  gateway.post<WecomReceptionChange, WecomCallbackConfiguration>(
    `${path}/wecom-callbacks/WECHAT_KF/reception`,
    ({ body, params, user }) => {
      const stored = book.binding(params.id, user);
      const reception = stored.callbacks.WECHAT_KF;
      const reason = checkedWrite(stored, reception, body, user);
      // A check made under an earlier generation does not count, even though verifiedAt is still
      // filled in.
      const ready = reception.verifiedAt && !isStale(reception, stored.binding);
      // The conditions hold for switching on; switching off passes without them, so a stale
      // callback can still be stopped.
      if (body.enabled && !(ready && stored.binding.enabled)) {
        throw conflict('账号未启用或回调地址尚未通过校验，不能启用接收。');
      }
      reception.receiving = body.enabled;
      // Raised for the switch too, so somebody who still has the former revision on screen gets a
      // conflict instead of undoing this change.
      reception.revision += 1;
      const action = body.enabled ? 'WECOM_RECEPTION_START' : 'WECOM_RECEPTION_STOP';
      book.note(stored, user.id, action, reason);
      return callbackAnswer(stored, 'WECHAT_KF');
    },
    accountPages,
  );

  gateway.get<never, WecomInboxRecord[]>(
    `${path}/official-inbox`,
    ({ params, user }) => book.binding(params.id, user).inbox,
    accountPages,
  );

  gateway.get<never, WecomControlEvent[]>(
    `${path}/wecom-controls`,
    ({ params, user }) => book.binding(params.id, user).controls,
    accountPages,
  );

  gateway.get<never, DouyinWebhookConfiguration>(
    `${path}/douyin-webhook`,
    ({ params, user }) => webhookAnswer(book.binding(params.id, user)),
    accountPages,
  );

  gateway.post<DouyinWebhookWrite, DouyinWebhookConfiguration>(
    `${path}/douyin-webhook`,
    ({ body, params, user }) => {
      const stored = book.binding(params.id, user);
      const reason = checkedWrite(stored, stored.webhook, body, user);
      // Comes after checkedWrite, so a user without rights gets the refusal and learns nothing
      // about the credential.
      if (!stored.binding.credentialConfigured) throw conflict('请先配置应用凭据。');
      configure(stored, stored.webhook);
      book.note(stored, user.id, 'DOUYIN_WEBHOOK_CONFIG', reason);
      return webhookAnswer(stored);
    },
    accountPages,
  );

  // Starts the set-up over, whatever was there: receiving stops, and the check is open again until
  // the platform's timer finds savedAt a minute old. With the binding at generation 2, a callback
  // at revision 2 and generation 1 becomes revision 3 and generation 2, and is no longer stale.
  function configure({ binding }: StoredBinding, reception: Reception): void {
    Object.assign(reception, {
      generation: binding.generation,
      receiving: false,
      revision: reception.revision + 1,
      savedAt: gateway.clock.now(),
      verifiedAt: null,
    });
  }
}

/** Of these, even an administrator changes none without being listed as a manager. */
function checkedWrite(
  stored: StoredBinding,
  reception: Reception,
  body: DouyinWebhookWrite,
  user: GatewayUser,
): string {
  checkManages(stored, user);
  if (!stored.binding.managerIds.includes(user.id)) throw forbidden('您不是该账号的管理员。');
  // Two versions are compared because either side may have moved: a new secret changes the binding
  // while the reception keeps its revision.
  expectVersion(stored.binding.revision, body.expectedBindingRevision);
  expectVersion(reception.revision, body.expectedRevision);
  return checkedReason(body.reason);
}

function callbackAnswer(
  { binding, callbacks }: StoredBinding,
  purpose: WecomCallbackPurpose,
): WecomCallbackConfiguration {
  const reception = callbacks[purpose];
  const stale = isStale(reception, binding);
  // Stale outranks both states. With receiving on and generation 1 against the binding's 2, the
  // answer is STALE_AUTHORIZATION; a callback at revision 0 is never stale and counts as disabled.
  const state = isReceiving(reception, binding) ? 'RECEPTION_ENABLED' : 'RECEPTION_DISABLED';
  const configured = reception.revision > 0;
  return {
    callbackUrl: configured ? `${publicChannels}/wecom/${binding.id}/${purpose}` : null,
    configured,
    receivingState: stale ? 'STALE_AUTHORIZATION' : state,
    receptionReady: true,
    revision: reception.revision,
    // An address that was checked for another authorisation is not checked.
    verifiedAt: stale ? null : reception.verifiedAt,
  };
}

/**
 * The address is null at revision 0. After that it is built from the binding's id alone, so
 * configuring again does not change it.
 */
function webhookAnswer({ binding, webhook }: StoredBinding): DouyinWebhookConfiguration {
  return {
    callbackUrl: webhook.revision > 0 ? `${publicChannels}/douyin/${binding.id}` : null,
    revision: webhook.revision,
    state: isStale(webhook, binding) ? 'STALE_AUTHORIZATION' : 'CONFIGURED',
    verifiedAt: webhook.verifiedAt,
  };
}
