/*
 * Runs the drawer in which one project is viewed, changed or created, on top of the general record
 * drawer. Save and reread choose their path by the mode: an edit goes out with the id and version
 * it was read with, a new project through a page write of its own. Both saves run through the
 * page's work, which also takes the report of an incomplete form.
 */
import { computed, ref } from 'vue';

import { getProjectApi, listProjectsApi, saveProjectApi } from '@/api/projects/projects';
import type { ProjectRecord, ProjectWrite } from '@/api/projects/projects';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { usePageWrite } from '@/records/writes/use-page-write';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';
import { toldAs } from '@/records/desktop/use-record-look';

import { holds, mayActOnProject, PROJECTS_PATH } from '../project-rights';

const UNREAD_TEXT = '项目资料未加载，请刷新。';
const INCOMPLETE_TEXT = '请填写项目名称，并核对日期先后。';

/** Dates are empty while there are none. */
export interface ProjectForm {
  description: string;
  endDate: string;
  name: string;
  startDate: string;
}

export const mayCreateProject = (): boolean => holds(PROJECTS_PATH, 'CRM_PROJECT_CREATE');

/**
 * Dates are compared as text, which holds for year, month and day at fixed width. A missing start
 * or end gives no date fault, and equal dates pass.
 */
export function projectFaults({ endDate, name, startDate }: ProjectForm): Record<string, string> {
  return {
    ...(!name.trim() && { name: '请填写项目名称' }),
    ...(startDate &&
      endDate &&
      startDate > endDate && { endDate: '计划结束日期不能早于计划开始日期' }),
  };
}

const emptyForm = (): ProjectForm => ({ description: '', endDate: '', name: '', startDate: '' });

/** One project to look at or to change, or a new one. */
export function useProjectDrawer(work: PageWork) {
  /** Faults show once somebody has tried to save. */
  const tried = ref(false);
  const drawer = useRecordDrawer<ProjectRecord, ProjectForm>({
    // The right is asked for editing only; viewing needs no more than the record.
    allows: (record, edit) => !edit || mayActOnProject(record, 'EDIT'),
    emptyForm,
    // Missing dates become empty strings for the form; save turns them back into null.
    formOf: ({ project: { description, endDate, name, startDate } }) => ({
      description,
      endDate: endDate ?? '',
      name,
      startDate: startDate ?? '',
    }),
    idOf: ({ project }) => project.id,
    labels: {
      description: '目标与说明',
      endDate: '计划结束日期',
      name: '项目名称',
      startDate: '计划开始日期',
    },
    read: (id) => getProjectApi(id).catch(toldAs(UNREAD_TEXT)),
    versionOf: ({ project }) => String(project.version),
    work,
  });
  const { editable, form, mode, record } = drawer;
  // The requestId is not among what save passes in; the page write adds it.
  const creation = usePageWrite<ProjectWrite & { requestId: string }, ProjectRecord>({
    send: (body) => saveProjectApi(body),
    work,
  });

  return {
    ...drawer,
    clear,
    faults: computed(() => (tried.value ? projectFaults(form) : {})),
    reread,
    save,
  };

  // Left standing, tried would show the fault of a missing name on the next empty form at once.
  function clear() {
    drawer.clear();
    creation.discard();
    tried.value = false;
  }

  /** The project as it is stored, once the list stands */
  async function save(): Promise<ProjectRecord | undefined> {
    // Settles in one place which right is needed and which request is sent.
    const edited = mode.value === 'edit' ? record.value?.project : undefined;
    if (
      !editable.value ||
      !(edited ? holds(PROJECTS_PATH, 'CRM_PROJECT_MANAGE') : mayCreateProject())
    )
      return undefined;
    // Set before the check, so the faults appear at their fields even though the save stops here.
    tried.value = true;
    if (Object.keys(projectFaults(form)).length > 0) {
      work.report(INCOMPLETE_TEXT);
      return undefined;
    }
    const { description, endDate, name, startDate } = form;
    const fields = { description, endDate: endDate || null, name, startDate: startDate || null };
    const saved = await work.complete(
      () =>
        edited
          ? saveProjectApi({ ...fields, expectedVersion: edited.version }, edited.id)
          : creation.send({ ...fields, members: [] }),
      '项目已保存。',
    );
    return saved?.answer;
  }

  // A project being created has no id to read it by, so it is searched for by its content.
  async function reread(): ReturnType<Reread> {
    return mode.value === 'create' ? creation.reread(isStored) : drawer.reread();
  }
}

/** Whether the user has a project that says what was sent for a new one. */
async function isStored({ description, endDate, name, startDate }: ProjectWrite): Promise<boolean> {
  // Searches the user's own active projects by name and then compares every field sent except the
  // members. Version 1 is required, so a project of the same content that was changed since its
  // creation is not taken for the new one. Name and description are compared trimmed.
  const query = { keyword: name, owned: true, page: 1, scope: 'ACTIVE', size: 100 } as const;
  const { items } = await listProjectsApi(query);
  return items.some(
    ({ project }) =>
      project.version === 1 &&
      project.name === name.trim() &&
      project.description === description.trim() &&
      project.endDate === endDate &&
      project.startDate === startDate,
  );
}
