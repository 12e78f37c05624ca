/*
 * Serves two lead routes: one deletes, restores, enables and disables, the other assigns,
 * transfers, qualifies, disqualifies and converts. Both translate the action into a permission
 * flag and fetch the lead through book.unchanged, together with the updatedAt the caller last saw,
 * before anything is altered. Conversion finds or creates a customer, hands contact, source and
 * files on to it, and marks the lead as converted after that.
 */
import type {
  LeadConversion,
  LeadConversionResult,
  LeadManagementAction,
  LeadRecord,
  LeadWorkflowAction,
} from '../../../src/api/sales/leads';
import { GatewayError, expectVersion, invalid } from '../../core/error';
import { worksHere } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { contactBook } from '../customers/contact-book';
import type { StoredCustomer } from '../customers/customer-book';
import { customerBook } from '../customers/customer-book';
import { customerNumbering } from '../customers/numbering';
import { fileBook } from '../record-files/file-book';
import type { StoredLead } from './lead-book';
import { leadBook, leadKeeper } from './lead-book';

const leads = '/crm-api/v1/leads';
const writers = { buttons: ['CRM_LEAD_WRITE'] };
/**
 * The values are names of flags that actionsOf in the lead book computes, so a new action needs a
 * flag there as well.
 */
const managementFlags = {
  DELETE: 'delete',
  DISABLE: 'disable',
  ENABLE: 'enable',
  RESTORE: 'restore',
} as const;
const managed: Readonly<Record<LeadManagementAction, string>> = {
  DELETE: '删除',
  DISABLE: '停用',
  ENABLE: '启用',
  RESTORE: '恢复',
};
const workflowFlags = {
  ASSIGN: 'assign',
  CONVERT: 'convert',
  DISQUALIFY: 'disqualify',
  QUALIFY: 'qualify',
  TRANSFER: 'transfer',
} as const;

export function registerLeadActions(gateway: Gateway): void {
  const book = gateway.part(leadBook);

  gateway.post<{ action: LeadManagementAction; expectedUpdatedAt: string }, LeadRecord>(
    `${leads}/:id/management-action`,
    ({ body, params, user }) => {
      const { action, expectedUpdatedAt } = body;
      // The restore flag is already false for an expired lead, so this has to be asked first;
      // otherwise the caller would get the general refusal without the reason.
      if (action === 'RESTORE' && book.isExpired(book.readable(params.id, user).control)) {
        throw new GatewayError(409, {
          code: 'CONFLICT',
          message: '已超过保留期，不能恢复。',
          reason: 'RESTORE_RETENTION_EXPIRED',
        });
      }
      const stored = book.unchanged(params.id, user, managementFlags[action], expectedUpdatedAt);
      if (action === 'DELETE') book.remove(stored, user);
      else if (action === 'RESTORE') book.restore(stored);
      else stored.control.enabled = action === 'ENABLE';
      // remove touches the lead itself, so a deletion is not touched a second time.
      if (action !== 'DELETE') book.touch(stored);
      book.tellOwner(stored, user, managed[action]);
      return book.recordOf(stored, user);
    },
    writers,
  );

  gateway.post<LeadWorkflowAction, LeadConversionResult | LeadRecord>(
    `${leads}/:id/workflow-action`,
    ({ body, params, user }) => {
      const stored = book.unchanged(
        params.id,
        user,
        workflowFlags[body.action],
        body.expectedUpdatedAt,
      );
      // Conversion returns its own kind of result and does its own touching and telling.
      if (body.action === 'CONVERT') return convert(gateway, stored, user, body);
      if (body.action === 'ASSIGN' || body.action === 'TRANSFER') {
        // The new owner and the reason are both checked before handOver changes anything.
        const owner = leadKeeper(gateway, user, body.ownerUserId);
        if (!body.reason.trim()) throw invalid({ reason: '请填写原因。' });
        // handOver announces the change to the owners itself, so tellOwner is called only in the
        // other branch.
        book.handOver(stored, user, {
          action: body.action === 'ASSIGN' ? 'ASSIGNED' : 'TRANSFERRED',
          ownerUserId: owner.id,
          reason: body.reason.trim(),
          requestId: body.requestId,
        });
      } else {
        // Only QUALIFY and DISQUALIFY are left at this point.
        const valid = body.action === 'QUALIFY';
        stored.lead.status = valid ? 'QUALIFIED' : 'DISQUALIFIED';
        book.touch(stored);
        book.tellOwner(stored, user, valid ? '确认有效' : '淘汰');
      }
      return book.recordOf(stored, user);
    },
    writers,
  );
}

