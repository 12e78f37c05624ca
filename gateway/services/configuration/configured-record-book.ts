/*
 * Keeps the custom field values, revision and business number of each record, and builds the view
 * of a record that a given user may see. Reading and saving share the same filter of visible
 * fields and the same option lists, so a save accepts just what the reader was offered. A save
 * compares versions, checks every value on a copy, stores the copy and then gives the record a
 * number if it has none. The book also tells the customer book how custom data is counted and
 * moved between customers.
 */
import type {
  ConfiguredRecord,
  ConfiguredRecordWrite,
} from '../../../src/api/configuration/configured-records';
import type {
  ConfigFieldSpec,
  ConfiguredEntity,
  DictionaryOption,
} from '../../../src/shared/business-configuration';
import { faultOfValue } from '../../../src/shared/custom-field-value';
import { conflict, invalid } from '../../core/error';
import { maskValue } from '../../core/mask';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { customerNumbering } from '../customers/numbering';
import { configurationBook } from './configuration-book';
import { seedCustomerValues } from './customer-values-seed';
import { ownNumberOf } from './own-number';

interface StoredValues {
  /** Moves when the record becomes another one than its custom data was read for. */
  baseVersion: number;
  businessNumber: string;
  revision: number;
  values: Map<string, string>;
}

