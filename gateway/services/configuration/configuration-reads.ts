/*
 * Answers the read requests for a tenant's configuration: the whole state for the settings page,
 * the part that concerns one kind of record, single published versions, and the dictionaries
 * shared between tenants. Everything about a tenant comes from the configuration book under the
 * caller's own tenant id, while shared dictionaries are a fixed list. Nothing is changed here.
 */
import type {
  ConfigurationDepartment,
  ConfigurationVersion,
  EffectiveConfiguration,
  SharedDictionary,
  TenantConfiguration,
} from '../../../src/api/configuration/tenant-configuration';
import type { DictionaryOption } from '../../../src/shared/business-configuration';
import { asked } from '../../core/asked';
import { directory } from '../../core/directory';
import { notFound } from '../../core/error';
import type { Gateway } from '../../core/types';
import { configurationBook } from './configuration-book';
import { sharedDictionaries } from './shared-dictionaries';

const base = '/crm-api/v1/tenant-configuration';

export function registerConfigurationReads(gateway: Gateway): void {
  const book = gateway.part(configurationBook);
  const { departmentsOf } = gateway.part(directory);
  const settings = { pages: ['/settings/business'] };

  gateway.get<never, TenantConfiguration>(
    base,
    ({ tenantId }) => book.answerOf(tenantId),
    settings,
  );

  gateway.get<never, ConfigurationDepartment[]>(
    `${base}/departments`,
    ({ tenantId }) => departmentsOf(tenantId).map(({ id, name }) => ({ id, name })),
    settings,
  );

  gateway.get<never, EffectiveConfiguration>(`${base}/effective/:entity`, (call) => {
    const { params, query, tenantId, user } = call;
    const wanted = query.get('version');
    // With `?version=2` the fields and dictionaries come from that published version; otherwise
    // they come from the one in force. `viewerTeams` follows the version in force either way.
    const spec = wanted ? versionOf(tenantId, wanted).spec : book.effective(tenantId);
    const fields = spec.fields.filter(({ entity }) => entity === params.entity);
    const { dictionaries } = spec;
    return { effective: { dictionaries, fields }, tenantId, viewerTeams: book.viewerTeams(user) };
  });

  // The search text is matched against type and label together. Options are left out of the list
  // and fetched by type through the next route.
  gateway.get<never, SharedDictionary[]>(
    `${base}/shared-dictionaries`,
    ({ query }) =>
      sharedDictionaries
        .filter(({ label, type }) => asked(query).names(`${type} ${label}`))
        .map(({ options, ...dictionary }) => dictionary),
    settings,
  );

  gateway.get<never, DictionaryOption[]>(
    `${base}/shared-dictionaries/:type/options`,
    ({ params }) => {
      const dictionary = sharedDictionaries.find(({ type }) => type === params.type);
      if (!dictionary) throw notFound('共享字典不存在。');
      // `sort` follows the order of the object's keys, and JavaScript puts whole-number keys
      // first, in ascending order.
      return Object.entries(dictionary.options).map(([value, label], sort) => ({
        label,
        sort,
        value,
      }));
    },
    settings,
  );

  gateway.get<never, ConfigurationVersion>(
    `${base}/versions/:version`,
    ({ params, tenantId }) => {
      const { spec, version } = versionOf(tenantId, params.version);
      return { effective: spec, publishedVersion: version, tenantId };
    },
    settings,
  );

  function versionOf(tenantId: string, wanted: string | undefined) {
    // Versions are compared as text: `2` finds version 2, but `02` finds nothing and ends as not
    // found.
    const found = book.of(tenantId).versions.find(({ version }) => String(version) === wanted);
    if (!found) throw notFound('没有这个发布版本。');
    return found;
  }
}
