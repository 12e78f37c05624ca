/*
 * Changes existing channel bindings through one route per action. A shared handler finds the
 * binding, checks rights, revision and reason, runs the action and then raises the revision and
 * writes the history. The actions therefore only change state or throw, and a throw leaves the
 * revision and the history as they were.
 */
import {
  canVerifyBinding,
  isBindingVerified,
  replacementCandidates,
} from '../../../src/api/channels/binding-rules';
import type {
  ChannelBinding,
  ChannelBindingAction,
  ChannelBindingCommand,
} from '../../../src/api/channels/channel-management';
import { checkedReason } from '../../core/checked-reason';
import { directory } from '../../core/directory';
import { conflict, expectVersion, invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { accountPages, security } from './bindings';
import { channelBook } from './channel-book';
import { channelPlatforms } from './channel-platforms';
import { checkManages } from './channel-rights';
import type { StoredBinding } from './stored-channels';

type Command = (stored: StoredBinding, body: ChannelBindingCommand, user: GatewayUser) => void;

export function registerBindingCommands(gateway: Gateway): void {
  const book = gateway.part(channelBook);
  const people = gateway.part(directory);
  const platforms = gateway.part(channelPlatforms);

  const commands: Record<ChannelBindingAction, Command> = {
    access: ({ binding }, { managerIds = [], viewerIds = [] }, user) => {
      if (managerIds.length === 0) throw invalid({ managerIds: '请至少选择一位账号管理员。' });
      const colleagues = people.membersOf(user.tenantId ?? '').map(({ userId }) => userId);
      // Current managers and viewers count as known too, so someone no longer among the tenant's
      // members does not block saving the rest of the list.
      const known = new Set([...colleagues, ...binding.managerIds, ...binding.viewerIds]);
      if (![...managerIds, ...viewerIds].every((id) => known.has(id))) {
        throw invalid({ managerIds: '请选择有效的成员。' });
      }
      Object.assign(binding, { managerIds, viewerIds });
    },
    disable: stopServing,
    enable: ({ binding }) => {
      if (!isBindingVerified(binding)) throw conflict('应用凭据尚未核验通过，不能启用账号。');
      binding.enabled = true;
    },
    // The shared handler has checked the old binding only, so the successor's visibility and
    // management rights are checked here, before either one changes.
    replace: (stored, { replacementBindingId }, user) => {
      const next = book.binding(replacementBindingId, user);
      checkManages(next, user);
      if (replacementCandidates([next.binding], stored.binding).length === 0) {
        throw conflict('所选账号不能接替当前账号，请重新选择。');
      }
      next.binding.enabled = true;
      // The shared handler raises and notes just the binding in the path. With the old one at
      // revision 4 and the successor at 7, they end at 5 and 8, each with its own history entry.
      next.binding.revision += 1;
      book.note(next, user.id, 'ENABLE', `接替“${stored.binding.displayName}”的接待`);
      stopServing(stored);
    },
    revoke: (stored) => {
      stopServing(stored);
      renewAuthorisation(stored.binding, 'LOCALLY_REVOKED');
      stored.binding.credentialConfigured = false;
    },
    rotate: () => undefined,
    secret: ({ binding }, { secret }) => {
      if (!secret?.trim()) throw invalid({ secret: '请填写新的应用密钥。' });
      // A new secret makes any earlier verification void, so the state goes back to UNVERIFIED.
      renewAuthorisation(binding, 'UNVERIFIED');
      binding.credentialConfigured = true;
    },
    verify: ({ binding }) => {
      if (!canVerifyBinding(binding)) throw conflict('该应用当前不能核验。');
      platforms.judge(binding);
    },
  };

  // The key serves as path segment and, in capitals, as history action: access is reached at
  // /bindings/:id/access and noted as ACCESS.
  for (const [action, run] of Object.entries(commands)) {
    gateway.post<ChannelBindingCommand, ChannelBinding>(
      `${security}/bindings/:id/${action}`,
      ({ body, params, user }) => {
        const stored = book.binding(params.id, user);
        checkManages(stored, user);
        // Refuses a command that was based on an older revision, before the action can overwrite
        // what changed since.
        expectVersion(stored.binding.revision, body.expectedRevision);
        const reason = checkedReason(body.reason);
        run(stored, body, user);
        stored.binding.revision += 1;
        book.note(stored, user.id, action.toUpperCase(), reason);
        return stored.binding;
      },
      accountPages,
    );
  }
}

/** The account's history stays, and so does what the platform itself allows. */
function stopServing({ binding, callbacks }: StoredBinding): void {
  binding.enabled = false;
  // Receiving is switched off for each callback as well, so enabling the binding later does not by
  // itself bring reception back.
  for (const reception of Object.values(callbacks)) reception.receiving = false;
}

/** What was configured with the old credential has to be configured again. */
function renewAuthorisation(
  binding: ChannelBinding,
  verificationState: ChannelBinding['verificationState'],
): void {
  const started = { expiresAt: null, lastFailure: null, refreshState: 'IDLE', verificationState };
  // Generation 3 becomes 4. Whether a credential is configured is left to the callers: revoking
  // clears it, a new secret sets it.
  Object.assign(binding, { ...started, generation: binding.generation + 1 });
}
