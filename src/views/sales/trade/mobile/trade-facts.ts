/*
 * Builds the labelled rows of a record's detail page. A table keyed by kind gives the key facts,
 * and productFacts gives a longer list for products alone. Names of related records come from the
 * record itself or from links read separately, which the caller passes in as Known along with a
 * lookup for owner names. The rows hold finished text, so a change in Known needs a new call to
 * show.
 */
import type { BusinessRecord } from '@/api/sales/trade-records';
import type { MobileFieldItem } from '@/components/mobile/detail';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import { type OwnerName } from '@/records/sales';

import {
  contractPeriodText,
  customerText,
  dateText,
  orDash,
  tradeCurrencyCode,
  tradeRecordTitle,
  tradeValidityText,
  trimmed,
  visitMethodLabel,
  visitSatisfactionLabel,
  type TradeMobileKind,
} from './trade-texts';
import type { TradeLinks } from './use-trade-links';

const text = (label: string, value: string): MobileFieldItem => ({ label, value });
const figure = (label: string, value: string): MobileFieldItem => ({ label, numeric: true, value });
/**
 * Returns a copy marked wide, so it can wrap a plain row or a numeric one.
 */
const wide = (field: MobileFieldItem): MobileFieldItem => ({ ...field, wide: true });

/**
 * What the page knows beyond the record: the linked records read so far and how to name an owner.
 */
interface Known {
  links: TradeLinks;
  ownerName: OwnerName;
  /** In place of a name while the links are read */
  unread?: string;
}

const time = (value: unknown) => formatShanghaiDateTime(trimmed(value));
/**
 * A name wins. Without one, the unread text appears only if there is an id to wait for; with no
 * id, or once unread is left out, the row shows a dash. So a dash does not prove that nothing is
 * linked.
 */
const linked = (label: string, id: unknown, name: string | undefined, { unread }: Known) =>
  text(label, orDash(name || (trimmed(id) && unread)));
/**
 * The two ids are alternatives: contactId is used unless it is null or undefined, then
 * primaryContactId. The name on the record goes before the one from the links.
 */
const contactField = ({ contactName, data }: BusinessRecord, known: Known) =>
  linked(
    '联系人',
    data.contactId ?? data.primaryContactId,
    contactName ?? known.links.contact,
    known,
  );
const opportunityField = ({ data, opportunityName }: BusinessRecord, known: Known) =>
  linked('关联商机', data.opportunityId, opportunityName ?? known.links.opportunity, known);
const contractField = ({ contractNumber, data }: BusinessRecord, known: Known) => {
  const { contract } = known.links;
  // A contract that has been read gives its full title, number and name; until then the bare
  // number on the record stands in.
  const name = contract ? tradeRecordTitle('contracts', contract) : contractNumber;
  return wide(linked('关联合同', data.contractId, name, known));
};

/** What tells most of a record, on top of its page. */
export const tradeKeyFacts: Readonly<
  Record<TradeMobileKind, (record: BusinessRecord, known: Known) => MobileFieldItem[]>
> = {
  contracts: (record, known) => [
    text('合同编号', orDash(record.data.number)),
    text('客户', customerText(record)),
    opportunityField(record, known),
    contactField(record, known),
    figure('签订日期', dateText(record.data.orderDate)),
    figure('合同期', contractPeriodText(record)),
    text('负责人', known.ownerName(record.data.ownerUserId)),
    ...(record.data.remark ? [wide(text('备注', trimmed(record.data.remark)))] : []),
  ],
  payments: (record, known) => [
    text('回款编号', orDash(record.data.number)),
    text('客户', customerText(record)),
    contractField(record, known),
    linked('回款计划', record.data.paymentPlanId, known.links.instalment, known),
    figure('回款日期', dateText(record.data.paymentDate)),
    text('收款方式', trimmed(record.data.paymentMethod) || '未填写'),
    wide(text('备注', orDash(record.data.remark))),
  ],
  products: (record) => [
    text('产品编码', orDash(record.data.code)),
    wide(figure('有效期', tradeValidityText(record))),
  ],
  // The closing rows depend on how the visit ended, so visitEnd adds them and gives none for a
  // visit still open.
  visits: (record, known) => [
    text('回访编号', orDash(record.data.number)),
    text('客户', customerText(record)),
    text('回访方式', visitMethodLabel(record.data.method)),
    figure('计划时间', time(record.data.plannedAt)),
    contactField(record, known),
    contractField(record, known),
    text('负责人', known.ownerName(record.data.ownerUserId)),
    wide(text('回访目的', orDash(record.data.purpose))),
    ...visitEnd(record),
  ],
};

/**
 * The two endings exclude each other: a cancelled visit shows its reason alone, a completed one
 * shows times, satisfaction and result. Any other status adds nothing, which keeps empty result
 * rows off a planned visit.
 */
function visitEnd({ data }: BusinessRecord): MobileFieldItem[] {
  if (data.status === 'CANCELLED') return [wide(text('取消原因', orDash(data.cancelReason)))];
  if (data.status !== 'COMPLETED') return [];
  return [
    figure('完成时间', time(data.completedAt)),
    text('满意度', visitSatisfactionLabel(data.satisfaction)),
    figure('下次跟进', time(data.nextFollowUpAt)),
    wide(text('回访结果', orDash(data.result))),
  ];
}

/**
 * Unlike the key facts, this shows every row whatever the record lacks; an absent end date reads
 * as unlimited and not as a dash.
 */
export function productFacts(record: BusinessRecord): MobileFieldItem[] {
  const { data } = record;
  return [
    text('产品编码', orDash(data.code)),
    wide(text('规格', orDash(data.specification))),
    text('计量单位', orDash(data.unitName)),
    text('数量小数位', precisionText(data.quantityPrecision)),
    text('币种', tradeCurrencyCode(record) || '—'),
    figure('生效日期', dateText(data.validFrom)),
    figure('结束日期', data.validTo ? dateText(data.validTo) : '不限'),
    wide(text('说明', orDash(data.description))),
  ];
}

function precisionText(places: unknown): string {
  // Zero is a real precision and has to be told from an absent one: 0 reads as whole numbers, 2 as
  // "2 位小数", while null, and also the text "2", count as not set and read as the default of the
  // unit.
  if (places === 0) return '整数';
  return Number.isInteger(places) ? `${String(places)} 位小数` : '按单位默认';
}
