/*
 * Lists the channel accounts a user may see and registers new ones in the shared channel book.
 * Both routes answer through the book, which works out status and capabilities from the
 * applications serving the account at that moment.
 */
import type {
  ChannelAccount,
  ChannelAccountRegistration,
  ChannelPlatform,
} from '../../../src/api/channels/channel-management';
import { invalid } from '../../core/error';
import { textOf } from '../../core/text-of';
import type { Gateway } from '../../core/types';
import { channelBook } from './channel-book';
import { checkSetUp } from './channel-rights';

const pages = ['/channels/accounts', '/channels/conversations'];
const platforms: readonly ChannelPlatform[] = [
  'DOUYIN_ENTERPRISE',
  'WECHAT_OFFICIAL_ACCOUNT',
  'WECOM',
];

/**
 * Also used when an application is registered, so both forms report a bad name under displayName.
 */
export function checkedName(value: unknown): string {
  const name = textOf(value);
  if (!name || name.length > 120) throw invalid({ displayName: '请填写 1 至 120 字的账号名称。' });
  return name;
}

export function registerChannelAccounts(gateway: Gateway): void {
  const book = gateway.part(channelBook);
  const path = '/crm-channel/v1/channel-accounts';

  gateway.get<never, ChannelAccount[]>(
    path,
    ({ user }) => book.accountsFor(user).map(book.answerOf),
    { pages },
  );

  gateway.post<ChannelAccountRegistration, ChannelAccount>(
    path,
    ({ body, tenantId, user }) => {
      checkSetUp(user);
      const displayName = checkedName(body.displayName);
      if (!platforms.includes(body.platform)) throw invalid({ platform: '请选择沟通平台。' });
      const account = {
        displayName,
        id: crypto.randomUUID(),
        platform: body.platform,
        registeredBy: user.id,
        tenantId,
      };
      // No application serves the account yet, so it starts as PENDING_ACCOUNT and is visible just
      // to administrators of the tenant and whoever registered it.
      book.accounts.set(account.id, account);
      return book.answerOf(account);
    },
    { pages },
  );
}
