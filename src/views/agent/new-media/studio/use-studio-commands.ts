/*
 * Builds the list of commands for the studio as a computed value, so that the passport count and
 * the user's rights stay current. Each command only asks the workbench to open something; the
 * steps named here are the ones useStudioSteps acts on.
 */
import { computed } from 'vue';

import type { Workbench, WorkbenchCommand } from '../workbench/use-workbench';

/** What begins something new among questions, materials and packages */
export function useStudioCommands(workbench: Workbench) {
  const { engineOpen, openInStudio, openOptionMaintenance, rights, workspace } = workbench;

  return computed((): WorkbenchCommand[] => {
    const passports: WorkbenchCommand = {
      key: 'passports',
      label: `视觉资产护照 (${workspace.value?.visualPassports?.length ?? 0})`,
      onSelect: () => {
        engineOpen.value = true;
      },
      type: 'text',
    };
    // Without the right to write, what remains is the passports command, which merely opens a
    // panel.
    if (!rights.value.canWrite) return [passports];
    return [
      {
        key: 'options',
        label: '选项维护',
        onSelect: () => openOptionMaintenance('PROBLEM_SOURCE'),
        type: 'text',
      },
      passports,
      {
        key: 'upload',
        label: '+ 上传图片/视频素材',
        onSelect: () => openInStudio({ step: 'upload' }),
      },
      { key: 'brief', label: '+ 新建选题简报', onSelect: () => openInStudio({ step: 'brief' }) },
      {
        key: 'generate',
        label: '+ 生成内容成品包',
        onSelect: () => openInStudio({ step: 'generate' }),
        type: 'primary',
      },
    ];
  });
}
