/*
 * Makes up the archive of a sample staff member from the digits of the staff number. The same
 * number leads to the same values each time, so nothing has to be stored for them. Remainders of
 * different divisors spread schools, studies, titles and dates over the staff.
 */
import type { StaffMember } from '../../core/directory';
import { dictionaries } from './dictionaries';

type Item<D extends keyof typeof dictionaries> = keyof (typeof dictionaries)[D];

/**
 * A name with none of these parts is entered as male, so a new female sample needs her given name
 * added here.
 */
const women = /秀兰|晓燕|丽娟|雨桐|思琪|春梅|佳宁|若彤|静雯|若溪|静怡|文清|可然/;
const schools = ['浙江大学', '杭州电子科技大学', '浙江工业大学', '宁波职业技术学院'];
const studies: { degree: string; level: string; subject: Item<'subject_type'> }[] = [
  { degree: '工学学士', level: '本科', subject: '机械工程' },
  { degree: '', level: '大专', subject: '电气工程' },
  { degree: '管理学学士', level: '本科', subject: '工商管理' },
  { degree: '工学硕士', level: '硕士研究生', subject: '计算机' },
];
const titles: [title: string, rank: Item<'technical_qualifications'>][] = [
  ['助理工程师', '初级'],
  ['工程师', '中级'],
  ['高级工程师', '高级'],
];

/**
 * Gives a pair of fields: for the key nation and the item 汉族, nationCode holds the dictionary's
 * code and nationName the item itself.
 */
const named = <D extends keyof typeof dictionaries>(key: string, dictionary: D, item: Item<D>) => ({
  [`${key}Code`]: dictionaries[dictionary][item],
  [`${key}Name`]: String(item),
});

/** What is on file of the sample staff; somebody who is new has nothing yet. */
export function sampleArchive({ left, name, staffNo }: StaffMember): Record<string, unknown> {
  // CH00012 gives 12. A number of another form gives 0, as CH00000 does, and so an empty archive.
  const nth = Number(/^CH(\d{5})$/.exec(staffNo)?.[1] ?? 0);
  if (!nth) return {};
  const study = studies[nth % studies.length] ?? studies[0];
  // There are three titles for five remainders, so remainders 3 and 4 leave the title empty and
  // the rank out.
  const [title, rank] = titles[nth % 5] ?? ['', undefined];
  const day = String((nth % 28) + 1).padStart(2, '0');
  // For 12 this is 1982-04-13. The day stays within 28 and the month within 9, so the date exists
  // in each month and one leading zero is enough.
  const birthday = `${1970 + (nth % 30)}-0${(nth % 9) + 1}-${day}`;
  return {
    ...named('nationality', 'nationality', '中国'),
    ...named('nation', 'ethnic_group', nth % 17 ? '汉族' : '畲族'),
    ...named('activeStatus', 'active_status', left ? '离岗' : '在岗'),
    ...(study && {
      ...named('subject', 'subject_type', study.subject),
      degreeName: study.degree,
      educationLevelName: study.level,
    }),
    ...(rank && named('technicalQualifications', 'technical_qualifications', rank)),
    ...named('maritalStatus', 'marital_status', nth % 3 ? '已婚' : '未婚'),
    birthdate: birthday,
    genderCode: dictionaries.gender[women.test(name) ? '女' : '男'],
    graduateSchoolName: schools[nth % schools.length],
    // No region has this number, so that it is nobody's.
    identificationNo: `990000${birthday.replaceAll('-', '')}${String(nth).padStart(4, '0')}`,
    isGeneralStaff: '1',
    isOrganizational: '1',
    nativePlace: '浙江杭州',
    telephone: `1390000${String(nth).padStart(4, '0')}`,
    titleName: title,
    workBeginDate: `${1993 + (nth % 30)}-07-01`,
  };
}
