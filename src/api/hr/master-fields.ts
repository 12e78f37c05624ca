import type { DictItem } from './master';

/** A field of the shared staff entries or of the posts; a text unless it says more. */
export interface MasterField {
  /** Its value is the code of an item of this dictionary of the user centre. */
  dictionary?: string;
  key: string;
  label: string;
  /** Where the item's label is kept beside its code */
  nameKey?: string;
  required?: boolean;
  type?: 'date' | 'department' | 'lines' | 'number';
}

export interface MasterSection {
  fields: readonly MasterField[];
  /** Only for those who may see personal data */
  sensitive?: boolean;
  title: string;
}

/** As they stand in the form, by key; the empty text is no value. */
export type MasterForm = Record<string, string>;

type FieldRest = Partial<Omit<MasterField, 'key' | 'label'>>;

const field = (key: string, label: string, rest: FieldRest = {}): MasterField => ({
  key,
  label,
  ...rest,
});
/** The code of a dictionary's item, with its label beside it */
const named = (key: string, label: string, dictionary: string) =>
  field(key, label, { dictionary, nameKey: key.replace(/Code$/, 'Name') });
const required = { required: true };
const date = { type: 'date' } as const;
const lines = { type: 'lines' } as const;
const yesOrNo = { dictionary: 'yes_no_type' };

export const STAFF_MASTER_FIELDS: readonly MasterSection[] = [
  {
    title: '基本资料',
    fields: [
      field('staffNo', '工号', required),
      field('staffName', '姓名', required),
      field('deptId', '首选部门', { type: 'department', ...required }),
      named('nationalityCode', '国籍', 'nationality'),
      named('nationCode', '民族', 'ethnic_group'),
      field('genderCode', '性别', { dictionary: 'gender' }),
      field('isGeneralStaff', '普通员工标志', yesOrNo),
    ],
  },
  {
    sensitive: true,
    title: '个人资料',
    fields: [
      field('identificationNo', '身份证号'),
      field('birthdate', '出生日期', date),
      field('telephone', '联系电话'),
      named('maritalStatusCode', '婚姻状况编码', 'marital_status'),
      field('nativePlace', '籍贯'),
      field('politicsStatusCode', '政治面貌编码'),
      field('politicsStatusName', '政治面貌'),
      field('address', '详细地址'),
      field('addrProvince', '省'),
      field('addrCity', '市'),
      field('addrCounty', '区县'),
      field('addrTown', '乡镇'),
      field('addrVillage', '村'),
      field('addrHouseNo', '门牌号'),
      field('zipCode', '邮编'),
    ],
  },
  {
    title: '教育与资格',
    fields: [
      field('educationLevelCode', '学历编码'),
      field('educationLevelName', '学历'),
      field('degreeCode', '学位编码'),
      field('degreeName', '学位'),
      named('subjectCode', '专业编码', 'subject_type'),
      field('graduateSchoolName', '毕业院校'),
      field('workBeginDate', '参加工作日期', date),
      named('technicalQualificationsCode', '专业技术资格编码', 'technical_qualifications'),
      field('managementPositionCode', '管理职务编码'),
      field('managementPositionName', '管理职务'),
      field('titleCode', '职称编码'),
      field('titleName', '职称'),
      field('isOrganizational', '编制标志', yesOrNo),
      field('position', '职务类别（字典）', { dictionary: 'position' }),
      named('activeStatusCode', '在岗状态编码', 'active_status'),
      field('expertiseField', '擅长领域'),
      field('detailedIntroduction', '详细介绍', lines),
      field('photograph', '照片引用'),
    ],
  },
  {
    sensitive: true,
    title: '证书与签名',
    fields: [
      field('qualificationCertificateNo', '资格证书编号'),
      field('practisingCertificateNo', '执业证书编号'),
      field('electronicSignature', '电子签名引用'),
      field('qualificationCertificatePictures', '资格证书图片引用'),
      field('practisingCertificatePictures', '执业证书图片引用'),
    ],
  },
];

export const POST_MASTER_FIELDS: readonly MasterSection[] = [
  {
    title: '岗位目录',
    fields: [
      field('postCode', '岗位编码', required),
      field('postName', '岗位名称', required),
      field('postSort', '排序', { type: 'number', ...required }),
      field('remark', '岗位描述', lines),
    ],
  },
];

export const staffSections = (seesSensitive: boolean): readonly MasterSection[] =>
  STAFF_MASTER_FIELDS.filter(({ sensitive }) => seesSensitive || !sensitive);

/** Every key that these sections keep, names of chosen items included */
export const masterKeys = (sections: readonly MasterSection[]): string[] =>
  sections.flatMap(({ fields }) =>
    fields.flatMap(({ key, nameKey }) => [key, nameKey ?? []].flat()),
  );

export function masterFormOf(sections: readonly MasterSection[], stored: object = {}): MasterForm {
  const known = stored as Readonly<Record<string, unknown>>;
  return Object.fromEntries(masterKeys(sections).map((key) => [key, String(known[key] ?? '')]));
}

/** What a save sends: nothing that the user may not see, and no value that nobody has ever given. */
export function pickMasterPayload(
  sections: readonly MasterSection[],
  form: MasterForm,
  stored: object = {},
): Record<string, null | number | string> {
  const numbers = sections.flatMap(({ fields }) => fields.filter(({ type }) => type === 'number'));
  const valueOf = (key: string) => {
    const text = form[key]?.trim() ?? '';
    if (!text) return null;
    return numbers.some((number) => number.key === key) ? Number(text) : text;
  };
  return Object.fromEntries(
    masterKeys(sections)
      .filter((key) => key in stored || valueOf(key) !== null)
      .map((key) => [key, valueOf(key)]),
  );
}

/** What is missing, by key, in the order of the form */
export function masterFaults(
  sections: readonly MasterSection[],
  form: MasterForm,
): Record<string, string> {
  const missing = sections
    .flatMap(({ fields }) => fields)
    .filter(({ key, required: needed }) => needed && !form[key]?.trim());
  return Object.fromEntries(missing.map(({ key, label }) => [key, `请填写${label}`]));
}

/** The fields that the choice of a dictionary's item fills; nothing for an item that is gone. */
export function applyDictionaryChoice(
  { key, nameKey }: MasterField,
  items: readonly DictItem[],
  value: string,
): MasterForm | undefined {
  const item = items.find(({ itemValue }) => itemValue === value);
  if (value && !item) return undefined;
  return { [key]: value, ...(nameKey && { [nameKey]: item?.label ?? '' }) };
}
