import type { HrMetric } from '../../../src/api/hr/record-fields';
import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
import type { HrHistoryEntry, HrRecord, HrSensitiveValues } from '../../../src/api/hr/records';
import { directory } from '../../core/directory';
import { expectVersion, forbidden, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { hrAccess } from './hr-access';
import { seedHrRecords } from './hr-seed';
import { inOrder, interviewTitle } from './stored-record';
import type { StoredHrRecord } from './stored-record';

type Fresh = Pick<StoredHrRecord, 'data' | 'kind' | 'secret' | 'subjectUserId' | 'title'>;

const UNNAMED = '候选人';

/** All records of HR, and who did what with them. */
export function hrBook(gateway: Gateway) {
  const access = gateway.part(hrAccess);
  const people = gateway.part(directory);
  const records = new Map(seedHrRecords(gateway).map((stored) => [stored.id, stored]));

  return {
    add,
    allowed,
    answerOf,
    awaiting,
    change,
    historyOf,
    isEmployed,
    nameOfSubject,
    note,
    ofKind,
    profileOf,
    readable,
    seenBy,
  };

  function ofKind(tenantId: string, kind: HrRecordKind): StoredHrRecord[] {
    return [...records.values()].filter(
      (stored) => stored.tenantId === tenantId && stored.kind === kind,
    );
  }

  /** What somebody was asked to review and has not decided on. */
  function awaiting(userId: string): StoredHrRecord[] {
    return [...records.values()].filter(
      ({ reviewerUserId, status }) => reviewerUserId === userId && status === 'SUBMITTED',
    );
  }

  function seenBy(user: GatewayUser, kind: HrRecordKind): StoredHrRecord[] {
    return ofKind(user.tenantId ?? '', kind)
      .filter((stored) => access.mayRead(stored, user))
      .sort(inOrder(kind));
  }

  function readable(id: string | undefined, user: GatewayUser): StoredHrRecord {
    const stored = records.get(id ?? '');
    if (!stored || !access.mayRead(stored, user)) throw notFound();
    return stored;
  }

  /** For a step that the record, as the user saw it, offers. */
  function allowed(
    id: string | undefined,
    user: GatewayUser,
    action: string,
    expectedVersion: unknown,
  ): StoredHrRecord {
    const stored = readable(id, user);
    expectVersion(stored.version, expectedVersion);
    if (!actionsOf(stored, user).includes(action)) throw forbidden();
    return stored;
  }

  /** What can be done with it now, as far as other records let it. */
  function actionsOf(stored: StoredHrRecord, user: GatewayUser): string[] {
    return access.actionsOf(stored, user).filter((action) => !isHeldUp(stored, action));
  }

  function isHeldUp(
    { id, kind, subjectUserId, tenantId }: StoredHrRecord,
    action: string,
  ): boolean {
    if (action === 'REQUEST_CORRECTION') return !isEmployed(subjectUserId, tenantId);
    if (action === 'OFFER') {
      const interviews = ofKind(tenantId, 'INTERVIEW');
      return !interviews.some(
        ({ data, status }) => data.candidateId === id && status === 'COMPLETE',
      );
    }
    // A payslip is made of it.
    if (kind !== 'SOCIAL_STATEMENT' || action !== 'REOPEN') return false;
    return ofKind(tenantId, 'PAYROLL').some(({ data }) => data.socialStatementId === id);
  }

  function profileOf(subjectId: string, tenantId: string): StoredHrRecord | undefined {
    return ofKind(tenantId, 'EMPLOYEE').find(({ subjectUserId }) => subjectUserId === subjectId);
  }

  /** Neither still to enter nor gone: only they work in shifts and ask for something. */
  function isEmployed(subjectId: string, tenantId: string): boolean {
    const state = profileOf(subjectId, tenantId)?.data.employmentState;
    return state === 'PROBATION' || state === 'REGULAR';
  }

  function nameOfSubject(subjectId: string): string {
    return people.staffMember(subjectId.replace('staff:', ''))?.name ?? '';
  }

  function add(user: GatewayUser, fresh: Fresh, status: string, action = 'CREATE') {
    const stored: StoredHrRecord = {
      ...fresh,
      history: [],
      id: crypto.randomUUID(),
      ownerUserId: user.id,
      reviewerUserId: '',
      status,
      tenantId: user.tenantId ?? '',
      updatedAt: gateway.clock.iso(),
      version: 1,
    };
    records.set(stored.id, stored);
    note(stored, user, action);
    return stored;
  }

  /** Writes a change down and moves the version on. */
  function change(
    stored: StoredHrRecord,
    user: GatewayUser,
    action: string,
    changes: Partial<StoredHrRecord>,
    reason = '',
  ): void {
    Object.assign(stored, changes);
    stored.version += 1;
    stored.updatedAt = gateway.clock.iso();
    note(stored, user, action, reason);
  }

  function note(stored: StoredHrRecord, user: GatewayUser, action: string, reason = ''): void {
    stored.history.unshift({
      action,
      actorName: people.nameOf(user.id) ?? user.name,
      createdAt: gateway.clock.iso(),
      id: crypto.randomUUID(),
      reason,
    });
  }

  /** Employees read what became of them, but not what those who decide told each other about it. */
  function historyOf(stored: StoredHrRecord, user: GatewayUser): HrHistoryEntry[] {
    const { manages, owns } = access.accessOf(stored, user);
    const decides = manages || owns || stored.reviewerUserId === user.id;
    if (decides || stored.kind === 'INTERVIEW') return stored.history;
    return stored.history.map((entry) =>
      entry.action === 'EMPLOYMENT_APPLIED' ? entry : { ...entry, reason: '' },
    );
  }

  function answerOf(stored: StoredHrRecord, user: GatewayUser): HrRecord {
    const { history: _history, ownerUserId, reviewerUserId, secret: _secret, ...record } = stored;
    const { tenantId: _tenant, ...facts } = record;
    return {
      ...facts,
      actions: actionsOf(stored, user),
      data: { ...stored.data, ...factsFor(stored, user) },
      ownerName: people.nameOf(ownerUserId) ?? '',
      reviewerName: people.nameOf(reviewerUserId) ?? '',
      subjectName: nameOfSubject(stored.subjectUserId),
      title: titleFor(stored, user),
    };
  }

  function titleFor(stored: StoredHrRecord, user: GatewayUser): string {
    const { kind, subjectUserId, title } = stored;
    if (kind === 'INTERVIEW' && !knowsCandidate(stored, user)) return interviewTitle(UNNAMED);
    // The staff entry may have got another name since.
    const name = kind === 'EMPLOYEE' && nameOfSubject(subjectUserId);
    return name ? `${name} 人事档案` : title;
  }

  /** Others learn that there is an interview, but not with whom. */
  function knowsCandidate(stored: StoredHrRecord, user: GatewayUser): boolean {
    const { concerned, sensitive } = access.accessOf(stored, user);
    return concerned || sensitive;
  }

  function factsFor(stored: StoredHrRecord, user: GatewayUser): Record<string, unknown> {
    const { data, kind } = stored;
    if (kind === 'PERFORMANCE') {
      const editableMetricNames = access.editableMetricNames(stored, user);
      const { actualValues = {} } = stored.secret as HrSensitiveValues;
      // Progress goes on from what is registered. Once it is reviewed, only a reveal tells the values.
      const own = stored.status === 'DRAFT' ? editableMetricNames : [];
      const registered = own.map((name) => [name, actualValues[name] ?? ''] as const);
      const owners = (data.metrics as HrMetric[]).map(({ ownerUserId }) => ownerUserId);
      return {
        editableMetricNames,
        editableMetricValues: Object.fromEntries(registered),
        userNames: namesOf(owners),
      };
    }
    if (kind === 'INTERVIEW') {
      return knowsCandidate(stored, user) ? {} : { candidateName: UNNAMED };
    }
    if (kind === 'EMPLOYEE') {
      // The post may have got another name since, too.
      const post = people.postsOf(stored.tenantId).find(({ id }) => id === data.postId);
      return post ? { jobTitle: post.name } : {};
    }
    if (kind !== 'SHIFT') return {};
    // Employees learn that a shift is theirs, not who else works in it.
    if (!access.accessOf(stored, user).manages) return { assignedSubjectIds: [], userIds: [] };
    return { userNames: namesOf([data.userIds, data.assignedSubjectIds].flat()) };
  }

  /** Also of those who left since they were chosen */
  function namesOf(ids: readonly unknown[]): Record<string, string> {
    const names = ids
      .filter(Boolean)
      .map((id) => [id, people.nameOf(String(id)) ?? nameOfSubject(String(id))]);
    return Object.fromEntries(names) as Record<string, string>;
  }
}
