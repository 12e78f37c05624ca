import type { IntakeFields } from './submission-book';

/** How long each may be, with what it is called where many are told of at once */
const limits: Readonly<Record<keyof IntakeFields, readonly [label: string, most: number]>> = {
  name: ['名称', 160],
  companyName: ['公司', 160],
  contactName: ['联系人', 160],
  mobile: ['手机号', 40],
  email: ['邮箱', 254],
  intention: ['需求说明', 1000],
  sourceNote: ['来源说明', 500],
};

export const intakeFieldNames = Object.keys(limits) as (keyof IntakeFields)[];

/** The fields that somebody sent, and what is wrong with them by field. */
export function readIntakeFields(sent: Readonly<Record<string, unknown>>): {
  faults: Partial<Record<keyof IntakeFields, string>>;
  fields: IntakeFields;
} {
  const textOf = (name: string) => {
    const value = sent[name];
    return typeof value === 'string' ? value.trim() : '';
  };
  const fields = Object.fromEntries(
    intakeFieldNames.map((name) => [name, textOf(name)]),
  ) as unknown as IntakeFields;
  const faults: Partial<Record<keyof IntakeFields, string>> = {};
  for (const name of intakeFieldNames) {
    const [label, most] = limits[name];
    if (fields[name].length > most) faults[name] = `${label}最多${most}字`;
  }
  const { email, mobile, name } = fields;
  if (!name) faults.name = '名称不能为空';
  if (mobile && !/^\d{6,20}$/.test(mobile.replace(/[\s+()-]/g, ''))) {
    faults.mobile = '手机号格式不正确';
  }
  if (email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) faults.email = '邮箱格式不正确';
  return { faults, fields };
}

/** Of a phone number, however it is spaced and with or without the country's code */
export const digitsOf = (phone: string) =>
  phone.replace(/\D/g, '').replace(/^(?:00)?86(?=1\d{10}$)/, '');
