/*
 * Turns a sent HR record into the values to be stored, or throws a refusal with words for the
 * form. Each field in the schema of the kind is normalised and checked first, then the title, then
 * the form as a whole. The rule of the kind and the check for a second record come last and share
 * one input object. The rule may change that object in place, so the result is read from it only
 * afterwards.
 */
import { HR_FIELD_SCHEMAS } from '../../../src/api/hr/record-fields';
import type { HrFieldSpec } from '../../../src/api/hr/record-fields';
import { hrFormDataOf } from '../../../src/api/hr/record-form';
import { hrValueFaults, LONGEST_NAME } from '../../../src/api/hr/record-rules';
import type { HrRecordWrite } from '../../../src/api/hr/records';
import { isDateText, shanghaiClock } from '../../../src/shared/date-range';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { hrKinds } from './hr-kinds';
import { expectSingle } from './single-record';
import type { StoredHrRecord } from './stored-record';
import { refused, refuseFaults } from './stored-record';

/** What cannot be changed in a stored record. */
const fixed = new Set([
  'interviewerUserId',
  'period',
  'periodEnd',
  'periodStart',
  'profileId',
  'staffId',
]);

/** What a save may write, by the fields of the kind first and then by its own rules. */
export function recordInput(gateway: Gateway) {
  const kinds = gateway.part(hrKinds);
  const expectRoom = gateway.part(expectSingle);

  return { checked };

  function checked(user: GatewayUser, sent: HrRecordWrite, before?: StoredHrRecord) {
    const { kind } = sent;
    // Copies, so that a refusal halfway leaves the stored record untouched. Stored keys that the
    // schema does not name are carried over.
    const data = { ...before?.data };
    const secret = { ...before?.secret };
    for (const field of HR_FIELD_SCHEMAS[kind]) {
      const { key, sensitive } = field;
      // A fixed key keeps its stored value and skips the required check too; whatever was sent for
      // it is ignored without a refusal.
      if (before && fixed.has(key)) continue;
      // A plain field that is missing here is emptied, not kept, so a save has to send all the
      // plain fields it wants to keep.
      const given = sent.data[key];
      // Sensitive values that were not sent stay as they are.
      if (!sensitive) data[key] = valueOf(field, given);
      else if (given !== undefined) secret[key] = valueOf(field, given);
      const value = sensitive ? secret[key] : data[key];
      if (field.required && !field.hidden && isEmpty(value))
        throw refused(`请填写${field.label}。`);
    }
    const title = textOf(sent.title);
    if (!title || title.length > LONGEST_NAME) {
      throw refused(`请填写不超过${LONGEST_NAME}字的名称。`);
    }
    const subjectUserId = before?.subjectUserId ?? textOf(sent.subjectUserId);
    const form = { ...hrFormDataOf({ data, kind }), ...secret, subjectUserId };
    refuseFaults(hrValueFaults(kind, form, shanghaiClock(gateway.clock.now())));
    const input = {
      before,
      data,
      form,
      id: before?.id,
      kind,
      secret,
      sent: sent.data,
      subjectUserId,
      tenantId: user.tenantId ?? '',
      title,
      user,
    };
    // The rule may replace the subject and the data, and the check for a second record compares
    // just these, so it has to run after the rule.
    kinds[kind](input);
    expectRoom(input);
    // The secret is returned from the local variable: a rule may change its keys, but a new object
    // put at input.secret would be lost.
    return {
      data: input.data,
      kind,
      secret,
      subjectUserId: input.subjectUserId,
      title: input.title,
    };
  }
}

function isEmpty(value: unknown): boolean {
  // Zero and false count as filled, so a required number may be 0, while a text of blanks counts
  // as empty.
  return value === null || value === undefined || (typeof value === 'string' && !value.trim());
}

function valueOf({ label, type }: HrFieldSpec, value: unknown): unknown {
  if (isEmpty(value)) return type === 'dates' || type === 'members' ? [] : '';
  switch (type) {
    case 'date':
      if (!isDateText(value)) throw refused(`${label}不是有效日期。`);
      return value;
    case 'dates':
    case 'days':
      if (!Array.isArray(value)) throw refused(`请重新选择${label}。`);
      return value;
    case 'datetime':
      if (Number.isNaN(Date.parse(String(value)))) throw refused(`${label}不是有效时刻。`);
      return value;
    case 'number':
      // Number.isInteger does not convert, so the text '3' is refused where the number 3 passes.
      if (!Number.isInteger(value) || Number(value) < 0) throw refused(`${label}须为非负整数。`);
      return value;
    default:
      return typeof value === 'string' ? value.trim() : value;
  }
}
