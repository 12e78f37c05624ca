/*
 * Keeps the configuration of each tenant in memory: a draft, and the published versions of which
 * the first is in force. `of` creates an entry on first use and then hands out that same object,
 * so a caller that changes it changes the stored state. Team membership and record numbers follow
 * the version in force, never the draft. The number counters live in a map of their own, which
 * publishing does not reset.
 */
import type {
  ConfigurationHistoryEntry,
  TenantConfiguration,
} from '../../../src/api/configuration/tenant-configuration';
import type {
  BusinessConfiguration,
  ConfiguredEntity,
} from '../../../src/shared/business-configuration';
import { emptyConfiguration } from '../../../src/shared/configuration-rules';
import { directory } from '../../core/directory';
import type { Gateway, GatewayUser } from '../../core/types';
import { configurationLimits } from './configuration-faults';
import { seedConfiguration, seedDraft, seedFirstVersion } from './configuration-seed';

export interface PublishedVersion extends ConfigurationHistoryEntry {
  spec: BusinessConfiguration;
}

interface StoredConfiguration {
  draft: BusinessConfiguration;
  revision: number;
  /** Newest first; the first one is in force. */
  versions: PublishedVersion[];
}

const day = 24 * 60 * 60 * 1000;

/** The configuration of every tenant; whoever needs custom fields or record numbers asks here. */
export function configurationBook(gateway: Gateway) {
  const { departmentsOf, isUnder } = gateway.part(directory);
  const tenants = new Map<string, StoredConfiguration>();
  const serials = new Map<string, number>();

  function of(tenantId: string): StoredConfiguration {
    const known = tenants.get(tenantId) ?? seed(tenantId);
    tenants.set(tenantId, known);
    return known;
  }

  function seed(tenantId: string): StoredConfiguration {
    // Only the first tenant has configured anything.
    if (tenantId !== gateway.users[0]?.tenantId) {
      return { draft: emptyConfiguration(), revision: 1, versions: [] };
    }
    // The top department is left out because the seeded scope includes descendants; with it, the
    // scope would cover everybody.
    const closed = departmentsOf(tenantId).filter(
      ({ name, parentId }) => parentId && !name.includes('销售'),
    );
    const published = seedConfiguration(closed.map(({ id }) => id));
    const version = (
      number: number,
      daysAgo: number,
      reason: string,
      spec: BusinessConfiguration,
    ) => ({
      actor: '周明哲',
      publishedAt: new Date(gateway.clock.now() - daysAgo * day).toISOString(),
      reason,
      spec,
      version: number,
    });
    return {
      draft: seedDraft(published),
      revision: 4,
      versions: [
        version(2, 41, '补充客户采购资料与商机交付字段', published),
        version(1, 230, '首次启用客户自定义资料', seedFirstVersion(published)),
      ],
    };
  }

  // A tenant that has published nothing gets an empty configuration, so callers need no check for
  // a missing one.
  const effective = (tenantId: string) => of(tenantId).versions[0]?.spec ?? emptyConfiguration();

  function answerOf(tenantId: string): TenantConfiguration {
    const { draft, revision, versions } = of(tenantId);
    return {
      draft,
      effective: effective(tenantId),
      history: versions.map(({ spec, ...entry }) => entry),
      limits: configurationLimits,
      publishedVersion: versions[0]?.version ?? null,
      revision,
      tenantId,
    };
  }

  /** Keys of the published department scopes that a user belongs to. */
  function viewerTeams(user: GatewayUser): string[] {
    const tenantId = user.tenantId ?? '';
    // A user carries the name of a department, not its id. If no name matches, `own` is undefined
    // and the user belongs to no scope.
    const own = departmentsOf(tenantId).find(({ name }) => name === user.department);
    return effective(tenantId)
      .teams.filter(({ departmentIds, descendants }) =>
        departmentIds.some((id) => own && (descendants ? isUnder(own.id, id) : own.id === id)),
      )
      .map(({ key }) => key);
  }

  /** The next number of a kind of record, or none when its numbers are typed by hand. */
  function issueNumber(tenantId: string, entity: ConfiguredEntity): string | undefined {
    const rule = effective(tenantId).numbering.find((entry) => entry.entity === entity);
    if (!rule?.enabled) return undefined;
    const { timeZone } = rule;
    // The `sv-SE` format gives year, month and day as `2030-03-09`, so a period can be cut from
    // the front. The rule's time zone decides which day it is around midnight.
    const today = new Intl.DateTimeFormat('sv-SE', { timeZone }).format(gateway.clock.now());
    // For that day, MONTH keeps 7 characters and becomes `203003`, while DAY becomes `20300309`.
    // NONE leaves an empty text, which is filtered out of the finished number.
    const length = { DAY: 10, MONTH: 7, NONE: 0 }[rule.period];
    const period = today.slice(0, length).replaceAll('-', '');
    // The period is part of the key, so a new month starts a new count. The first number with
    // prefix KH, a monthly period and width 4 is `KH-203003-1001`.
    const counter = [tenantId, entity, period].join(' ');
    // The sample records have used up the lower ones.
    const serial = (serials.get(counter) ?? 1000) + 1;
    serials.set(counter, serial);
    return [rule.prefix, period, String(serial).padStart(rule.width, '0')]
      .filter(Boolean)
      .join('-');
  }

  return { answerOf, effective, issueNumber, of, viewerTeams };
}
