/*
 * Builds the demo leads in two groups. Open leads come from crossing needs with companies, and
 * their fields are derived from the running index, so the ids and the mix of states repeat from
 * run to run while dates count back from the gateway clock. Converted leads are derived from
 * existing customers, and making them also writes a source entry into each customer used.
 */
import type { LeadSource, LeadStatus } from '../../../src/api/sales/leads';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import type { StoredLead } from './lead-book';

const companies = [
  ...['嘉兴南湖光伏科技', '绍兴越城印染', '温州瓯江阀门', '台州黄岩模具', '金华婺城电动工具'],
  ...['湖州安吉家具', '常州武进机器人', '南通通州船舶', '扬州广陵照明', '徐州云龙工程机械'],
  ...['芜湖镜湖汽车电子', '泉州鲤城鞋材', '珠海香洲打印耗材', '东莞松山湖传感器'],
];
const needs = ['产线改造咨询', '年度设备采购', '质检系统升级', '备件长期供应'];
const contacts = ['钱文博', '许静', '邓国强', '曹雨薇', '彭磊'];
/**
 * Cycled by index; NEW fills three of the six places, so about half the open leads start there.
 */
const statuses: LeadStatus[] = ['NEW', 'NEW', 'QUALIFIED', 'NEW', 'DISQUALIFIED', 'QUALIFIED'];
const sources: LeadSource[] = ['MANUAL', 'INBOUND_SUBMISSION', 'IMPORT', 'MARKETING_CAMPAIGN'];
const day = 24 * 60 * 60 * 1000;

/** Some fifty open or disqualified leads of the first tenant, then those that became customers. */
export function seedLeads(gateway: Gateway): StoredLead[] {
  const start = gateway.clock.now();
  const tenantId = gateway.users[0]?.tenantId ?? '';
  const owners = gateway.users.filter((user) => user.tenantId === tenantId).slice(0, 3);
  // 4 needs times 14 companies gives 56 leads. The need is the outer loop, so indexes 0 to 13
  // share the first one.
  const open = needs
    .flatMap((need) => companies.map((company) => [`${company}${need}`, `${company}有限公司`]))
    .map(([name = '', companyName = ''], index) => {
      // Each lead is 0.8 days older than the one before: index 0 was created 19.2 hours ago, index
      // 55 44.8 days ago.
      const createdAt = new Date(start - (index + 1) * 0.8 * day).toISOString();
      // Indexes 9, 19, 29, 39 and 49 stay unassigned; the rest rotate among up to three owners.
      // Without owners the remainder is NaN, the lookup finds nothing and the owner becomes null.
      const ownerUserId = index % 10 === 9 ? null : (owners[index % owners.length]?.id ?? null);
      return {
        contactValues: {
          email: index % 2 === 0 ? `lead${index}@example.cn` : '',
          mobile: `139${String(30_000_000 + index * 211).slice(-8)}`,
          updatedAt: createdAt,
        },
        control: {
          companyName,
          contactName: contacts[index % contacts.length],
          deleted: false,
          enabled: index % 12 !== 11,
          intention: '希望在下个季度完成选型，需要现场勘查与报价。',
          sourceNote: index % 3 === 0 ? '老客户介绍' : '',
        },
        lead: {
          createdAt,
          id: seedId('lead', index),
          name,
          ownerUserId,
          sourceType: sources[index % sources.length] ?? 'MANUAL',
          status: statuses[index % statuses.length] ?? 'NEW',
          updatedAt: createdAt,
        },
        ownerHistory: [],
        shares: new Map(),
        tenantId,
      };
    });
  return [...open, ...seedConverted(gateway, tenantId)];
}

/** Every fifth customer started as a lead. */
function seedConverted(gateway: Gateway, tenantId: string): StoredLead[] {
  // The filter takes customers 0, 5, 10 and so on, and map then counts the survivors 0, 1, 2, so
  // the seed ids have no gaps.
  return gateway
    .part(customerBook)
    .ofTenant(tenantId)
    .filter((_, index) => index % 5 === 0)
    .map((customer, index) => {
      const id = seedId('converted-lead', index);
      const name = `${customer.name.slice(0, 4)}设备询价`;
      // One half of the link; convertedCustomerId below is the other. This changes the customer in
      // place, so a second run would add the same source again.
      customer.sources.push({ leadId: id, name });
      return {
        contactValues: { email: '', mobile: '', updatedAt: customer.createdAt },
        control: {
          companyName: customer.name,
          deleted: false,
          enabled: true,
          intention: '新厂区需要两台检测设备，预算约130万元，希望一季度完成安装。',
        },
        lead: {
          convertedCustomerId: customer.id,
          createdAt: new Date(Date.parse(customer.createdAt) - 12 * day).toISOString(),
          id,
          name,
          ownerUserId: customer.ownerUserId ?? null,
          sourceType: sources[index % sources.length] ?? 'MANUAL',
          status: 'CONVERTED',
          updatedAt: customer.createdAt,
        },
        ownerHistory: [],
        shares: new Map(),
        tenantId,
      };
    });
}
