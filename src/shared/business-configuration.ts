/** What a tenant configures of its business records. Records are entered against the published state. */
export interface BusinessConfiguration {
  dictionaries: ConfigDictionary[];
  fields: ConfigFieldSpec[];
  numbering: NumberingRule[];
  teams: TeamScope[];
}

export type ConfiguredEntity =
  | 'CAMPAIGN'
  | 'CONTACT'
  | 'CONTRACT'
  | 'CUSTOMER'
  | 'INVOICE'
  | 'LEAD'
  | 'OPPORTUNITY'
  | 'PAYMENT'
  | 'PRODUCT'
  | 'VISIT';

export type ConfigFieldType = 'BOOLEAN' | 'DATE' | 'DECIMAL' | 'DICT' | 'INTEGER' | 'TEXT';

/** `MASKED` values reach a screen only masked and can be replaced, never read; `HIDDEN` ones not at all. */
export type FieldReadMode = 'HIDDEN' | 'MASKED' | 'PLAIN';

/** A custom field, known by its entity and key. */
export interface ConfigFieldSpec {
  /** In use once published; a field that was switched off keeps its history. */
  active: boolean;
  defaultValue: null | string;
  /** Of a `DICT` field: the dictionary that holds its options. */
  dictionaryKey: null | string;
  entity: ConfiguredEntity;
  key: string;
  label: string;
  maxLength: null | number;
  maximum: null | string;
  minimum: null | string;
  readMode: FieldReadMode;
  required: boolean;
  /** The department scope whose people see the field; everyone who may read the record without one. */
  teamKey: null | string;
  type: ConfigFieldType;
  writable: boolean;
}

export interface ConfigDictionary {
  key: string;
  label: string;
  options: DictionaryOption[];
}

export interface DictionaryOption {
  label: string;
  sort: number;
  value: string;
}

/** How the records of one kind are numbered; publishing never restarts a serial. */
export interface NumberingRule {
  enabled: boolean;
  entity: ConfiguredEntity;
  /** When the serial starts anew. */
  period: 'DAY' | 'MONTH' | 'NONE';
  prefix: string;
  timeZone: string;
  /** Digits of the serial. */
  width: number;
}

/** Departments to whose people a custom field can be narrowed. */
export interface TeamScope {
  departmentIds: string[];
  descendants: boolean;
  key: string;
  label: string;
}
