/*
 * Takes in orders from outside shops and gives each an approved contract with its paper. A sync
 * checks the texts, prices the lines, holds their sum against the shop's total and looks for an
 * earlier entry of the same tenant, channel and order number. If that entry's contract still
 * stands, settled compares and updates it; otherwise contractFor finds or creates the buyer, adds
 * the contract and has the document generated. The entries sit in one list in memory and point to
 * contracts by id, so the list route tells number and amount as the contract has them now.
 */
import type {
  ExternalMallOrder,
  ExternalMallOrderSync,
  MallOrderStatus,
  SyncedMallOrder,
} from '../../../src/api/sales/contract-documents';
import { isSoundLine } from '../../../src/api/sales/mall-order-rules';
import type { ContractLine } from '../../../src/api/sales/trade-record-fields';
import { shanghaiToday } from '../../../src/shared/date-range';
import { centsOf, lineAmount, moneyText, sumOf } from '../../core/money';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook, stayOf } from '../customers/customer-book';
import { customerNumbering } from '../customers/numbering';
import { tradeBook, type StoredTrade } from '../trade/trade-book';
import { tradeNumbers } from '../trade/trade-numbers';
import { contractDocumentBook } from './contract-documents';
import { documentMasters } from './document-masters';
import { refusal } from './office-files';

interface StoredOrder extends Pick<
  ExternalMallOrder,
  'buyerName' | 'externalOrderNo' | 'id' | 'mallChannel'
> {
  contractId: string;
  /**
   * Moves only from PENDING_SIGN to EFFECTIVE; settled ignores a later message that says
   * PENDING_SIGN again.
   */
  orderStatus: MallOrderStatus;
  tenantId: string;
}

const path = '/crm-api/v1/external-mall-orders';

