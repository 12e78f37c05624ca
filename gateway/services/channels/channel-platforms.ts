import type { ChannelBinding } from '../../../src/api/channels/channel-management';
import { isBindingVerified, isVerifiedElsewhere } from '../../../src/api/channels/binding-rules';
import type { ManualReply } from '../../../src/api/channels/manual-communication';
import type { Gateway } from '../../core/types';
import { channelBook } from './channel-book';
import type { Reception, StoredBinding } from './stored-channels';

const minute = 60 * 1000;
const tokenLife = 120 * minute;

/** What a platform says of an application's credential. */
type Verdict = 'ACCEPTED' | 'REFUSED' | 'UNKNOWN';

/** What a platform makes of a reply to a customer. */
type ReplyVerdict = Partial<Pick<ManualReply, 'failureCategory' | 'providerCode'>> & {
  state: 'ACCEPTED' | 'FAILED' | 'SENDING' | 'UNKNOWN';
};

/** The platforms that the accounts are on; tests play them. */
export function channelPlatforms(gateway: Gateway) {
  const book = gateway.part(channelBook);
  let verdict: Verdict = 'ACCEPTED';
  let replyVerdict: ReplyVerdict = { state: 'ACCEPTED' };
  const later = (time: number) => new Date(gateway.clock.now() + time).toISOString();

  // Whoever copied the address to the platform's console is done with it by then.
  gateway.every(minute, () => {
    for (const stored of book.bindings.values()) {
      const waiting = [...Object.values(stored.callbacks), stored.webhook].filter(
        ({ revision, savedAt, verifiedAt }) =>
          revision > 0 && !verifiedAt && gateway.clock.now() - savedAt >= minute,
      );
      for (const reception of waiting) checkAddress(stored, reception);
      const { binding } = stored;
      // Nobody can ask for these: the platform looks at them by itself.
      const isNew = binding.credentialConfigured && binding.verificationState === 'UNVERIFIED';
      if (isNew && isVerifiedElsewhere(binding)) judge(binding);
      if (isBindingVerified(binding)) binding.expiresAt = later(tokenLife);
    }
  });

  return {
    /** How credentials are judged from now on. */
    answerCredentials: (answer: Verdict) => {
      verdict = answer;
    },
    /** What becomes of replies from now on. */
    answerReplies: (answer: ReplyVerdict) => {
      replyVerdict = answer;
    },
    checkAddress,
    judge,
    takeReply: () => replyVerdict,
  };

  /** The platform calls the address that it was given, as somebody saves it on its console. */
  function checkAddress(stored: StoredBinding, reception: Reception): void {
    reception.verifiedAt = gateway.clock.iso();
    const [manager = ''] = stored.binding.managerIds;
    if (reception === stored.webhook) return;
    book.note(stored, manager, 'WECOM_CALLBACK_VERIFIED', '平台校验回调地址');
  }

  /** Tries the credential of an application; the account's switch stays as it is. */
  function judge(binding: ChannelBinding): void {
    if (verdict === 'UNKNOWN') {
      binding.refreshState = 'UNKNOWN';
      return;
    }
    const accepted = verdict === 'ACCEPTED';
    binding.expiresAt = accepted ? later(tokenLife) : null;
    binding.lastFailure = accepted ? null : '平台拒绝了应用凭据';
    binding.refreshState = 'IDLE';
    binding.verificationState = accepted ? 'APPLICATION_TOKEN_VERIFIED' : 'VERIFICATION_FAILED';
  }
}
