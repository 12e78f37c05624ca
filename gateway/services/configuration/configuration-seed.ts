/*
 * Builds the configuration that the sample tenant starts with. Three small helpers fill in the
 * usual values of a field, a dictionary and a numbering rule, so the list below states only what
 * differs. The published configuration is built first, and both the draft and the older version
 * are derived from it: one adds a field, the other keeps only the first entries. The order of the
 * lists therefore matters.
 */
import type {
  BusinessConfiguration,
  ConfigDictionary,
  ConfigFieldSpec,
  ConfiguredEntity,
  NumberingRule,
} from '../../../src/shared/business-configuration';
import { emptyConfiguration } from '../../../src/shared/configuration-rules';

/**
 * `rest` is spread last, so whatever a caller passes replaces the default. Without it the result
 * is an active, optional, writable text field that is open to all teams and has no limits.
 */
const field = (
  entity: ConfiguredEntity,
  key: string,
  label: string,
  rest: Partial<ConfigFieldSpec> = {},
): ConfigFieldSpec => ({
  active: true,
  defaultValue: null,
  dictionaryKey: null,
  entity,
  key,
  label,
  maxLength: null,
  maximum: null,
  minimum: null,
  readMode: 'PLAIN',
  required: false,
  teamKey: null,
  type: 'TEXT',
  writable: true,
  ...rest,
});

/**
 * `sort` is the position in the object as written. Keys such as `100,499` keep that order, but a
 * plain whole number as key would move to the front.
 */
const dictionary = (
  key: string,
  label: string,
  options: Record<string, string>,
): ConfigDictionary => ({
  key,
  label,
  options: Object.entries(options).map(([value, text], sort) => ({ label: text, sort, value })),
});

/**
 * Numbers restart each month by Shanghai time and have at least four digits. A disabled rule keeps
 * its prefix, but no numbers are issued from it.
 */
const numbering = (entity: ConfiguredEntity, prefix: string, enabled = true): NumberingRule => ({
  enabled,
  entity,
  period: 'MONTH',
  prefix,
  timeZone: 'Asia/Shanghai',
  width: 4,
});

/** What the sample tenant has published; one field is for these departments alone. */
export function seedConfiguration(departmentIds: string[]): BusinessConfiguration {
  // Shared by the plain text fields below. The tests reach fields by position, for example index 2
  // for `main_products` and index 6 for `on_site_service`, so a new field belongs after those.
  const text = { maxLength: 200 };
  return {
    dictionaries: [
      dictionary('industry', '所属行业', {
        equipment: '装备制造',
        electronics: '电子信息',
        medical: '医药与医疗器械',
        food: '食品与农业',
        logistics: '仓储物流',
        energy: '能源与环保',
      }),
      dictionary('staff_range', '员工规模', {
        '1,99': '100 人以下',
        '100,499': '100 至 499 人',
        '500,1999': '500 至 1999 人',
        '2000,': '2000 人及以上',
      }),
      dictionary('decision_stage', '采购决策进度', {
        research: '调研选型',
        budget: '立项与预算',
        tender: '招标比价',
        approval: '内部审批',
      }),
      dictionary('contact_habit', '沟通偏好', {
        phone: '电话',
        wecom: '企业微信',
        email: '邮件',
        visit: '当面拜访',
      }),
    ],
    fields: [
      field('CUSTOMER', 'industry', '所属行业', {
        dictionaryKey: 'industry',
        required: true,
        type: 'DICT',
      }),
      field('CUSTOMER', 'staff_range', '员工规模', { dictionaryKey: 'staff_range', type: 'DICT' }),
      field('CUSTOMER', 'main_products', '主营产品', text),
      field('CUSTOMER', 'annual_demand', '年采购额（万元）', {
        maximum: '1000000',
        minimum: '0',
        type: 'DECIMAL',
      }),
      field('CUSTOMER', 'production_lines', '产线数量', { minimum: '0', type: 'INTEGER' }),
      field('CUSTOMER', 'framework_until', '框架协议到期日', { type: 'DATE' }),
      field('CUSTOMER', 'on_site_service', '需要驻场服务', {
        defaultValue: 'false',
        type: 'BOOLEAN',
      }),
      field('CUSTOMER', 'finance_phone', '财务联系电话', {
        maxLength: 20,
        readMode: 'MASKED',
      }),
      field('CUSTOMER', 'credit_limit', '授信额度（万元）', {
        minimum: '0',
        teamKey: 'management',
        type: 'DECIMAL',
      }),
      field('CUSTOMER', 'risk_note', '风控备注', { readMode: 'HIDDEN', writable: false }),
      field('CUSTOMER', 'old_grade', '原客户等级', { active: false, ...text }),
      field('LEAD', 'purchase_purpose', '采购用途', text),
      field('LEAD', 'expected_quantity', '预计数量', { minimum: '1', type: 'INTEGER' }),
      field('CONTACT', 'contact_habit', '沟通偏好', {
        dictionaryKey: 'contact_habit',
        type: 'DICT',
      }),
      field('OPPORTUNITY', 'decision_stage', '采购决策进度', {
        dictionaryKey: 'decision_stage',
        type: 'DICT',
      }),
      field('OPPORTUNITY', 'delivery_by', '期望交付日期', { type: 'DATE' }),
      field('CONTRACT', 'archive_place', '纸质合同存放处', text),
      field('PRODUCT', 'warranty_months', '质保月数', {
        defaultValue: '12',
        minimum: '0',
        type: 'INTEGER',
      }),
    ],
    numbering: [
      numbering('CUSTOMER', 'KH'),
      numbering('OPPORTUNITY', 'SJ'),
      numbering('CONTRACT', 'HT'),
      numbering('PAYMENT', 'HK'),
      numbering('INVOICE', 'KP'),
      numbering('VISIT', 'HF'),
      numbering('LEAD', 'XS', false),
      numbering('CAMPAIGN', 'HD'),
    ],
    teams: [{ departmentIds, descendants: true, key: 'management', label: '管理层' }],
  };
}

/** The draft is one step ahead: a field that is not published yet. */
export function seedDraft(published: BusinessConfiguration): BusinessConfiguration {
  // The field goes into a new array, so the published list does not gain it. The other lists are
  // the same objects in both configurations, and changing one in place would show in the other.
  const planned = field('CUSTOMER', 'renewal_plan', '续约计划', { maxLength: 500 });
  return { ...published, fields: [...published.fields, planned] };
}

/** What was in force before: without the fields that came later. */
export function seedFirstVersion(published: BusinessConfiguration): BusinessConfiguration {
  // Filtering comes before slicing, so these are the first three customer fields: `industry`,
  // `staff_range` and `main_products`. Parts not named here stay as the empty configuration gives
  // them.
  return {
    ...emptyConfiguration(),
    dictionaries: published.dictionaries.slice(0, 1),
    fields: published.fields.filter(({ entity }) => entity === 'CUSTOMER').slice(0, 3),
    numbering: published.numbering.slice(0, 1),
  };
}