export function registerMallOrders(gateway: Gateway): void {
  const customers = gateway.part(customerBook);
  const documents = gateway.part(contractDocumentBook);
  const masters = gateway.part(documentMasters);
  const trade = gateway.part(tradeBook);
  /** Newest first */
  const orders: StoredOrder[] = [];

  gateway.get<never, ExternalMallOrder[]>(path, ({ tenantId, user }) => {
    // Keyed by id once per request. It also acts as the filter: an order whose contract this user
    // cannot see finds nothing here and drops out.
    const readable = new Map(trade.seenBy(user, 'contracts').map((one) => [one.id, one]));
    return orders.flatMap(({ contractId, externalOrderNo, id, mallChannel, ...order }) => {
      const contract = readable.get(contractId);
      if (order.tenantId !== tenantId || !contract) return [];
      // The name comes from the customer record, so a renamed customer shows the new name. The
      // name kept on the order serves to compare a repeated sync.
      return {
        buyerName: customers.customers.get(contract.fields.customerId)?.name ?? '',
        contractId,
        contractNo: contract.fields.number,
        externalOrderNo,
        id,
        mallChannel,
        totalAmount: contract.amountText ?? '',
      };
    });
  });

  gateway.post<ExternalMallOrderSync, SyncedMallOrder>(
    `${path}/sync`,
    ({ body, tenantId, user }) => {
      const buyerName = textOf(body.buyerName, 160, '买方企业全称');
      const externalOrderNo = textOf(body.externalOrderNo, 80, '外部商城订单号');
      const mallChannel = textOf(body.mallChannel, 40, '商城渠道编码');
      // Any status other than EFFECTIVE, even a missing one, counts as not yet signed.
      const orderStatus: MallOrderStatus =
        body.orderStatus === 'EFFECTIVE' ? 'EFFECTIVE' : 'PENDING_SIGN';
      const lines = linesOf(body, tenantId);
      // Cents as bigint, so the comparison is exact. This sum, not the total that the shop sent,
      // becomes the contract's amount.
      const total = sumOf(lines.map((line) => line.lineAmount));
      // The shop rounds each line by itself.
      const off = total - centsOf(body.totalAmount);
      // One cent of difference is allowed for each line, either way. With 3 lines that come to
      // 100.00, a sent total of 100.03 passes and 100.04 is refused.
      if ((off < 0n ? -off : off) > BigInt(lines.length)) {
        throw refusal('订单总金额与商品明细不符，请核对。');
      }
      // The same order number may come from two channels, or in two tenants, and means different
      // orders there.
      const earlier = orders.find(
        (order) =>
          order.tenantId === tenantId &&
          order.externalOrderNo === externalOrderNo &&
          order.mallChannel === mallChannel,
      );
      // One whose contract was voided is taken in anew.
      const stands = trade.find('contracts', earlier?.contractId)?.status !== 'VOIDED';
      // A first order has no earlier entry and is unknown either way. An entry whose contract
      // cannot be found still counts as known, so settled refuses it and no second contract is
      // written.
      const known = stands ? earlier : undefined;
      const contract = known
        ? settled(known, { buyerName, orderStatus, total: moneyText(total) })
        : contractFor({ ...body, buyerName }, lines, orderStatus, user);
      // The list changes only after contractFor has returned, so an order that it refuses leaves
      // no entry, and the entry of a voided contract stays until its successor exists. Taking that
      // one out keeps a single entry per order, which the search above relies on.
      if (!known) {
        if (earlier) orders.splice(orders.indexOf(earlier), 1);
        const { id: contractId } = contract;
        const order = { buyerName, contractId, externalOrderNo, mallChannel, orderStatus };
        orders.unshift({ ...order, id: crypto.randomUUID(), tenantId });
      }
      const { amountText, fields } = contract;
      return {
        contractNo: fields.number,
        externalOrderNo,
        orderStatus,
        totalAmount: amountText ?? '',
      };
    },
    { buttons: ['CRM_TRADE_WRITE'] },
  );

  /** An order that is there already has its contract; it may have been paid since. */
  function settled(
    order: StoredOrder,
    {
      buyerName,
      orderStatus,
      total,
    }: { buyerName: string; orderStatus: MallOrderStatus; total: string },
  ): StoredTrade<'contracts'> {
    const contract = trade.find('contracts', order.contractId);
    // Amounts can be compared as text because both were written by moneyText. The lines themselves
    // are not compared: other products for the same sum pass as the same order.
    if (!contract || contract.amountText !== total || order.buyerName !== buyerName) {
      throw refusal(
        `该外部订单已接入合同 ${contract?.fields.number ?? ''}，买方或金额与首次接入不一致。`,
      );
    }
    // Payment ends the wait for a signed scan, so the contract leaves PENDING_SCAN here. Repeating
    // the message changes nothing, since the order is EFFECTIVE by then.
    if (order.orderStatus === 'PENDING_SIGN' && orderStatus === 'EFFECTIVE') {
      order.orderStatus = orderStatus;
      contract.fields.complianceStatus = 'NOT_APPLICABLE';
      trade.touch(contract);
    }
    return contract;
  }

  function linesOf({ lines }: ExternalMallOrderSync, tenantId: string): ContractLine[] {
    if (!lines?.length || lines.length > 100) throw refusal('订单应包含1至100项商品明细。');
    const products = trade.of('products').filter((product) => product.tenantId === tenantId);
    return lines.map((line, nth) => {
      const { discountRate, productName, quantity, skuCode, unit, unitPrice } = line;
      // Checked before lineAmount below has to calculate with these texts. One unsound line
      // refuses the whole order, named by its position counted from 1.
      if (!isSoundLine(line)) {
        throw refusal(`第${nth + 1}行商品明细不完整，请核对编码、名称、数量、单价与让利。`);
      }
      // Shops know products by code. A code that is not found here does not stop the order: the
      // line keeps the shop's name and price, with an empty productId and no specification.
      const product = products.find(({ fields }) => fields.code === skuCode);
      return {
        discountRate,
        displayOrder: nth + 1,
        id: crypto.randomUUID(),
        lineAmount: lineAmount({ discountRate, quantity, unitPrice }),
        productId: product?.id ?? '',
        productName,
        quantity,
        quantityPrecision: 4,
        specification: product?.fields.specification,
        unitName: unit,
        unitPrice,
      };
    });
  }

  function contractFor(
    order: ExternalMallOrderSync,
    lines: ContractLine[],
    orderStatus: MallOrderStatus,
    user: GatewayUser,
  ): StoredTrade<'contracts'> {
    const { buyerName } = order;
    const tenantId = user.tenantId ?? '';
    // May come back without a number. The contract is then named after the order: order A17
    // becomes HT-A17.
    const reserved = gateway.part(tradeNumbers).reserve(tenantId, 'contracts').number;
    const today = shanghaiToday(gateway.clock.now());
    // The buyer is looked up while these fields are put together, before add runs, so a refused
    // buyer leaves no contract behind. The order was agreed in the shop, hence APPROVED from the
    // start.
    const contract = trade.add(user, 'contracts', {
      amountText: moneyText(sumOf(lines.map((line) => line.lineAmount))),
      fields: {
        complianceStatus: orderStatus === 'EFFECTIVE' ? 'NOT_APPLICABLE' : 'PENDING_SCAN',
        currency: 'CNY',
        customerId: buyerOf(buyerName, order.requestId, user),
        endDate: null,
        lines,
        name: `${buyerName} 商城订单购买合同`,
        number: reserved ?? `HT-${order.externalOrderNo}`,
        opportunityId: null,
        orderDate: today,
        primaryContactId: null,
        remark: `外部商城订单 ${order.mallChannel} · ${order.externalOrderNo}`,
        startDate: today,
      },
      status: 'APPROVED',
    });
    // Without a default master the templateId stays undefined, and generate is called all the
    // same.
    const master = masters.of(tenantId, 'PURCHASE_CONTRACT').find(({ isDefault }) => isDefault);
    documents.generate(contract, user, {
      customSlots: order.buyerTaxNo ? { buyer_tax_no: order.buyerTaxNo } : undefined,
      sellerName: order.sellerName,
      templateId: master?.id,
    });
    return contract;
  }

  /** The customer of this name, or a new one of whoever takes the order in. */
  function buyerOf(name: string, requestId: string, user: GatewayUser): string {
    const tenantId = user.tenantId ?? '';
    // Those that were merged into another one keep their names, and shops know them by these.
    const named = customers
      .ofTenant(tenantId)
      .filter((customer) => customer.name === name)
      .map(customers.successorOf);
    // Names are matched before the step to the successor: an order for a customer merged into
    // another lands on the surviving one. Several may share the name, and the first that is active
    // and that this user can edit is taken.
    const known = named.find(
      (customer) => customer.status === 'ACTIVE' && customers.accessOf(customer, user).canEdit,
    );
    if (known) return known.id;
    // None can be used as it is. One from the public pool is preferred, because the user can claim
    // it and send the order again; a new customer is created only when nobody has the name, which
    // avoids a double.
    const other = named.find(stayOf) ?? named[0];
    if (!other) {
      const customerNumber = gateway.part(customerNumbering).reserve(tenantId).number ?? '';
      const draft = { customerNumber, name, ownerUserId: user.id };
      return customers.create(user, draft, { reason: '外部商城订单接入', requestId }).id;
    }
    if (stayOf(other)) throw refusal(`客户“${other.name}”在公海中，请先领取，再接入该订单。`);
    throw refusal(`客户“${other.name}”已停用或不由您维护，请由其负责人接入该订单。`);
  }
}

/**
 * Anything that is not a string counts as empty and is refused. The length is measured after
 * trimming, and the trimmed text is what the caller gets.
 */
function textOf(value: unknown, max: number, label: string): string {
  const text = typeof value === 'string' ? value.trim() : '';
  if (!text || text.length > max) throw refusal(`请填写${label}，最多${max}字。`);
  return text;
}
