/*
 * Joins the staff list, the drawer for one entry and the account link into one page with a single
 * `work`. Rights decide the rest: who may change entries sees the paged list, others at most their
 * own entry, and a further right decides which sections appear. The page comes first, then the
 * lookups and the two parts that use them, so callbacks given to the page reach the parts only
 * when called. Reading an entry also loads the dictionaries that its form needs.
 */
import { computed } from 'vue';

import {
  getHrMasterContextApi,
  getHrStaffApi,
  pageHrStaffsApi,
  saveHrStaffApi,
} from '@/api/hr/master';
import type { HrStaff } from '@/api/hr/master';
import { applyDictionaryChoice, STAFF_MASTER_FIELDS, staffSections } from '@/api/hr/master-fields';
import type { PagePart } from '@/records/desktop/use-page-work';

import { useAccountLink } from './use-account-link';
import { useMasterDrawer } from './use-master-drawer';
import { describeMasterWrite, mayOnEmployees, useMasterPage } from './use-master-page';
import type { MasterQuery } from './use-master-page';
import { useStaffLookups } from './use-staff-lookups';

export type StaffArchivePage = ReturnType<typeof useStaffArchive>;

/** The shared staff entries: everybody for those who keep them, to others only their own. */
export function useStaffArchive(loadPanels: () => Promise<unknown>) {
  const mayChange = computed(() => mayOnEmployees('CRM_HR_EMPLOYEE_MANAGE'));
  const mayLink = computed(() => mayOnEmployees('CRM_HR_EMPLOYEE_BIND_ACCOUNT'));
  // Only the sections to be shown depend on the right; the drawer also gets the full set as
  // `allSections`.
  const sections = computed(() => staffSections(mayOnEmployees('CRM_HR_EMPLOYEE_SENSITIVE')));

  const { canLeave, list, work } = useMasterPage<HrStaff>({
    // Drawer and link write through the same `work`, so whether the link is open decides whose
    // wording a failure gets. `link` is declared below and is read only once something has failed.
    describeWrite: (error) =>
      link.open.value ? link.describeWrite(error) : describeMasterWrite(error),
    fetch,
    loadPanels,
    parts: (): PagePart[] => [drawer, link],
  });
  const lookups = useStaffLookups({
    mayChange: () => mayChange.value,
    sections: () => sections.value,
  });
  const drawer = useMasterDrawer<HrStaff>({
    allSections: STAFF_MASTER_FIELDS,
    // Only an explicit false locks an entry; one without this flag can be edited by those with the
    // right.
    allows: (staff) => mayChange.value && staff.fields.sharedMasterEditable !== false,
    existingOf: ({ id, version }) => ({ id, version }),
    fieldsOf: ({ fields }) => fields,
    // The search by staff number is just a first cut of up to 100 entries; number and name must
    // then both be equal on one entry.
    async isStored({ staffName, staffNo }) {
      const { items } = await pageHrStaffsApi(String(staffNo), 1, 100);
      return items.some(
        ({ fields }) => fields.staffNo === staffNo && fields.staffName === staffName,
      );
    },
    prepare: lookups.load,
    read,
    save: saveHrStaffApi,
    sections: () => sections.value,
    work,
  });
  const link = useAccountLink(work);

  return { act, canLeave, choose, drawer, link, list, lookups, mayChange, mayLink, sections, work };

  async function fetch({ keyword, page, size }: MasterQuery) {
    // Without the right to manage, keyword and page are ignored: the list holds the user's own
    // entry, or nothing when the context names no staff id.
    if (mayChange.value) return pageHrStaffsApi(keyword, page, size);
    const { staffId } = await getHrMasterContextApi();
    const items = staffId ? [await getHrStaffApi(staffId)] : [];
    return { items, total: items.length };
  }

  /** Also to be read, an entry needs the dictionaries: it holds only their codes. */
  async function read(id: string): Promise<HrStaff> {
    // Opening may ask for the lookups here and through `prepare`; calls that overlap share one
    // request. If either read fails, the entry is not shown.
    const [staff] = await Promise.all([getHrStaffApi(id), lookups.load()]);
    return staff;
  }

  function act({ id }: HrStaff, key: string): Promise<void> {
    return key === 'link' ? link.start(id) : drawer.show(id, key === 'edit');
  }

  /** An item of a dictionary is kept with its name. */
  function choose(key: string, value: string): void {
    const field = sections.value.flatMap(({ fields }) => fields).find((known) => known.key === key);
    const items = lookups.dictionaries.value.get(field?.dictionary ?? '');
    // When the field is not among the visible sections or its dictionary is not loaded, the value
    // is stored under its key alone, without a name.
    const chosen = field && items ? applyDictionaryChoice(field, items, value) : { [key]: value };
    // `Object.assign` changes the form in place, so the drawer keeps the same object. A choice
    // that gives nothing leaves the form as it was and is reported.
    if (chosen) Object.assign(drawer.form, chosen);
    else work.report('字典选项无效，请刷新');
  }
}
