import type { DirectoryStaff } from '@/api/hr/work-contacts';
import type { ColleagueEntry } from '@/api/office/office-content';
import { matchesKeyword } from '@/shared/search-text';

/** A colleague in the directory, with or without an account */
export interface DirectoryEntry {
  /** By which the work contact is asked for */
  contactId: string;
  departmentId: string;
  departmentName: string;
  displayName: string;
  /** One of the user's favourites */
  followed: boolean;
  key: string;
  userId: null | string;
}

export const emptyDirectoryQuery = () => ({ department: '', keyword: '', scope: 'ALL' });

type DirectoryQuery = ReturnType<typeof emptyDirectoryQuery>;

let byName: Intl.Collator | undefined;

/** Best asked for while the answers are on their way: the browser loads its tables of words for it. */
export const orderOfNames = () => (byName ??= new Intl.Collator('zh-CN'));

/** Both lists as one, by name; a name that is only an id tells nobody anything. */
export function directoryEntries(
  members: readonly ColleagueEntry[],
  staff: readonly DirectoryStaff[],
): DirectoryEntry[] {
  const names = orderOfNames();
  const named = members.filter(({ displayName, userId }) => {
    const name = displayName?.trim();
    return name && name !== userId;
  });
  return [
    ...named.map((member) => ({
      ...member,
      contactId: member.userId,
      key: `account ${member.userId}`,
    })),
    ...staff.map(({ staffId, ...person }) => ({
      ...person,
      contactId: staffId,
      followed: false,
      key: `staff ${staffId}`,
      userId: null,
    })),
  ].sort((one, other) => names.compare(one.displayName, other.displayName));
}

type Asked = Pick<DirectoryQuery, 'department' | 'scope'>;
type Listed = Pick<ColleagueEntry, 'departmentId' | 'departmentName' | 'displayName' | 'followed'>;

/** The directory is read as a whole and looked through here. */
export function matchDirectoryEntry(
  { departmentId, departmentName, displayName, followed }: Listed,
  { department, scope }: Asked,
  keyword: string,
): boolean {
  return (
    (scope !== 'FOLLOWED' || followed) &&
    (!department || departmentId === department) &&
    matchesKeyword([`${displayName ?? ''} ${departmentName ?? ''}`], keyword)
  );
}

/** Each department once, as it first comes */
export function directoryDepartmentOptions(entries: readonly Listed[]) {
  const names = new Map<string, string>();
  for (const { departmentId, departmentName } of entries) {
    const named = departmentId?.trim() && departmentName?.trim();
    if (named && !names.has(departmentId)) names.set(departmentId, departmentName);
  }
  return [...names].map(([value, label]) => ({ label, value }));
}

/** Somebody else in the same department has the same name. */
export function hasNamesake(entry: DirectoryEntry, entries: readonly DirectoryEntry[]): boolean {
  return entries.some(
    ({ departmentName, displayName, key }) =>
      key !== entry.key &&
      displayName === entry.displayName &&
      departmentName === entry.departmentName,
  );
}
