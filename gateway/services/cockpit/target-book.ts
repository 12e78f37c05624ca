/*
 * Keeps the monthly targets in one map by id, seeded when the part is made and shared by the
 * tenants, so lookups compare the tenant. An edit and an archiving go through the version check, a
 * new target through the check of its place. Both ways end in the log, which moves the version and
 * puts an entry on top of the history. Archived targets stay in the map, where they keep their
 * place taken and their history within reach.
 */
import type {
  BiMonthlyTarget,
  BiTargetHistoryEntry,
  BiTargetMetric,
  BiTargetWrite,
} from '../../../src/api/bi/bi-analytics';
import { biMonthQuery } from '../../../src/api/bi/bi-query';
import { isBiMoneyMetric } from '../../../src/api/bi/bi-format';
import { isTargetFor, targetFaults } from '../../../src/api/bi/target-rules';
import type { TargetPlace } from '../../../src/api/bi/target-rules';
import { directory } from '../../core/directory';
import { conflict, expectVersion, invalid, notFound } from '../../core/error';
import { centsOf, moneyText } from '../../core/money';
import { memberOf } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { moveVersion } from '../../core/version';
import { seedTargets } from './target-seed';

export interface StoredTarget extends BiMonthlyTarget {
  archived: boolean;
  /** The latest change first, at instants */
  history: BiTargetHistoryEntry[];
  tenantId: string;
}

/** The monthly targets of every tenant with their history. */
export function targetBook(gateway: Gateway) {
  const people = gateway.part(directory);
  const targets = new Map(seedTargets(gateway).map((target) => [target.id, target]));

  return { archive, find, own, of, save };

  /** Those that count; an archived one no longer does. */
  function of(tenantId: string): StoredTarget[] {
    return [...targets.values()].filter(
      (target) => target.tenantId === tenantId && !target.archived,
    );
  }

  // Sees active targets only, so an empty result does not mean that add would accept the place.
  function find(tenantId: string, place: TargetPlace): StoredTarget | undefined {
    return of(tenantId).find((target) => isTargetFor(target, place));
  }

  /** Also an archived one */
  function own(id: string | undefined, { tenantId }: GatewayUser): StoredTarget {
    const target = targets.get(id ?? '');
    // For a user of a tenant, an unknown id and the id of another tenant's target get the same
    // answer, which does not give away that the target exists.
    if (target?.tenantId !== tenantId) throw notFound('目标不存在或已不可访问。');
    return target;
  }

  function save(user: GatewayUser, write: BiTargetWrite): void {
    const faults = targetFaults(write, { editing: Boolean(write.id) });
    if (Object.keys(faults).length > 0) throw invalid(faults);
    // The detour through cents gives the stored amount one spelling, however it was typed.
    const targetValue = moneyText(centsOf(write.value));
    const reason = write.reason.trim();
    if (!write.id) return add(user, write, { reason, targetValue });
    // An edit takes over the value and the reason. Month, metric, currency and scope of the write
    // do not move the target.
    const target = current(user, write);
    Object.assign(target, { targetValue });
    // Follows the assignment, because the entry copies the value that holds after the change.
    log(target, user, '修改', reason);
  }

  function add(
    user: GatewayUser,
    write: BiTargetWrite,
    { reason, targetValue }: { reason: string; targetValue: string },
  ): void {
    const place = checkedPlace(user, write);
    const tenantId = user.tenantId ?? '';
    // Goes over the whole map instead of using find, since an archived target blocks its place
    // too.
    const taken = [...targets.values()].find(
      (target) => target.tenantId === tenantId && isTargetFor(target, place),
    );
    if (taken) {
      throw conflict(
        taken.archived
          ? '该月份、指标、币种和范围的目标已归档，不能重新新增。'
          : '该月份、指标、币种和范围已有目标，请编辑原目标。',
      );
    }
    const target: StoredTarget = {
      archived: false,
      currency: place.currency,
      history: [],
      id: crypto.randomUUID(),
      metric: place.metric as BiTargetMetric,
      scopeId: place.scopeId,
      scopeType: place.scopeType,
      targetMonth: place.month,
      targetValue,
      tenantId,
      updatedAt: gateway.clock.iso(),
    };
    targets.set(target.id, target);
    // Writes the first history entry, so a new target does not stay with the empty list above.
    log(target, user, '新增', reason);
  }

  function archive(user: GatewayUser, write: BiTargetWrite): void {
    const target = current(user, write);
    target.archived = true;
    log(target, user, '归档', write.reason.trim());
  }

  /** The stored target, as the user has seen it. */
  function current(user: GatewayUser, { expectedVersion, id }: BiTargetWrite): StoredTarget {
    const target = own(id, user);
    // Comes before the version check, so somebody with an outdated view learns of the archiving
    // and not of a version conflict.
    if (target.archived) throw conflict('该目标已归档，不能再修改。');
    // The time of the last change serves as the version.
    expectVersion(target.updatedAt, expectedVersion);
    return target;
  }

  function log(target: StoredTarget, user: GatewayUser, action: string, reason: string): void {
    // Has to run before updatedAt is read, so that the entry bears the time of this change and not
    // of the one before.
    moveVersion(gateway, target);
    const { targetValue, updatedAt: changedAt } = target;
    target.history.unshift({ action, changedAt, changedByUserId: user.id, reason, targetValue });
  }

  function checkedPlace(user: GatewayUser, write: BiTargetWrite): TargetPlace {
    const { currency, metric, month, scopeId, scopeType } = write;
    if (!isBiMoneyMetric(metric)) throw invalid({ metric: '目标只能按合同金额或实收金额设置。' });
    checkMonth(month);
    const department = people.departmentsOf(user.tenantId ?? '').some(({ id }) => id === scopeId);
    // Called for its check alone; the field name goes along for the error. In the other branch a
    // department must be one of the tenant's, and what is neither user nor department must name
    // the tenant itself.
    if (scopeType === 'USER') memberOf(gateway, user, scopeId, 'scopeId');
    else if (scopeType === 'DEPARTMENT' ? !department : scopeId !== user.tenantId) {
      throw invalid({ scopeId: '目标对象无效，请重新选择。' });
    }
    return { currency, metric, month, scopeId, scopeType };
  }
}

function checkMonth(month: string): void {
  try {
    // Run only to see whether it throws; the result is dropped, and the scope and currency are
    // fixed because the month alone is in question.
    biMonthQuery(month, 'SELF', 'CNY');
  } catch {
    throw invalid({ month: '请选择有效月份。' });
  }
}
