/*
 * Describes the project pages as one parent route with two children, a list and a task view. Both
 * hand `faces` two import functions, one for a page and one from the `mobile` folder, so no view
 * is fetched while the routes are built.
 */
import type { CrmRoute } from '@/framework/types';

import { faces } from '../faces';

/**
 * A child path starts with a slash, so vue-router takes it as the whole address, not as an
 * addition to `/projects`.
 */
export const projectsRoutes: CrmRoute[] = [
  {
    name: 'Projects',
    path: '/projects',
    meta: { title: '项目协作', icon: 'lucide:folder-kanban', order: 45 },
    children: [
      {
        name: 'ProjectList',
        path: '/projects/list',
        component: faces(
          () => import('@/views/projects/list/ProjectsPage.vue'),
          () => import('@/views/projects/mobile/ProjectsMobile.vue'),
        ),
        meta: { title: '项目', icon: 'lucide:folders' },
      },
      {
        name: 'ProjectTasks',
        path: '/projects/tasks',
        component: faces(
          () => import('@/views/projects/tasks/ProjectTasksPage.vue'),
          () => import('@/views/projects/mobile/ProjectTasksMobile.vue'),
        ),
        meta: { title: '项目任务', icon: 'lucide:kanban' },
      },
    ],
  },
];
