/*
 * Holds what prospects submitted, together with the contact data in plain, and turns it into
 * masked records for readers. A new submission is stored as pending under the owner its source has
 * at that time, then listeners and the people concerned are told. When a source changes hands, the
 * pending submissions follow and the settled ones keep their owner. The seeds draw on the lead
 * sources, the lead book and the source book, so those parts are needed as soon as this one is
 * built.
 */
import type { InboundSubmission } from '../../../src/api/sales/acquisition-records';
import { maskValue } from '../../core/mask';
import { answerableFor, holdsButton } from '../../core/rights';
import { seedId } from '../../core/seed';
import { shelf } from '../../core/shelf';
import type { Gateway, GatewayUser } from '../../core/types';
import { leadBook } from '../leads/lead-book';
import { leadSources } from '../leads/lead-sources';
import { notificationBook } from '../notifications';
import { sentFieldsOf } from './new-lead';
import type { StoredSource } from './source-book';
import { sourceBook } from './source-book';

/**
 * These members depend on the reader or are derived from the plain fields, so they are not stored
 * but added by recordOf.
 */
type Masked = 'canResolve' | 'canReveal' | 'emailMask' | 'mobileMask';

export interface IntakeFields {
  companyName: string;
  contactName: string;
  email: string;
  intention: string;
  mobile: string;
  name: string;
  sourceNote: string;
}

/**
 * Company and name appear both in fields and in the submission: the former holds what was sent,
 * the latter what lists may show.
 */
export interface StoredSubmission {
  consentReference: string;
  consentVersion: string;
  /** In plain; they leave only through a reveal. */
  fields: IntakeFields;
  sourceId: string;
  submission: Omit<InboundSubmission, Masked>;
  /** Names the sender's try, so that its repetition is known. */
  submissionKey: string;
  tenantId: string;
}

/** What prospects sent through the intake sources. */
export function submissionBook(gateway: Gateway) {
  // The function actionsOf is declared further down; as a function declaration it can already be
  // used here.
  const submissions = shelf<StoredSubmission, 'resolve' | 'reveal'>(gateway, {
    actionsOf,
    recordOf: ({ submission }) => submission,
    refusal: '当前账号不能处理该留资。',
    seeds: seedSubmissions(gateway),
  });
  /** Told of every new one */
  const arrivals: ((stored: StoredSubmission) => void)[] = [];

  // The resolve action ends with the pending status, which is what keeps a submission from being
  // settled twice. Revealing stays possible afterwards, for it depends on the button alone.
  function actionsOf({ submission }: StoredSubmission, user: GatewayUser) {
    return {
      resolve: submission.status === 'PENDING' && holdsButton(user, 'CRM_INBOUND_MANAGE'),
      reveal: holdsButton(user, 'CRM_SENSITIVE_READ'),
    };
  }

  // Builds the answer from the submission and never spreads the fields, so the plain email and
  // mobile do not get into it. A missing contact value is passed on as it is instead of being
  // masked.
  function recordOf(stored: StoredSubmission, user: GatewayUser): InboundSubmission {
    const { email, mobile } = stored.fields;
    const { resolve, reveal } = actionsOf(stored, user);
    return {
      ...stored.submission,
      canResolve: resolve,
      canReveal: reveal,
      emailMask: email && maskValue(email),
      mobileMask: mobile && maskValue(mobile),
    };
  }

  // Adds a submission on each call without comparing submissionKey, so a caller that must
  // recognise a repetition has to do so beforehand.
  function receive(
    sent: Pick<
      StoredSubmission,
      'consentReference' | 'consentVersion' | 'fields' | 'sourceId' | 'submissionKey'
    > & { formCode: string },
  ): StoredSubmission {
    const now = gateway.clock.iso();
    // The form code belongs to the inner submission, so it is taken out before the rest is spread
    // into the stored entry.
    const { formCode, ...rest } = sent;
    // Owner, source name and tenant are copied from the source now. A later change of owner
    // reaches the submission only through passOn.
    const stored = gateway.part(sourceBook).records.get(sent.sourceId);
    const received = submissions.add({
      ...rest,
      submission: {
        companyName: sent.fields.companyName,
        consentAt: now,
        consentBasis: 'CUSTOMER_SUBMITTED',
        createdAt: now,
        formCode,
        id: crypto.randomUUID(),
        name: sent.fields.name,
        occurredAt: now,
        ownerUserId: stored?.source.ownerUserId ?? '',
        sourceName: stored?.source.name ?? '',
        status: 'PENDING',
        updatedAt: now,
      },
      tenantId: stored?.tenantId ?? '',
    });
    // Listeners run one after another, before the notification. One that throws also prevents the
    // notification and the answer, although the submission is already stored.
    for (const tell of arrivals) tell(received);
    const { id, name, ownerUserId } = received.submission;
    const concerned = answerableFor(gateway, ownerUserId, received.tenantId);
    gateway.part(notificationBook).tell('', concerned, {
      category: 'TASK',
      targetPath: `/sales/inbound?focus=${id}`,
      title: `收到新的主动留资：${name}`,
    });
    return received;
  }

  /** What still waits at a source goes to its next owner, who is told once. */
  function passOn({ source }: StoredSource, user: GatewayUser): void {
    // The source already carries its next owner here, since the edit assigns the new fields before
    // calling.
    const { id, name, ownerUserId } = source;
    // With three pending and two settled submissions, three are moved and the notice speaks of
    // three. Those that already belong to the new owner are neither touched nor counted. The list
    // is complete before any owner changes.
    const waiting = [...submissions.records.values()].filter(
      ({ sourceId, submission }) =>
        sourceId === id &&
        submission.status === 'PENDING' &&
        submission.ownerUserId !== ownerUserId,
    );
    for (const stored of waiting) {
      stored.submission.ownerUserId = ownerUserId;
      submissions.touch(stored);
    }
    // Without this, a change of owner at a source with nothing pending would send a notice about
    // zero submissions.
    if (waiting.length === 0) return;
    gateway.part(notificationBook).tell(user.id, [ownerUserId], {
      category: 'TASK',
      targetPath: '/sales/inbound',
      title: `${user.name}将${waiting.length}条待处理的主动留资移交给您：${name}`,
    });
  }

  // The members after the spread win over any of the same name that the shelf brings along.
  return { ...submissions, actionsOf, arrivals, passOn, receive, recordOf };
}

