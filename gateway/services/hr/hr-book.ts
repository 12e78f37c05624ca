import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
import type { HrRecord } from '../../../src/api/hr/records';
import { directory } from '../../core/directory';
import { expectVersion, forbidden, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { hrAccess } from './hr-access';
import { seedHrRecords } from './hr-seed';
import type { StoredHrRecord } from './stored-record';

type Fresh = Pick<StoredHrRecord, 'data' | 'kind' | 'secret' | 'subjectUserId' | 'title'>;

/** All records of HR, and who did what with them. */
export function hrBook(gateway: Gateway) {
  const access = gateway.part(hrAccess);
  const people = gateway.part(directory);
  const records = new Map(seedHrRecords(gateway).map((stored) => [stored.id, stored]));

  return {
    add,
    allowed,
    answerOf,
    change,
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

  /** The last changed first. */
  function seenBy(user: GatewayUser, kind: HrRecordKind): StoredHrRecord[] {
    return ofKind(user.tenantId ?? '', kind)
      .filter((stored) => access.mayRead(stored, user))
      .sort((one, other) => other.updatedAt.localeCompare(one.updatedAt));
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
    if (!access.actionsOf(stored, user).includes(action)) throw forbidden();
    return stored;
  }

  function profileOf(subjectId: string, tenantId: string): StoredHrRecord | undefined {
    return ofKind(tenantId, 'EMPLOYEE').find(({ subjectUserId }) => subjectUserId === subjectId);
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

  function answerOf(stored: StoredHrRecord, user: GatewayUser): HrRecord {
    const { history: _history, ownerUserId, reviewerUserId, secret: _secret, ...record } = stored;
    const { tenantId: _tenant, ...facts } = record;
    const subjectName = nameOfSubject(stored.subjectUserId);
    return {
      ...facts,
      actions: access.actionsOf(stored, user),
      data: { ...stored.data, ...factsFor(stored, user) },
      ownerName: people.nameOf(ownerUserId) ?? '',
      reviewerName: people.nameOf(reviewerUserId) ?? '',
      subjectName,
      // The staff entry may have got another name since.
      title: stored.kind === 'EMPLOYEE' && subjectName ? `${subjectName} 人事档案` : stored.title,
    };
  }

  function factsFor(stored: StoredHrRecord, user: GatewayUser): Record<string, unknown> {
    const { data, kind } = stored;
    if (kind === 'PERFORMANCE') {
      return { editableMetricNames: access.editableMetricNames(stored, user) };
    }
    if (kind !== 'SHIFT') return {};
    // Employees learn that a shift is theirs, not who else works in it.
    if (!access.accessOf(stored, user).manages) return { assignedSubjectIds: [], userIds: [] };
    const names = [data.userIds, data.assignedSubjectIds]
      .flat()
      .map((id) => [id, people.nameOf(String(id)) ?? nameOfSubject(String(id))]);
    return { userNames: Object.fromEntries(names) as Record<string, string> };
  }
}
