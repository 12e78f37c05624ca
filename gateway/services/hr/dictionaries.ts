/*
 * Answers dictionary queries from a fixed table, turning each label and code into an item of the
 * list. Codes are texts, so leading zeros as in 01 survive.
 */
import type { DictItem } from '../../../src/api/hr/master';
import type { Gateway } from '../../core/types';

/** Dictionaries of the user centre, each label with its code */
export const dictionaries = {
  active_status: { 在岗: '1', 离岗: '2', 退休: '3' },
  ethnic_group: {
    汉族: '01',
    蒙古族: '02',
    回族: '03',
    苗族: '06',
    壮族: '08',
    土家族: '15',
    畲族: '22',
  },
  gender: { 男: '1', 女: '2' },
  marital_status: { 未婚: '10', 已婚: '20', 离婚: '40' },
  nationality: { 中国: 'CN', 德国: 'DE', 日本: 'JP', 韩国: 'KR' },
  position: { 管理: '1', 专业技术: '2', 生产操作: '3', 营销: '4' },
  subject_type: {
    机械工程: '0802',
    电气工程: '0808',
    计算机: '0809',
    工商管理: '1202',
    会计学: '120203',
  },
  technical_qualifications: { 初级: '1', 中级: '2', 高级: '3' },
  yes_no_type: { 是: '1', 否: '0' },
} as const satisfies Record<string, Record<string, string>>;

export function registerDictionaries(gateway: Gateway): void {
  // A map finds only the names listed above; a plain object would also answer to inherited ones
  // such as constructor.
  const known = new Map<string, Record<string, string>>(Object.entries(dictionaries));

  gateway.get<never, { code: number; data: DictItem[] }>('/admin/dict/item/list', ({ query }) => {
    // An unknown or missing dictType gives an empty list with code 0, not an error.
    const items = known.get(query.get('dictType') ?? '') ?? {};
    const data = Object.entries(items).map(([label, itemValue]) => ({ itemValue, label }));
    return { code: 0, data };
  });
}
