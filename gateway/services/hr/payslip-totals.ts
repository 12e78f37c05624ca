import { moneyText, sumOf } from '../../core/money';

/** What a payslip comes to, from the amounts registered in it. */
export function payslipTotals(values: Record<string, string>) {
  const sum = (...keys: string[]) => sumOf(keys.map((key) => values[key]));
  const gross = sum('allowance', 'basic', 'bonus');
  const withheld = sum('deduction', 'employeeHousing', 'employeeSocial', 'incomeTax');
  return {
    employerCost: moneyText(gross + sum('employerHousing', 'employerSocial')),
    gross: moneyText(gross),
    net: moneyText(gross - withheld),
  };
}
