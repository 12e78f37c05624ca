/*
 * Keeps a tenant's ledger of media accounts through routes for creating, changing, deleting,
 * merging and revealing. Each handler takes the desk of the tenant from the shared book and works
 * on its lists in place, so a change is visible to the next request at once. Checks therefore come
 * before the first write to an account. `fieldsOf` normalises the plain fields and
 * `keepCredentials` the bound contacts and the login, for new and changed accounts alike.
 */
import type {
  AccountDeleteResult,
  AccountMergeResult,
  CredentialBundle,
  MediaAccount,
  MediaAccountCreate,
  MediaAccountUpdate,
} from '../../../src/api/agent/new-media/accounts';
import { advertises, STILL_ADVERTISES } from '../../../src/api/agent/new-media/advertising-rules';
import { checkedReason } from '../../core/checked-reason';
import { conflict, invalid } from '../../core/error';
import { maskValue } from '../../core/mask';
import type { Gateway, GatewayUser } from '../../core/types';
import { mediaRevealers, mediaRoot, mediaWriters } from './media-access';
import { accountAnswer, withAccount } from './media-answers';
import { dropEntry, entryOf, expectReachable, mediaBook, productLineOf } from './media-book';
import type { MediaDesk, StoredAccount } from './media-book';

const accounts = `${mediaRoot}/accounts`;

