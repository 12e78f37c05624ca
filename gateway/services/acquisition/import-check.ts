import type {
  LeadImportRowAction,
  LeadImportValidation,
} from '../../../src/api/sales/acquisition-records';
import type { Gateway, GatewayUser } from '../../core/types';
import { leadBook } from '../leads/lead-book';
import type { StoredLead } from '../leads/lead-book';
import type { ImportRow } from './import-file';
import { digitsOf, readIntakeFields } from './intake-fields';
import { sentFieldsOf } from './new-lead';
import type { IntakeFields } from './submission-book';
import { submissionBook } from './submission-book';

export interface StoredRow {
  action: LeadImportRowAction;
  candidates: { id: string; name: string }[];
  fields: IntakeFields;
  id: string;
  rowNumber: number;
  /** `PENDING` until a run has come to it */
  status: 'CANCELLED' | 'CREATED' | 'ERROR' | 'LINKED' | 'PENDING' | 'SKIPPED';
  targetLeadId?: string;
  validation: LeadImportValidation;
  validationMessage: string;
}

/** What tells those who need something apart, written in one way */
type Who = Pick<IntakeFields, 'companyName' | 'email' | 'mobile' | 'name'>;

/** Checks the rows of a list before they become leads: what is wrong with them, and who is known. */
export function importCheck(gateway: Gateway) {
  const leads = gateway.part(leadBook);

  /** As far as the user may take one of them in place of a new lead. */
  const candidatesAmong = (found: readonly StoredLead[], user: GatewayUser) =>
    found
      .filter((stored) => leads.actionsOf(stored, user).edit)
      .slice(0, 5)
      .map(({ lead: { id, name } }) => ({ id, name }));

  return { alike, candidatesAmong, examine };

  function examine(rows: readonly ImportRow[], user: GatewayUser): StoredRow[] {
    const seen: Who[] = [];
    return rows.map((row) => examineRow(row, user, seen));
  }

  /** Leads that may be the same matter; those of others only with the same company or contact. */
  function alike(fields: IntakeFields, user: GatewayUser) {
    const who = whoOf(fields);
    return leads.ofTenant(user.tenantId).filter((stored) => {
      if (stored.control.deleted) return false;
      const known = whoOf(sentFieldsOf(stored));
      if (isSameContact(who, known)) return true;
      if (who.name !== known.name) return false;
      const sameCompany = who.companyName !== '' && who.companyName === known.companyName;
      return sameCompany || (mayBeOne(who, known) && leads.accessOf(stored, user).canEdit);
    });
  }

  /** Nothing becomes a lead unseen that may be one already. */
  function examineRow({ rowNumber, values }: ImportRow, user: GatewayUser, seen: Who[]): StoredRow {
    const { faults, fields } = readIntakeFields(values);
    const messages = [...Object.values(faults), originFault(values)].filter(Boolean);
    const who = whoOf(fields);
    const repeats = seen.some((other) => isSameContact(who, other) || mayBeOne(who, other));
    const found = alike(fields, user);
    const received = [...gateway.part(submissionBook).records.values()].some(
      ({ submissionKey, tenantId }) =>
        tenantId === user.tenantId && submissionKey === values.externalSubmissionId,
    );
    let validation: LeadImportValidation = 'VALID';
    if (messages.length > 0) validation = 'INVALID_FIELDS';
    else if (received) validation = 'ORIGIN_EXISTS';
    else if (repeats) validation = 'FILE_DUPLICATE';
    else if (found.length > 0) validation = 'CANDIDATES';
    const candidates = candidatesAmong(found, user);
    if (validation === 'CANDIDATES' && candidates.length === 0) {
      const own = found.some((stored) => leads.accessOf(stored, user).canEdit);
      messages.push(own ? '已转化、淘汰或停用' : '由同事负责');
    }
    if (validation !== 'INVALID_FIELDS') seen.push(who);
    return {
      action: validation === 'VALID' ? 'CREATE' : 'SKIP',
      candidates,
      fields,
      id: crypto.randomUUID(),
      rowNumber,
      status: 'PENDING',
      validation,
      validationMessage: messages.join('；'),
    };
  }
}

const whoOf = ({ companyName, email, mobile, name }: IntakeFields): Who => ({
  companyName,
  email: email.toLowerCase(),
  mobile: digitsOf(mobile),
  name,
});

const isSameContact = (one: Who, other: Who): boolean =>
  (one.mobile !== '' && one.mobile === other.mobile) ||
  (one.email !== '' && one.email === other.email);

/** Half a list may be called "展会咨询": a name alone is one matter where nothing speaks against it. */
const mayBeOne = (one: Who, other: Who): boolean =>
  one.name === other.name &&
  (['companyName', 'email', 'mobile'] as const).every(
    (key) => !one[key] || !other[key] || one[key] === other[key],
  );

/** What names its origin names all of it, and why it may be used. */
function originFault(values: Readonly<Record<string, string>>): string {
  const origin = ['sourceCode', 'formCode', 'externalSubmissionId'].map((key) => values[key] ?? '');
  if (!origin.some(Boolean)) return '';
  if (!origin.every(Boolean)) return '原始来源三列需同时填写';
  return ['CUSTOMER_SUBMITTED', 'PLATFORM_AUTHORIZED'].includes(values.consentBasis ?? '')
    ? ''
    : '原始来源需提供主动提交或平台授权依据';
}
