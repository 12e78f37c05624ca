/**
 * Supplies made-up custom field values for sample customers, chosen by their position. All values
 * are texts, numbers and booleans included, as the record book stores them.
 */
const samples: Record<string, string>[] = [
  {
    annual_demand: '860.5',
    credit_limit: '200',
    finance_phone: '13857161024',
    framework_until: '2027-06-30',
    industry: 'equipment',
    main_products: '三坐标测量仪、光学影像仪',
    on_site_service: 'true',
    production_lines: '4',
    risk_note: '曾逾期一次，已结清',
    staff_range: '100,499',
  },
  {
    annual_demand: '320',
    industry: 'electronics',
    main_products: '激光器模组与光学镜头',
    on_site_service: 'false',
    staff_range: '1,99',
  },
  {
    annual_demand: '1500',
    finance_phone: '0574-27891166',
    industry: 'logistics',
    main_products: '港口集装箱运输与仓储',
    old_grade: 'A 类',
    staff_range: '500,1999',
  },
  {
    framework_until: '2028-12-31',
    industry: 'equipment',
    main_products: '工业机器人、自动化产线集成',
    on_site_service: 'true',
    production_lines: '12',
    staff_range: '2000,',
  },
];

/** Custom data of a sample customer; every fifth one has none yet. */
export function seedCustomerValues(index: number): Record<string, string> | undefined {
  // Four samples make the divisor 5: index 4 reads past the end and gives undefined, and index 5
  // starts over with the first.
  return samples[index % (samples.length + 1)];
}