/** The ledger: accounts with what they sign in with, deleted, merged and looked at. */
export function registerMediaAccounts(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<MediaAccountCreate, MediaAccount>(
    accounts,
    ({ body, tenantId }) => {
      const desk = book.deskOf(tenantId);
      if (!desk.platforms.some(({ code }) => code === body.platformCode)) {
        throw invalid({ platformCode: '请选择平台。' }, '请选择所属平台。');
      }
      // `fieldsOf` throws on a blank name while the object is still being built, so no half-made
      // account reaches the ledger.
      const stored: StoredAccount = {
        dailyPostLimit: 3,
        id: crypto.randomUUID(),
        lifecycleStatus: 'ACTIVE',
        notices: [],
        posts: {},
        secrets: { interfaces: {}, login: '' },
        ...fieldsOf(gateway, desk, body),
        platformCode: body.platformCode,
      };
      // Comes before the account is listed: if the credentials are refused, no account is left
      // behind.
      keepCredentials(desk, stored, body);
      // Newest first.
      desk.accounts.unshift(stored);
      return accountAnswer(desk, stored);
    },
    mediaWriters,
  );

  gateway.post<MediaAccountUpdate, MediaAccount>(
    `${accounts}/:id`,
    ({ body, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const stored = entryOf(desk.accounts, params.id);
      const fields = fieldsOf(gateway, desk, body);
      // Just the step into SUSPENDED is checked. An account that is suspended already can be saved
      // again without the check.
      const stops = body.lifecycleStatus === 'SUSPENDED' && stored.lifecycleStatus !== 'SUSPENDED';
      if (stops) expectNoneRunning(desk, stored);
      // The secrets are copied as well, since a plain spread would share them and
      // `keepCredentials` writes the login into them. If it throws, the stored account is
      // unchanged.
      const draft = { ...stored, secrets: { ...stored.secrets } };
      // Clearing goes before the new credentials, so a number sent along with the clear flag is
      // bound in the end.
      if (body.clearBoundEmail) draft.boundEmailId = null;
      if (body.clearBoundMobile) draft.boundMobileId = null;
      keepCredentials(desk, draft, body);
      // A reminder of the service's own is no state that somebody has chosen.
      const reminded = accountAnswer(desk, stored).lifecycleStatus === body.lifecycleStatus;
      // The answer may show a state that differs from the stored one. If the form sends that shown
      // state back, the stored one stays; any other value counts as a choice.
      const lifecycleStatus = reminded ? stored.lifecycleStatus : body.lifecycleStatus;
      // Writes into the stored object itself, which keeps its place in the desk's list. The fields
      // and the state come after the draft and win over its old values. The platform is in
      // neither, so it stays as created.
      return accountAnswer(desk, Object.assign(stored, draft, fields, { lifecycleStatus }));
    },
    mediaWriters,
  );

  gateway.post<{ reason?: string }, AccountDeleteResult>(
    `${accounts}/:id/delete`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const { accountName, id } = entryOf(desk.accounts, params.id);
      const plans = desk.plans.filter(({ accountId }) => accountId === id).length;
      const boosts = desk.proposals.filter(({ targetAdAccountId }) => targetAdAccountId === id);
      // Plans and proposals both refer to the account by its id, which would lead nowhere after a
      // deletion; either is enough to stop it.
      if (plans + boosts.length > 0) {
        throw conflict(
          `账号【${accountName}】已有 ${plans} 条分发计划等业务记录，不能删除。请合并至同平台主号，或改为停用。`,
        );
      }
      dropEntry(desk.accounts, id);
      return { deletedAccountId: id };
    },
    mediaWriters,
  );

  gateway.post<{ targetAccountId: string }, AccountMergeResult>(
    `${accounts}/:id/merge`,
    ({ body, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const source = entryOf(desk.accounts, params.id);
      const gone = '所选主账号已由他人合并或删除，请重新选择。';
      // Has a message of its own because the target was picked from a list that may have changed
      // since.
      const target = entryOf(desk.accounts, body.targetAccountId, gone);
      if (source === target || source.platformCode !== target.platformCode) {
        throw conflict('只能合并到同一平台的另一个账号。');
      }
      // Merging into a suspended account would place running advertising under an account out of
      // use, so the source is held to the same rule as one being suspended.
      if (target.lifecycleStatus === 'SUSPENDED') expectNoneRunning(desk, source);
      // Gathered before any plan is moved, as afterwards the plans of the source could not be told
      // from the target's own.
      const plans = desk.plans.filter(({ accountId }) => accountId === source.id);
      const moved = new Set(plans.map(({ id }) => id));
      // Leads hang on plans and not on accounts. They need no change and are collected just to be
      // counted: two plans with three leads each report six.
      const leads = desk.leads.filter(({ planId }) => moved.has(planId));
      for (const plan of plans) plan.accountId = target.id;
      for (const proposal of desk.proposals) {
        if (proposal.targetAdAccountId === source.id) proposal.targetAdAccountId = target.id;
      }
      // Takes over what the target lacks before the source leaves the ledger, and before the
      // answer is made from the target.
      fillGaps(target, source);
      dropEntry(desk.accounts, source.id);
      return {
        deletedSourceAccountId: source.id,
        migratedLeadsCount: leads.length,
        migratedPlansCount: plans.length,
        targetAccount: accountAnswer(desk, target),
      };
    },
    mediaWriters,
  );

  gateway.post<{ reason?: string }, CredentialBundle>(
    `${accounts}/:id/reveal-bundle`,
    ({ body, params, tenantId, user }) => {
      const desk = book.deskOf(tenantId);
      const account = entryOf(desk.accounts, params.id);
      // Checked before the entry in the log, so a refused reason leaves no trace of a reveal.
      const reason = checkedReason(body.reason);
      const at = gateway.clock.iso();
      // The log entry is written before the plain values are put together, with the newest on top.
      desk.reveals.unshift({ accountId: account.id, at, reason, userId: user.id });
      // Gives null both for an account without a binding and for an id that is not among the
      // contacts.
      const plain = (id: null | string | undefined) =>
        desk.contacts.find((contact) => contact.id === id)?.value ?? null;
      const [mobile, email] = [plain(account.boundMobileId), plain(account.boundEmailId)];
      // `&&` passes null through, so `maskValue` is called just for a value that exists. An empty
      // login is answered as null.
      return {
        maskedEmail: email && maskValue(email),
        maskedMobile: mobile && maskValue(mobile),
        plainEmail: email,
        plainLoginCredential: account.secrets.login || null,
        plainMobile: mobile,
      };
    },
    mediaRevealers,
  );
}

/** Out of use, an account must not go on to cost money unseen. */
function expectNoneRunning(desk: MediaDesk, account: StoredAccount): void {
  // The bindings are joined with their accounts first, as the rule on advertising is asked about
  // the joined form.
  const bindings = desk.bindings.map((binding) => withAccount(desk, binding));
  if (advertises(bindings, account)) {
    throw conflict(`账号【${account.accountName}】${STILL_ADVERTISES}`);
  }
}

/**
 * Fits the bodies of both creating and changing; the name is the one field that must be there.
 */
type Written = Partial<MediaAccountUpdate> & Pick<MediaAccountCreate, 'accountName'>;

function fieldsOf(
  { users }: Gateway,
  desk: MediaDesk,
  body: MediaAccountCreate | MediaAccountUpdate,
) {
  const accountName = body.accountName.trim();
  if (!accountName) throw invalid({ accountName: '请填写媒体账号名称。' }, '请填写媒体账号名称。');
  const { productLineCode } = productLineOf(desk, body.productLineCode);
  // The owner arrives as a name and is looked up within the tenant, so a namesake elsewhere does
  // not match.
  const isOwner = ({ name, tenantId }: GatewayUser) =>
    tenantId === desk.tenantId && name === body.ownerName;
  // `||` turns an empty text from the form into null. An owner's name without a matching user is
  // kept, with null as the user id.
  return {
    accountName,
    accountTier: body.accountTier,
    apiPublishMode: body.apiPublishMode,
    consultationEntry: body.consultationEntry || null,
    // Taken away, they are proposed no second time.
    entitySubject: body.entitySubject ?? '',
    homepageUrl: body.homepageUrl || null,
    ownerName: body.ownerName ?? '',
    ownerUserId: users.find(isOwner)?.id ?? null,
    platformUid: body.platformUid || null,
    productLineCode,
    remark: body.remark || null,
    supportedFormats: body.supportedFormats,
  };
}

/** What was typed wins over what was chosen; without either the stored one stays. */
function keepCredentials(desk: MediaDesk, account: StoredAccount, body: Written): void {
  const { plainEmail, plainLoginCredential, plainMobile } = body;
  expectReachable(body);
  // Undefined means that nothing was given, and the `??` below then leaves the binding as it was.
  const chosen = (type: 'EMAIL' | 'MOBILE', typed?: string, id?: string) => {
    if (typed) return contactId(desk, type, typed);
    // The id is looked up in the desk's own contacts instead of being taken over from the request.
    return id ? entryOf(desk.contacts, id).id : undefined;
  };
  account.boundMobileId =
    chosen('MOBILE', plainMobile, body.boundMobileId) ?? account.boundMobileId;
  account.boundEmailId = chosen('EMAIL', plainEmail, body.boundEmailId) ?? account.boundEmailId;
  // An empty login changes nothing, so a form can be saved without typing it again.
  if (plainLoginCredential) account.secrets.login = plainLoginCredential;
}

/** The tenant keeps each number and address once. */
function contactId({ contacts }: MediaDesk, resourceType: 'EMAIL' | 'MOBILE', value: string) {
  // The type is compared too, and the value exactly as typed: the same number written with a space
  // would become a second contact.
  const known = contacts.find((one) => one.resourceType === resourceType && one.value === value);
  if (known) return known.id;
  const contact = { id: crypto.randomUUID(), resourceType, status: 'ACTIVE', value };
  contacts.push(contact);
  return contact.id;
}

/** Both are the same account of the platform, so what it was authorised for goes on. */
function fillGaps(target: StoredAccount, source: StoredAccount): void {
  // The target's own values stay. `||=` also fills an empty text, while `??=` on the grant
  // replaces just null or undefined.
  target.advertiserAccountId ||= source.advertiserAccountId;
  target.conversionTrackerId ||= source.conversionTrackerId;
  target.oauthGrant ??= source.oauthGrant;
  target.openAppClientKey ||= source.openAppClientKey;
  target.openUserId ||= source.openUserId;
  target.boundEmailId ||= source.boundEmailId;
  target.boundMobileId ||= source.boundMobileId;
  target.homepageUrl ||= source.homepageUrl;
  target.platformUid ||= source.platformUid;
  // The target's interfaces are spread last and win key by key: with a and b in the source and b
  // in the target, a comes from the source and b stays the target's.
  target.secrets = {
    interfaces: { ...source.secrets.interfaces, ...target.secrets.interfaces },
    login: target.secrets.login || source.secrets.login,
  };
}
