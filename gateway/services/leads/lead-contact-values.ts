/*
 * Serves a lead's protected mobile number and email through three routes: masks on read, plain
 * values on reveal, and an update that answers with masks again. Each route first takes the lead
 * from the lead book, which judges the user's access. Reveal and update both need a checked
 * purpose and add an entry to the shared audit list. The values carry an updatedAt of their own,
 * apart from the lead's, and an update must quote it.
 */
import type { LeadContactReveal, LeadContactValues } from '../../../src/api/sales/lead-files';
import { validateContactValues } from '../../../src/records/sales/sales-labels';
import { checkedReason } from '../../core/checked-reason';
import { expectVersion, forbidden, invalid } from '../../core/error';
import { maskValue } from '../../core/mask';
import type { Gateway, GatewayUser } from '../../core/types';
import { moveVersion } from '../../core/version';
import type { StoredLead } from './lead-book';
import { leadBook } from './lead-book';

interface ContactValuesAudit {
  action: 'REVEAL' | 'UPDATE';
  at: string;
  leadId: string;
  purpose: string;
  userId: string;
}

interface ContactValuesChange {
  email: null | string;
  expectedUpdatedAt: string;
  mobile: null | string;
  purpose: string;
}

const path = '/crm-api/v1/leads/:id/contact-values';

/** Who saw or changed the protected values of which lead, and what for. */
export const leadContactAudits = (): ContactValuesAudit[] => [];

export function registerLeadContactValues(gateway: Gateway): void {
  const book = gateway.part(leadBook);
  const audits = gateway.part(leadContactAudits);

  function answer(stored: StoredLead, user: GatewayUser): LeadContactValues {
    const { email, mobile, updatedAt } = stored.contactValues;
    return {
      canEdit: book.actionsOf(stored, user).edit,
      canReveal:
        (email || mobile) !== '' &&
        (user.pages['/sales/leads']?.includes('CRM_SENSITIVE_READ') ?? false),
      emailMask: email && maskValue(email),
      mobileMask: mobile && maskValue(mobile),
      updatedAt,
    };
  }

  function note(
    action: ContactValuesAudit['action'],
    leadId: string,
    userId: string,
    purpose: string,
  ) {
    // Newest first: unshift puts the latest entry at index 0.
    audits.unshift({ action, at: gateway.clock.iso(), leadId, purpose, userId });
  }

  gateway.get<never, LeadContactValues>(path, ({ params, user }) =>
    answer(book.readable(params.id, user), user),
  );

  gateway.post<{ purpose: string }, LeadContactReveal>(
    `${path}/reveal`,
    ({ body, params, user }) => {
      const stored = book.readable(params.id, user);
      if (!answer(stored, user).canReveal) throw forbidden('当前账号不能查看该线索的联系方式。');
      // The purpose is checked before note is entered, so a refused purpose leaves no audit entry,
      // and the entry exists before the values are handed out.
      note('REVEAL', stored.lead.id, user.id, checkedReason(body.purpose));
      const { email, mobile } = stored.contactValues;
      return { fields: { mobile, email } };
    },
  );

  gateway.put<ContactValuesChange, LeadContactValues>(path, ({ body, params, user }) => {
    const stored = book.allowed(params.id, user, 'edit');
    const { contactValues } = stored;
    const purpose = checkedReason(body.purpose);
    expectVersion(contactValues.updatedAt, body.expectedUpdatedAt);
    // null keeps the stored value, because ?? falls back only on null or undefined. A blank string
    // trims to '' and replaces what was stored.
    const mobile = body.mobile?.trim() ?? contactValues.mobile;
    const email = body.email?.trim() ?? contactValues.email;
    const refusal = validateContactValues(mobile, email, purpose);
    if (refusal) throw invalid({ contactValues: refusal }, refusal);
    // Nothing is written until version, values and purpose have passed, so a refused change leaves
    // the record as it was.
    Object.assign(contactValues, { email, mobile });
    moveVersion(gateway, contactValues);
    note('UPDATE', stored.lead.id, user.id, purpose);
    return answer(stored, user);
  });
}
