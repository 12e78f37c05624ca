import { computed, ref } from 'vue';

import type { PublishHandoff } from '../campaigns/handoff/use-publish-handoff';
import type { useViralBoosts } from '../campaigns/plans/use-viral-boosts';
import { useCampaignCommands } from '../campaigns/use-campaign-commands';
import { useStudioCommands } from '../studio/use-studio-commands';
import type { Workbench, WorkbenchCommand } from '../workbench/use-workbench';
import type { MediaView } from './kinds/use-media-kinds';

/** What makes something new in a view; it has a button of its own in the header. */
const MAIN: Readonly<Record<MediaView, string>> = {
  accounts: 'account',
  briefs: 'brief',
  funnel: 'retrospective',
  leads: 'capture',
  materials: 'upload',
  packages: 'generate',
  plans: 'plan',
};

/** The commands of the view, the first one apart from the others, which stand behind "…" */
export function usePhoneCommands(
  workbench: Workbench,
  {
    view,
    ...campaigns
  }: {
    boosts: ReturnType<typeof useViralBoosts>;
    handoff: PublishHandoff;
    view: { readonly value: MediaView };
  },
) {
  const { engineOpen, mainTab, openAccountStep, rights, workspace } = workbench;
  const inboxOpen = ref(false);
  const ofStudio = useStudioCommands(workbench);
  const ofCampaigns = useCampaignCommands(workbench, campaigns);
  const ofAccounts = computed((): WorkbenchCommand[] =>
    rights.value.canWrite
      ? [{ key: 'account', label: '新增媒体账号', onSelect: () => openAccountStep('create') }]
      : [],
  );

  const commands = computed(() => {
    const shown = { campaigns: ofCampaigns, ledger: ofAccounts, studio: ofStudio }[mainTab.value];
    // Without the signs that mark them in a toolbar
    const bare = (label: string) => label.replace(/^\P{L}+/u, '');
    return shown.value.map((command) => ({ ...command, label: bare(command.label) }));
  });
  const isMain = ({ key }: WorkbenchCommand) => key === MAIN[view.value];

  return {
    inboxOpen,
    main: computed(() => commands.value.find(isMain)),
    others: computed(() => [
      // The engine has them, too.
      ...commands.value.filter((command) => !isMain(command) && command.key !== 'passports'),
      {
        key: 'inbox',
        label: `统一运营待办 (${workspace.value?.unifiedTodos?.length ?? 0})`,
        onSelect: () => {
          inboxOpen.value = true;
        },
      },
      {
        key: 'engine',
        label: '视觉护照与视频引擎',
        onSelect: () => {
          engineOpen.value = true;
        },
      },
    ]),
  };
}
