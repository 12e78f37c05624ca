/*
 * Answers the requests for monthly targets, their history, completion and ranking. Reading narrows
 * the tenant's targets to those the user may see; writing asks for an administrator and leaves the
 * remaining checks to the target book. Completion and ranking check the metric and the query here
 * and are worked out by the performance book.
 */
import type {
  BiCompletion,
  BiMonthlyTarget,
  BiPerformance,
  BiQuery,
  BiTargetHistoryEntry,
  BiTargetWrite,
} from '../../../src/api/bi/bi-analytics';
import { shanghaiClock } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import { forbidden } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import { visibleOwners } from '../../core/scope';
import type { Gateway, GatewayUser } from '../../core/types';
import { askedMetric, checkedQuery, cockpitPath, cockpitReaders } from './figures';
import { performanceBook } from './performance';
import { targetBook } from './target-book';
import type { StoredTarget } from './target-book';

const path = `${cockpitPath}/targets`;
/**
 * Adds a button right to what readers need; the handlers ask for an administrator on top of it.
 */
const writers = { ...cockpitReaders, buttons: ['CRM_BI_TARGET_MANAGE'] };

/** Monthly targets, how far they are reached, and who reached most. */
export function registerTargets(gateway: Gateway): void {
  const book = gateway.part(targetBook);
  const people = gateway.part(directory);
  const performance = gateway.part(performanceBook);

  // Without a month or currency in the query the comparison is with null, which no target matches,
  // so the list comes back empty.
  gateway.get<never, BiMonthlyTarget[]>(
    path,
    ({ query, user }) =>
      book
        .of(user.tenantId ?? '')
        .filter(({ targetMonth }) => targetMonth === query.get('month'))
        .filter(({ currency }) => currency === query.get('currency'))
        .filter((target) => mayRead(target, user))
        .map(answerOf),
    cockpitReaders,
  );

  gateway.get<never, BiTargetHistoryEntry[]>(
    `${path}/:id/history`,
    ({ params, user }) => {
      // Looked up by own, so the history of an archived target can still be read. An id outside
      // the tenant fails here, before the question of rights comes up.
      const target = book.own(params.id, user);
      if (!mayRead(target, user)) throw forbidden();
      // Copies the entries, since the stored ones have to keep their instants; the reader gets
      // Shanghai time.
      return target.history.map((entry) => ({
        ...entry,
        changedAt: shanghaiClock(Date.parse(entry.changedAt)).replace('T', ' '),
      }));
    },
    cockpitReaders,
  );

  gateway.post<BiTargetWrite>(
    path,
    ({ body, user }) => {
      expectAdministrator(user);
      book.save(user, body);
    },
    writers,
  );

  gateway.post<BiTargetWrite>(
    `${path}/:id/archive`,
    ({ body, params, user }) => {
      expectAdministrator(user);
      // The id of the path is put last and wins over one in the body.
      book.archive(user, { ...body, id: params.id });
    },
    writers,
  );

  gateway.post<BiQuery, BiCompletion>(
    `${cockpitPath}/completion/:metric`,
    ({ body, params, user }) =>
      performance.completionOf(askedMetric(params.metric), user, checkedQuery(body)),
    cockpitReaders,
  );

  gateway.post<BiQuery, BiPerformance>(
    `${cockpitPath}/performance/:metric`,
    ({ body, params, user }) =>
      performance.rankingOf(askedMetric(params.metric), user, checkedQuery(body)),
    cockpitReaders,
  );

  function answerOf(stored: StoredTarget): BiMonthlyTarget {
    // Takes off what is for the gateway alone; the history has a route of its own.
    const { archived: _, history: __, tenantId: ___, ...target } = stored;
    const scopeName = people.departmentName(target.scopeId);
    // Without a department name nothing is spread in, so the field is absent instead of empty.
    return { ...target, ...(scopeName && { scopeName }) };
  }

  /** What is in the user's range, and for everybody what his department and he himself are to reach. */
  function mayRead({ scopeId, scopeType }: StoredTarget, user: GatewayUser): boolean {
    if (isAdministrator(user) || user.dataScopes.includes('TENANT')) return true;
    // A user's target follows the same range as the records that user owns.
    if (scopeType === 'USER') return visibleOwners(user, gateway.users).has(scopeId);
    const own = people.member(user.id)?.departmentId === scopeId;
    // A company target falls through to false here, so it is left to those let in by the first
    // line.
    return scopeType === 'DEPARTMENT' && user.dataScopes.includes('DEPT') && own;
  }
}

function expectAdministrator(user: GatewayUser): void {
  if (!isAdministrator(user)) throw forbidden('只有租户管理员可以维护月度目标。');
}
