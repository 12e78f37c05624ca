import type { SharedDictionary } from '../../../src/api/configuration/tenant-configuration';

/** Dictionaries of the user centre, of which configurations take copies. */
export const sharedDictionaries: (SharedDictionary & { options: Record<string, string> })[] = [
  {
    label: '行政区划（大区）',
    options: { east: '华东', south: '华南', north: '华北', central: '华中', west: '西部' },
    source: 'sys_dict_item',
    type: 'sys.region-area',
  },
  {
    label: '企业性质',
    options: { state: '国有企业', private: '民营企业', foreign: '外资企业', joint: '合资企业' },
    source: 'sys_dict_item',
    type: 'ENTERPRISE_NATURE',
  },
  {
    label: '结算方式',
    options: { transfer: '银行转账', bill: '银行承兑汇票', letter: '信用证' },
    source: 'sys_dict_item',
    type: 'settlement_method',
  },
  {
    label: '国民经济行业（门类）',
    options: { a: '农、林、牧、渔业', c: '制造业', f: '批发和零售业', g: '交通运输、仓储和邮政业' },
    source: 'dict_national_industry',
    type: 'national_industry',
  },
];
