/*
 * Makes the product catalogue of a tenant from a fixed list, with validity days counted from
 * today, and tells which of these products the contract of an opportunity names. Both sides meet
 * in the id, which is derived from the tenant and the place in the list. The order of the list is
 * therefore part of the data: bought and productsFor refer to places by number.
 */
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import { seedId } from '../../core/seed';
import type { StoredOpportunity } from '../opportunities/opportunity-seed';
import type { StoredTrade } from './stored-trade';

type Sample = readonly [
  name: string,
  unitName: string,
  standardPrice: string,
  rest?: {
    currency?: string;
    /** Days from today */
    from?: number;
    inactive?: boolean;
    /**
     * 0 stands for whole units and differs from leaving it out, which is stored as null and read
     * as two decimals.
     */
    precision?: number;
    to?: number;
  },
];

/**
 * Add new entries at the end. Ids, codes and the places used further down follow from the
 * position, so an entry put in between would shift them.
 */
const samples: readonly Sample[] = [
  ['三坐标测量机 M700', '台', '428000.00', { precision: 0 }],
  ['高精度扫描测头组', '套', '36800.00'],
  ['陶瓷标准球', '件', '2600.00', { precision: 0 }],
  ['年度校准服务', '次', '18000.00'],
  ['产线视觉检测工位', '套', '265000.00', { precision: 0 }],
  ['工业相机 2000 万像素', '台', '14800.00', { precision: 0 }],
  ['冷链温湿度记录仪', '台', '1280.00', { precision: 0 }],
  ['温度监控平台年费', '年', '39600.00', { precision: 2 }],
  ['测量软件授权', '套', '58000.00'],
  ['高纯测试耗材', '千克', '86.50', { precision: 4 }],
  ['现场安装调试', '人天', '2400.00', { precision: 2 }],
  ['出口型测头套件', '套', '9600.00', { currency: 'USD' }],
  ['远程校准服务', '次', '1200.00', { currency: 'USD' }],
  ['三坐标测量机 M500', '台', '296000.00', { inactive: true, precision: 0 }],
  ['三坐标测量机 M900', '台', '518000.00', { from: 40, precision: 0 }],
  ['年中促销备件包', '包', '4980.00', { to: -15 }],
];

/** By the subject of an opportunity: what its contract names, as places in the list above. */
const bought: readonly [subject: string, products: readonly number[]][] = [
  ['三坐标', [0, 1, 10]],
  ['耗材', [9, 2, 3]],
  ['视觉', [4, 5, 10]],
  ['冷链', [6, 7]],
];

const idOf = (tenantId: string, index: number) => seedId(`product ${tenantId}`, index);

export function seedProducts(tenantId: string, now: number): StoredTrade<'products'>[] {
  const today = shanghaiToday(now);
  return samples.map(([name, unitName, standardPrice, rest = {}], index) => {
    // Without settings a product is in CNY, active, valid since 400 days ago and without an end.
    // M900 starts in 40 days and the mid-year pack ended 15 days ago, so both are ACTIVE but
    // outside their dates.
    const { currency = 'CNY', from = -400, inactive = false, precision = null, to } = rest;
    // Spaced 31 hours apart, so that times differ: the first product changed 62 hours ago, the
    // second 93.
    const updatedAt = new Date(now - (index + 2) * 31 * 60 * 60 * 1000).toISOString();
    const status = inactive ? 'INACTIVE' : 'ACTIVE';
    return {
      amountText: standardPrice,
      fields: {
        code: `CP-${1001 + index}`,
        currency,
        description: null,
        name,
        quantityPrecision: precision,
        specification: null,
        standardPrice,
        unitName,
        validFrom: addDays(today, from),
        validTo: to === undefined ? null : addDays(today, to),
      },
      history: [{ changedAt: updatedAt, fromStatus: null, reason: null, toStatus: status }],
      id: idOf(tenantId, index),
      kind: 'products',
      ownerUserId: '',
      status,
      tenantId,
      updatedAt,
    };
  });
}

export function productsFor(
  { currency, name }: StoredOpportunity,
  products: readonly StoredTrade<'products'>[],
  tenantId: string,
): StoredTrade<'products'>[] {
  // Dollar opportunities get the two dollar products whatever their name says. Otherwise the first
  // subject contained in the name decides, and place 3, the yearly calibration, stands in when
  // none fits.
  const places =
    currency === 'USD'
      ? [11, 12]
      : (bought.find(([subject]) => name.includes(subject))?.[1] ?? [3]);
  const wanted = new Set(places.map((index) => idOf(tenantId, index)));
  // Comes out in the order of the given products, not of the places: 9, 2, 3 gives 2, 3, 9 for a
  // list in seeded order. A place without a product is left out silently.
  return products.filter(({ id }) => wanted.has(id));
}

/** Decimal places of a quantity; units without a setting of their own take two. */
export const lineDecimalsOf = ({ fields }: StoredTrade<'products'>): number =>
  fields.quantityPrecision ?? 2;
