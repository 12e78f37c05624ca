import type { CrmRoute } from '@/framework/types';

import { placeholder } from '../faces';

export const projectsRoutes: CrmRoute[] = [
  {
    name: 'Projects',
    path: '/projects',
    meta: { title: '项目协作', icon: 'lucide:folder-kanban', order: 45 },
    children: [
      {
        name: 'ProjectList',
        path: '/projects/list',
        component: placeholder,
        meta: { title: '项目', icon: 'lucide:folders' },
      },
      {
        name: 'ProjectTasks',
        path: '/projects/tasks',
        component: placeholder,
        meta: { title: '项目任务', icon: 'lucide:kanban' },
      },
    ],
  },
];