/** The custom data of all records. */
export function configuredRecordBook(gateway: Gateway) {
  const configuration = gateway.part(configurationBook);
  const customers = gateway.part(customerBook);
  const records = new Map<string, StoredValues>();
  // Has to run after the three constants above, since seeding reads the customers and fills the
  // map.
  seed();
  customers.belongings.push({
    count: (id) => of('CUSTOMER', id).values.size,
    kind: 'customData',
    /** What the customer that stays has already is kept. */
    move(from, to) {
      const [source, target] = [of('CUSTOMER', from), of('CUSTOMER', to)];
      // Later entries win in a Map. With industry "food" on the source and "medical" on the
      // target, the target keeps "medical" and gains only the keys it lacked.
      target.values = new Map([...source.values, ...target.values]);
      // Makes a save that was prepared before the move fail its version check.
      target.revision += 1;
    },
  });

  function of(entity: ConfiguredEntity, recordId: string): StoredValues {
    const key = `${entity} ${recordId}`;
    const empty = { baseVersion: 1, businessNumber: '', revision: 0, values: new Map() };
    const known = records.get(key) ?? empty;
    // Even a read stores the empty entry, so that callers get the object the map holds and can
    // change it directly.
    records.set(key, known);
    return known;
  }

  /** The fields that a user sees on a record; one that is out of use only with a value to keep. */
  function fieldsFor(entity: ConfiguredEntity, { values }: StoredValues, user: GatewayUser) {
    // A field without a team key is open to everyone; one with a key needs a viewer team of this
    // user. An empty stored text does not count as a value to keep.
    const teams = configuration.viewerTeams(user);
    return configuration
      .effective(user.tenantId ?? '')
      .fields.filter((field) => field.entity === entity)
      .filter(({ teamKey }) => !teamKey || teams.includes(teamKey))
      .filter(({ active, key }) => active || values.get(key));
  }

  /** A record keeps an option that went out of use since, under its last name. */
  function optionsOf(
    { dictionaryKey, key, readMode }: ConfigFieldSpec,
    tenantId: string,
    { values }: StoredValues,
  ) {
    // Versions run from newest to oldest, so the first list is the current one and the search
    // through the former ones finds the latest label.
    const [current = [], ...former] = configuration
      .of(tenantId)
      .versions.map(({ spec }) => spec.dictionaries.find((known) => known.key === dictionaryKey))
      .map((dictionary) => dictionary?.options ?? []);
    // For a field that is not PLAIN nothing is looked up, as an extra option would give away the
    // hidden value.
    const held = readMode === 'PLAIN' ? values.get(key) : undefined;
    const isHeld = ({ value }: DictionaryOption) => value === held;
    const kept = current.some(isHeld) ? undefined : former.flat().find(isHeld);
    // Sorting works in place, so it is done on a copy; the list itself belongs to the published
    // version.
    return [...current]
      .sort((one, other) => one.sort - other.sort)
      .concat(kept ?? [])
      .map(({ label, value }) => ({ label, value }));
  }

  function recordOf(
    entity: ConfiguredEntity,
    recordId: string,
    user: GatewayUser,
    writable: boolean,
  ): ConfiguredRecord {
    const stored = of(entity, recordId);
    const tenantId = user.tenantId ?? '';
    const { numbering } = configuration.effective(tenantId);
    return {
      baseVersion: stored.baseVersion,
      businessNumber: ownNumberOf(gateway, entity, recordId) || stored.businessNumber,
      configurationVersion: versionOf(tenantId),
      entity,
      fields: fieldsFor(entity, stored, user).map((field) => ({
        active: field.active,
        defaultValue: field.readMode === 'PLAIN' ? field.defaultValue : null,
        key: field.key,
        label: field.label,
        options: field.type === 'DICT' ? optionsOf(field, tenantId, stored) : [],
        readMode: field.readMode,
        required: field.required,
        type: field.type,
        value: shownValue(field, stored.values.get(field.key)),
        writable: field.writable && field.active,
      })),
      numberEnabled: numbering.some((rule) => rule.entity === entity && rule.enabled),
      recordId,
      revision: stored.revision,
      writable,
    };
  }

  function save(
    entity: ConfiguredEntity,
    recordId: string,
    user: GatewayUser,
    write: ConfiguredRecordWrite,
  ): void {
    const stored = of(entity, recordId);
    const tenantId = user.tenantId ?? '';
    // Three numbers guard a save: published configuration, custom data and base record. With
    // version 2, revision 0 and base 1 the text is "2,0,1", and a difference in any of them is a
    // conflict.
    const current = [versionOf(tenantId), stored.revision, stored.baseVersion].join();
    const { baseVersion, configurationVersion, expectedRevision } = write;
    if ([configurationVersion, expectedRevision, baseVersion].join() !== current) {
      throw conflict('自定义资料或业务配置已变化，请重新打开记录后再保存。');
    }
    const fields = fieldsFor(entity, stored, user);
    // All changes go to a copy, so a refusal halfway through leaves the stored values as they
    // were.
    const values = new Map(stored.values);
    for (const [key, value] of Object.entries(write.values)) {
      // The search covers only fields this user sees, so a field of another team is answered like
      // an unknown key.
      const field = fields.find((known) => known.key === key);
      if (!field?.active || !field.writable) throw refuse(key, '包含未知或不可维护的字段。');
      const fault = faultOfValue(field, value, optionsOf(field, tenantId, stored));
      if (fault) throw refuse(key, fault);
      // What was left blank on purpose does not take the default again.
      if (value.trim() || field.defaultValue) values.set(key, value.trim());
      else values.delete(key);
    }
    // Looks at the merged values, so a required field may be left out of the write if it was
    // filled earlier.
    const missing = fields.find(
      (field) => field.active && field.required && !values.get(field.key),
    );
    if (missing) throw refuse(missing.key, `请填写“${missing.label}”。`);

    stored.values = values;
    stored.revision += 1;
    // A number is issued once, at the first save that finds none; later saves stop here.
    if (stored.businessNumber || ownNumberOf(gateway, entity, recordId)) return;
    const customer = entity === 'CUSTOMER' && customers.customers.get(recordId);
    stored.businessNumber =
      (customer
        ? gateway.part(customerNumbering).issue(tenantId)
        : configuration.issueNumber(tenantId, entity)) ?? '';
    // The customer carries the number too, so that both places show the same one.
    if (customer) customer.customerNumber = stored.businessNumber;
  }

  const versionOf = (tenantId: string) => configuration.of(tenantId).versions[0]?.version ?? 0;

  function seed() {
    [...customers.customers.values()].forEach((customer, index) => {
      const values = seedCustomerValues(index);
      // The index counts customers of all tenants, though only those of the first user's tenant
      // receive values.
      if (!values || customer.tenantId !== gateway.users[0]?.tenantId) return;
      const stored = of('CUSTOMER', customer.id);
      // Gives revisions 1, 2, 3, 1 and so on, as if some records had been saved more often.
      stored.revision = 1 + (index % 3);
      stored.values = new Map(Object.entries(values));
    });
  }

  return { of, recordOf, save };
}

const refuse = (field: string, message: string) => invalid({ [field]: message }, message);

function shownValue({ readMode }: ConfigFieldSpec, value: string | undefined): null | string {
  // A PLAIN value is shown as it is, a MASKED one through the mask, and any other mode gives null
  // even when a value is stored.
  if (readMode === 'PLAIN') return value ?? null;
  return value && readMode === 'MASKED' ? maskValue(value) : null;
}
