import { computed, onDeactivated, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue';

import type { MediaAccount } from '@/api/agent/new-media/accounts';
import type { ContentAsset, SourceMaterial, TopicBrief } from '@/api/agent/new-media/content';
import type { DictCategory, DictOption } from '@/api/agent/new-media/dict-options';
import type { CommentLeadCapture, DistributionPlan } from '@/api/agent/new-media/distribution';
import { emptyFunnel, funnelsOf } from '@/api/agent/new-media/funnels';
import { getNewMediaWorkspaceApi } from '@/api/agent/new-media/workspace';
import type { NewMediaPermissions, NewMediaWorkspace } from '@/api/agent/new-media/workspace';
import { safeServerMessage } from '@/api/failures/request-error';
import { message } from '@/components/controls';
import { onReturn, onWindowReturn, useLastingPage } from '@/framework/kept-page';
import { onSignedInAgain } from '@/framework/session/signed-in-again';
import { useDropGuard } from '@/records/desktop/use-drop-guard';
import { useStep } from '@/records/use-step';

import { useSyncExtension } from '../campaigns/handoff/sync-extension';
import { useCampaignChoices } from '../campaigns/plans/campaign-choices';
import { emptyAccountFilter } from '../ledger/account-filter';

export type Workbench = ReturnType<typeof useWorkbench>;

export type MainTab = 'campaigns' | 'ledger' | 'studio';
export type StudioView = 'briefs' | 'materials' | 'packages';
export type CampaignsView = 'funnel' | 'leads' | 'plans';

export type AccountStep = 'create' | 'delete' | 'edit' | 'interfaces' | 'merge' | 'reveal';

/** What the studio is asked to open */
export type StudioStep =
  | { asset: ContentAsset; step: 'review' }
  | { brief?: TopicBrief; materialIds?: readonly string[]; step: 'brief' }
  | { brief?: TopicBrief; step: 'generate' }
  | { material: SourceMaterial; step: 'preview' }
  | { step: 'upload' };

/** What the third tab is asked to open */
export type CampaignStep =
  | { asset?: ContentAsset; step: 'plan' }
  | { lead: CommentLeadCapture; step: 'followup' }
  | { plan: DistributionPlan; step: 'ads' | 'receipt' }
  | { step: 'capture' | 'retrospective' };

/** A command of one of the views */
export interface WorkbenchCommand {
  /** Behind "更多", as it is needed less often */
  aside?: boolean;
  busy?: boolean;
  key: string;
  label: string;
  onSelect: () => unknown;
  type?: 'primary' | 'text';
}

/** A form, dialog or drawer of the page, or pictures that it holds */
export interface WorkbenchPart {
  /** Also when credentials that were looked at are closed: forgets what it was opened for. */
  clear?: () => void;
  /** Something was typed that is not saved. */
  dirty?: () => boolean;
  /** Its drawer beside the page closes for another one, false where the user keeps it. */
  giveWay?: () => Promise<boolean>;
  /** The page is left, and what is open closes with it. */
  leave?: () => void;
  /** It lies over the page or beside its list. */
  open?: () => boolean;
  /** Somebody has saved an option while this was open; `isNew`: it was made for this form. */
  optionSaved?: (option: DictOption, isNew: boolean) => void;
  /** Empties every field that holds a secret. */
  wipe?: () => void;
}

const NO_RIGHTS: NewMediaPermissions = {
  canApprovePublish: false,
  canRevealSecrets: false,
  canWrite: false,
};

/** The new-media workbench: what it shows, read as a whole, and what it tells about its work. */
export function useWorkbench() {
  const workspace = shallowRef<NewMediaWorkspace>();
  const pageErrorText = ref('');
  const pageSuccessText = ref('');
  const mainTab = ref<MainTab>('ledger');
  const studioView = ref<StudioView>('packages');
  const campaignsView = ref<CampaignsView>('plans');
  const funnelWindow = ref(14);
  const accountFilter = reactive(emptyAccountFilter());
  /** What the page's other parts are asked to open; they take it back. */
  const accountStep = shallowRef<{ account?: MediaAccount; step: AccountStep }>();
  const studioStep = shallowRef<StudioStep>();
  const campaignStep = shallowRef<CampaignStep>();
  const maintainedCategory = ref<DictCategory>();
  /** The record that somebody is led to; its list turns to it. */
  const sought = ref('');
  const engineOpen = ref(false);
  /** Somebody looks at another page, while this one is kept. */
  const isAway = ref(false);
  const parts = new Set<WorkbenchPart>();
  const choices = useCampaignChoices();
  const extension = useSyncExtension(pageSuccessText);
  const reading = useStep({
    describe: (error) => safeServerMessage(error, '加载新媒体获客专员工作台失败'),
    failure: pageErrorText,
  });
  /** Credentials, interfaces and advertisements wait for each other. */
  const operations = useStep({ describe: () => '' });

  const funnel = computed(() => {
    const funnels = funnelsOf(workspace.value);
    const of = (days: number) => funnels.find(({ windowDays }) => windowDays === days);
    return of(14) ?? of(funnelWindow.value) ?? funnels[0] ?? emptyFunnel(14);
  });

  useLastingPage();
  onReturn(() => {
    isAway.value = false;
    void reading.renew(read);
  });
  // What was published or spent today is none of the next day's.
  onWindowReturn(
    () => void reading.renew(read),
    () => !isCovered(),
  );
  onDeactivated(leave);
  useDropGuard({
    busy: () => false,
    dirty: () => [...parts].some((part) => part.dirty?.()),
    open: () => false,
    questions: {
      drop: ['放弃尚未保存的内容？'],
      leave: ['放弃尚未保存的内容并离开？'],
    },
    recordKeys: [],
    reset: () => parts.forEach((part) => part.leave?.()),
  });
  onSignedInAgain(() => workspace.value || reading.busy.value || void reading.start(read));
  watch(mainTab, wipeSecrets);

  return {
    accountFilter,
    accountStep,
    campaigns: choices.campaigns,
    campaignsCut: choices.cut,
    campaignsFailed: choices.failed,
    campaignStep,
    campaignsView,
    clear,
    engineOpen,
    extension,
    funnel,
    funnelWindow,
    isAway,
    /** Something is open: what comes late opens nothing over it. */
    isCovered,
    join,
    loading: reading.busy,
    mainTab,
    maintainedCategory,
    makeRoom,
    openAccountStep: (step: AccountStep, account?: MediaAccount) => {
      accountStep.value = { account, step };
    },
    openInCampaigns: (step: CampaignStep) => {
      mainTab.value = 'campaigns';
      campaignStep.value = step;
    },
    openInStudio: (step: StudioStep) => {
      studioStep.value = step;
    },
    openOptionMaintenance: (category: DictCategory) => {
      maintainedCategory.value = category;
    },
    operations,
    pageErrorText,
    pageSuccessText,
    /** Shows what a write has changed before the next read tells it. */
    patch: (change: (workspace: NewMediaWorkspace) => NewMediaWorkspace) => {
      if (workspace.value) workspace.value = change(workspace.value);
    },
    readCampaigns: () => choices.read(reading.visit()),
    reloadWorkspace,
    rights: computed(() => workspace.value?.permissions ?? NO_RIGHTS),
    showPageError,
    sought,
    spreadOption: (option: DictOption, isNew: boolean) =>
      parts.forEach((part) => part.optionSaved?.(option, isNew)),
    studioStep,
    studioView,
    tell,
    wipeSecrets,
    workspace,
  };

  function isCovered(): boolean {
    return [...parts].some((part) => part.open?.());
  }

  /** Has a part of the page closed, emptied and asked about with it. */
  function join(part: WorkbenchPart): void {
    parts.add(part);
    onScopeDispose(() => parts.delete(part));
  }

  /** One drawer at a time stands beside the page. */
  async function makeRoom(wanted: WorkbenchPart): Promise<boolean> {
    for (const part of parts) {
      if (part !== wanted && (await part.giveWay?.()) === false) return false;
    }
    return true;
  }

  /** True once it stands; what was shown before stays otherwise. */
  function reloadWorkspace(keepSuccess = false): Promise<boolean> {
    if (!keepSuccess) pageSuccessText.value = '';
    return reading.start(read);
  }

  async function read(isCurrent: () => boolean): Promise<void> {
    void choices.read(isCurrent);
    const next = await getNewMediaWorkspaceApi();
    if (isCurrent()) workspace.value = next;
  }

  function showPageError(text: string): void {
    pageErrorText.value = text;
    void message.error(text);
  }

  /** In place of whatever was told before; the empty text takes it back. */
  function tell(done: string): void {
    pageErrorText.value = '';
    pageSuccessText.value = done;
  }

  function wipeSecrets(): void {
    parts.forEach((part) => part.wipe?.());
  }

  function clear(): void {
    wipeSecrets();
    parts.forEach((part) => part.clear?.());
  }

  /** An answer that comes later is none of the next visit, nor is what has not opened yet. */
  function leave(): void {
    isAway.value = true;
    accountStep.value = undefined;
    campaignStep.value = undefined;
    studioStep.value = undefined;
    reading.stop();
    operations.stop();
    clear();
    parts.forEach((part) => part.leave?.());
    choices.clear();
    pageSuccessText.value = '';
  }
}