/** A customer of its own with the lead's owner, or a merge into one; the lead stays as its source. */
function convert(
  gateway: Gateway,
  stored: StoredLead,
  user: GatewayUser,
  body: LeadConversion,
): LeadConversionResult {
  const book = gateway.part(leadBook);
  const customers = gateway.part(customerBook);
  const { lead } = stored;
  // The customer comes first: a refused merge target or a bad name throws while the lead is still
  // as it was.
  const customer = body.targetCustomerId
    ? mergeTarget(gateway, user, body)
    : newCustomer(gateway, stored, user, body.customerName);
  const displayName = body.contactDisplayName?.trim() ?? '';
  if (displayName) addContact(gateway, stored, customer.id, displayName, body.contactBusinessRole);
  customer.sources.push({ leadId: lead.id, name: lead.name });
  const files = gateway.part(fileBook);
  files.inherit(files.shelf('LEAD', lead.id), customer.id);
  customers.touch(customer);
  lead.status = 'CONVERTED';
  lead.convertedCustomerId = customer.id;
  // This matters when the lead goes to a customer kept by somebody else: with a lead of A merged
  // into a customer of B, the successions hear of the change from A to B. It does nothing if both
  // have the same owner.
  book.passOn(stored, lead.ownerUserId, customer.ownerUserId);
  book.touch(stored);
  const { id, name, ownerUserId } = customer;
  // Only a merge is reported here, not a customer created from the lead.
  if (body.targetCustomerId) book.tellOwner(stored, user, `转入客户“${name}”`);
  return {
    customer: { id, name, ownerUserId },
    lead,
    ...(displayName ? { contact: { displayName } } : {}),
  };
}

function mergeTarget(gateway: Gateway, user: GatewayUser, body: LeadConversion): StoredCustomer {
  // Merging needs the right to edit the target customer, beside the right to convert the lead.
  const customer = gateway.part(customerBook).allowed(body.targetCustomerId, user, 'edit');
  // The lead's own version says nothing about the customer, so the target is compared separately.
  expectVersion(customer.updatedAt, body.targetUpdatedAt);
  return customer;
}

function newCustomer(
  gateway: Gateway,
  { lead, tenantId }: StoredLead,
  user: GatewayUser,
  customerName: string,
): StoredCustomer {
  const name = customerName.trim();
  // The length is taken after trimming: 160 characters pass, 161 do not. Checking before the
  // numbering means that a refused name uses up no customer number.
  if (!name || name.length > 160) throw invalid({ customerName: '客户名称需填写1至160个字符。' });
  const numbering = gateway.part(customerNumbering);
  const customerNumber = numbering.assign(
    tenantId,
    undefined,
    numbering.reserve(tenantId).reservationId,
  );
  // Whoever had the lead may have left meanwhile.
  const { ownerUserId: keeper } = lead;
  // A lead without an owner also falls to the user who converts it.
  const ownerUserId = keeper && worksHere(gateway, { id: keeper }) ? keeper : user.id;
  return gateway
    .part(customerBook)
    .create(
      user,
      { customerNumber, name, ownerUserId },
      { reason: '由线索转为客户', requestId: '' },
    );
}

/** The lead's protected values go on into protected contact points; a contact of that name is taken. */
function addContact(
  gateway: Gateway,
  { contactValues: { email, mobile } }: StoredLead,
  customerId: string,
  displayName: string,
  businessRole = '',
) {
  const contacts = gateway.part(contactBook);
  // The name must match exactly and the contact must be active; an inactive namesake leads to a
  // new contact. A contact that is found keeps its business role, and the one given here is not
  // used.
  const known = contacts
    .ofCustomer(customerId)
    .find((one) => one.displayName === displayName && one.status === 'ACTIVE');
  const contact =
    known ?? contacts.create({ businessRole: businessRole.trim(), customerId, displayName });
  contacts.keepOneMain(customerId);
  // Reading the points once is enough to decide on primary, as the loop adds at most one of each
  // type.
  const points = contacts.pointsOf(contact.id);
  for (const [type, value] of [
    ['MOBILE', mobile],
    ['EMAIL', email],
  ] as const) {
    // Empty values are skipped, and so are those the contact already has, so a merge into a known
    // contact does not double them.
    if (!value || points.some((point) => point.value === value)) continue;
    // The first point of a type becomes the primary one; a contact that already has a mobile gets
    // the lead's different number as a further one.
    const primary = !points.some((point) => point.type === type);
    contacts.addPoint(contact.id, { primary, type, value });
  }
}