/**
 * Title, company and contact of each seeded pending submission. The list of the same name inside
 * passOn is a separate one.
 */
const waiting = [
  ['门店客流统计方案咨询', '苏州平江百货', '沈嘉禾'],
  ['注塑车间能耗监测', '余姚舜江塑业', '马骏'],
  ['实验室恒温设备询价', '合肥蜀山检测中心', '丁玲'],
  ['包装线提速改造', '青岛胶州食品', '纪海峰'],
] as const;

/** Those that became leads, then some that nobody has settled. */
function seedSubmissions(gateway: Gateway): StoredSubmission[] {
  const { leads } = gateway.part(leadBook);
  const became = [...gateway.part(leadSources).intake].flatMap(([leadId, entries]) => {
    // Only the first intake entry of a lead becomes a submission. An entry without a source, or
    // whose lead is not in the book, gives none.
    const [entry] = entries;
    const lead = leads.get(leadId);
    if (!entry?.sourceId || !lead) return [];
    const stored = submissionOf({
      createdAt: entry.receivedAt,
      fields: { ...sentFieldsOf(lead), sourceNote: '' },
      formCode: entry.formCode,
      id: entry.submissionId,
      ownerUserId: lead.lead.ownerUserId ?? '',
      sourceId: entry.sourceId,
      sourceName: entry.sourceName,
      tenantId: lead.tenantId,
    });
    // submissionOf makes everything pending, so the outcome is written over it here.
    Object.assign(stored.submission, {
      action: 'CREATE',
      leadId,
      reason: '已电话核实需求。',
      status: 'CREATED',
    });
    return stored;
  });
  const sources = [...gateway.part(sourceBook).records.values()];
  const open = waiting.flatMap(([name, companyName, contactName], index) => {
    // Deals the four entries to the first two sources in turn: 0 and 2 to the first, 1 and 3 to
    // the second. If there is no second source, its entries are left out.
    const { source, tenantId } = sources[index % 2] ?? {};
    if (!source || !tenantId) return [];
    // The entries are 5, 10, 15 and 20 hours old, counted back from the gateway's clock.
    return submissionOf({
      createdAt: new Date(gateway.clock.now() - (index + 1) * 5 * 60 * 60 * 1000).toISOString(),
      fields: {
        companyName,
        contactName,
        email: index % 2 === 0 ? `intake${index}@example.cn` : '',
        intention: '希望本月内安排一次现场沟通，并给出预算范围。',
        mobile: `1360000${5200 + index * 41}`,
        name,
        sourceNote: '',
      },
      formCode: source.formCodes[0] ?? '',
      id: seedId('inbound-submission', index),
      ownerUserId: source.ownerUserId,
      sourceId: source.id,
      sourceName: source.name,
      tenantId,
    });
  });
  return [...became, ...open];
}

function submissionOf({
  createdAt,
  fields,
  formCode,
  id,
  ownerUserId,
  sourceId,
  sourceName,
  tenantId,
}: Pick<StoredSubmission, 'fields' | 'sourceId' | 'tenantId'> &
  Pick<
    InboundSubmission,
    'createdAt' | 'formCode' | 'id' | 'ownerUserId' | 'sourceName'
  >): StoredSubmission {
  // All times equal createdAt, and the id serves as submissionKey too, so each seeded entry has a
  // key of its own.
  return {
    consentReference: `form:${formCode}`,
    consentVersion: '1',
    fields,
    sourceId,
    submission: {
      companyName: fields.companyName,
      consentAt: createdAt,
      consentBasis: 'CUSTOMER_SUBMITTED',
      createdAt,
      formCode,
      id,
      name: fields.name,
      occurredAt: createdAt,
      ownerUserId,
      sourceName,
      status: 'PENDING',
      updatedAt: createdAt,
    },
    submissionKey: id,
    tenantId,
  };
}
