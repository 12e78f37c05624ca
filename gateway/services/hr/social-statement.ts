/*
 * Checks the contribution items of a policy and works out what a month costs employee and company.
 * Everything is calculated in bigint units, cents for money and millionths for rates, so that no
 * fraction is lost before the one rounding of each share. The amounts are worked out from a stored
 * policy without checking its items again, so items have to pass the check before they are stored.
 */
import type { SocialPolicyItem } from '../../../src/api/hr/record-fields';
import type { SocialItemLine } from '../../../src/api/hr/records';
import { centsOf, moneyText, sumOf } from '../../core/money';
import { textOf } from '../../core/text-of';
import { divided, unitsOf } from './decimals';
import type { Rounding } from './decimals';
import { refused } from './stored-record';
import type { StoredHrRecord } from './stored-record';

const RATE_PLACES = 6;
/**
 * The rate 1 in millionths: 0.08 becomes 80000, and anything above 1000000 is more than the whole
 * base.
 */
const WHOLE = 10n ** BigInt(RATE_PLACES);

/** The items of a policy as they were sent, or why they are not taken. */
export function checkPolicyItems(value: unknown): SocialPolicyItem[] {
  const items = (Array.isArray(value) ? value : []) as SocialPolicyItem[];
  if (items.length === 0 || items.length > 20) throw refused('险种 / 公积金规则须为1至20项。');
  const codes = new Set(items.map(({ code }) => textOf(code)));
  // A set drops duplicates, so fewer codes than items means that a code was used twice.
  if (codes.has('') || codes.size < items.length) throw refused('项目编码须填写且不能重复。');
  for (const item of items) {
    const name = textOf(item.name);
    if (!name) throw refused('请填写每一项的项目名称。');
    for (const rate of [item.employeeRate, item.employerRate]) {
      if (unitsOf(rate, RATE_PLACES, `${name}的比例`) > WHOLE) {
        throw refused(`${name}的比例须在0到1之间，例如8%填0.08。`);
      }
    }
    // The map yields exactly two values; the defaults are there for the type only. Equal limits
    // are allowed and fix the base at one amount.
    const [lower = 0n, upper = 0n] = [item.lowerBase, item.upperBase].map((base) =>
      unitsOf(base, 2, `${name}的基数上下限`),
    );
    if (lower > upper) throw refused(`${name}的基数下限不能高于上限。`);
    // The results are not used: both calls are made for the check of the amount, with the label
    // for its message.
    unitsOf(item.employeeFixed, 2, `${name}的固定费`);
    unitsOf(item.employerFixed, 2, `${name}的固定费`);
  }
  return items;
}

/** A month under a policy, from the bases of whoever is enrolled. */
export function amountsOf(policy: StoredHrRecord, enrollment: StoredHrRecord) {
  const { items, rounding } = policy.data as { items: SocialPolicyItem[]; rounding: Rounding };
  const bases = enrollment.secret as { base: string; employerBase: string };
  return statementOf({ items, rounding }, bases);
}

/** What a month costs employee and company, item by item. */
function statementOf(
  policy: { items: readonly SocialPolicyItem[]; rounding: Rounding },
  bases: { base: string; employerBase: string },
) {
  // The lines keep the order of the policy items. The totals below find the category of a line by
  // its index, so neither list may be sorted or filtered in between.
  const socialItems = policy.items.map((item): SocialItemLine => {
    const personalBase = within(item, bases.base);
    const companyBase = within(item, bases.employerBase);
    const isFixed = item.calculation === 'FIXED';
    return {
      code: item.code,
      companyAmount: isFixed ? fixed(item.employerFixed) : share(companyBase, item.employerRate),
      companyBase: isFixed ? '' : moneyText(companyBase),
      name: item.name,
      personalAmount: isFixed ? fixed(item.employeeFixed) : share(personalBase, item.employeeRate),
      personalBase: isFixed ? '' : moneyText(personalBase),
    };
  });
  // Adds up amounts that are already rounded, so a total matches the sum of the lines shown.
  const total = (category: string, amount: 'companyAmount' | 'personalAmount') =>
    moneyText(
      sumOf(
        socialItems
          .filter((_, nth) => policy.items[nth]?.category === category)
          .map((line) => line[amount]),
      ),
    );
  return {
    employeeHousing: total('HOUSING', 'personalAmount'),
    employeeSocial: total('SOCIAL', 'personalAmount'),
    employerHousing: total('HOUSING', 'companyAmount'),
    employerSocial: total('SOCIAL', 'companyAmount'),
    socialItems,
  };

  // A base of 10000.00 is 1000000 cents; times 80000 for a rate of 0.08 and divided by 1000000 it
  // gives 80000 cents, which is 800.00.
  function share(base: bigint, rate: string): string {
    return moneyText(divided(base * unitsOf(rate, RATE_PLACES, '比例'), WHOLE, policy.rounding));
  }
}

const fixed = (amount: string) => moneyText(centsOf(amount));

/**
 * With limits of 4000 and 20000, a base of 3000 counts as 4000 and one of 25000 as 20000.
 */
function within({ lowerBase, upperBase }: SocialPolicyItem, base: string): bigint {
  const [lower, upper, own] = [centsOf(lowerBase), centsOf(upperBase), centsOf(base)];
  if (own < lower) return lower;
  return own > upper ? upper : own;
}
