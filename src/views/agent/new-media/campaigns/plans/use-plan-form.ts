/*
 * Runs the dialog that puts one content package onto one or more accounts. Opening it starts the
 * form from a proposal; choosing a package, an action or a campaign then adjusts the fields that
 * depend on it, while a watcher on the workspace takes out accounts that are no longer usable.
 * createPlans checks the form, has planOf turn it into a request and submits it, and the form is
 * shut once that is saved.
 */
import { computed, watch } from 'vue';

import { dailyCapFault } from '@/api/agent/new-media/advertising-rules';
import type { ContentAsset } from '@/api/agent/new-media/content';
import type { DistributionPlan } from '@/api/agent/new-media/distribution';
import {
  createDistributionPlanApi,
  createDistributionPlansBatchApi,
} from '@/api/agent/new-media/plans';
import type { PlanBatchCreate } from '@/api/agent/new-media/plans';

import { landingPathOf } from '../../rules/dict-options';
import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';
import { broughtBy, emptyPlan, isPaidPackage, planOf, proposedPlan } from './plan-form';
import { usableAccounts } from './plan-rules';

/** Puts a package onto one or more accounts. */
export function usePlanForm(workbench: Workbench) {
  const { campaignsView, mainTab, pageErrorText, showPageError, workspace } = workbench;
  const fields = useWorkbenchForm(workbench, { empty: emptyPlan });
  const { form } = fields;
  // Follows the package in the form; createPlans looks at the daily cap only where this is true.
  const paid = computed(() => isPaidPackage(workspace.value, form.assetId));

  const creating = useWorkbenchAction(workbench, {
    done: toldOf,
    fallback: '创建发布计划失败',
    onSaved: fields.shut,
    // One account goes to the single endpoint and its plan is wrapped in an array, two or more go
    // to the batch endpoint, so toldOf gets a list either way. With ['a'] others is empty and
    // accountId is 'a'. The empty default is there for the type, as createPlans turns an empty
    // selection away first.
    send: ({ accountIds, ...plan }: PlanBatchCreate): Promise<DistributionPlan[]> => {
      const [accountId = '', ...others] = accountIds;
      return others.length > 0
        ? createDistributionPlansBatchApi({ ...plan, accountIds })
        : createDistributionPlanApi({ ...plan, accountId }).then((made) => [made]);
    },
  });
  watch(workspace, dropLostAccounts);
  workbench.join({
    optionSaved({ dictCategory, optionCode }) {
      // If the saved option is the action now in the form, it is chosen again so that its landing
      // path is looked up anew. Other categories and codes leave the form alone.
      const own = optionCode === form.primaryActionType;
      if (dictCategory === 'PRIMARY_ACTION' && own) chooseAction(optionCode);
    },
  });

  return {
    chooseAction,
    choosePackage,
    close: fields.close,
    createPlans,
    form,
    linkCampaign,
    open: fields.open,
    openPlanDialog,
    paid,
    saving: creating,
  };

  function openPlanDialog(asset?: ContentAsset): void {
    // Not awaited, so the dialog opens without waiting for the campaigns.
    void workbench.readCampaigns();
    pageErrorText.value = '';
    creating.restart();
    mainTab.value = 'campaigns';
    campaignsView.value = 'plans';
    fields.start(proposedPlan(workspace.value, asset));
  }

  /** What nobody has chosen yet follows the package; the campaign always does. */
  function choosePackage(assetId: string): void {
    const asset = workspace.value?.contentAssets.find(({ id }) => id === assetId);
    // An id that the workspace does not hold leaves the form as it was.
    if (!asset) return;
    const { accountIds, landingPagePath, primaryActionType, ...own } = broughtBy(
      workspace.value,
      asset,
    );
    // These three may hold a person's choice and therefore go through renew; the remaining values
    // in own overwrite the form outright.
    fields.renew({ accountIds, landingPagePath, primaryActionType });
    Object.assign(form, own);
  }

  /** What a colleague has merged, deleted or put out of use meanwhile could not be taken off again. */
  function dropLostAccounts(): void {
    const usable = usableAccounts(workspace.value).map(({ id }) => id);
    const accountIds = form.accountIds.filter((id) => usable.includes(id));
    // While the action is locked its accounts stay as they are. Comparing lengths is enough, since
    // filtering can only shorten the list: of a, b and c with b gone, a and c remain in their
    // order, and 2 differs from 3.
    if (creating.locked.value || accountIds.length === form.accountIds.length) return;
    if (fields.isTyped(['accountIds'])) form.accountIds = accountIds;
    else fields.fill({ accountIds });
  }

  /** Only a person's choice leads elsewhere: a package may have a path of its own. */
  function chooseAction(primaryActionType: string): void {
    const landingPagePath = landingPathOf(workspace.value, primaryActionType);
    // Both are set together, so that the path of the former action does not stay behind.
    Object.assign(form, { landingPagePath, primaryActionType });
  }

  function linkCampaign(linkedCampaignId: string): void {
    form.linkedCampaignId = linkedCampaignId;
    // Linking an existing campaign rules out creating a draft one. Unlinking with an empty id
    // leaves the switch as it is and does not turn it on again.
    if (linkedCampaignId) form.autoCreateDraftCampaign = false;
  }

  async function createPlans(): Promise<void> {
    // A second click during a running request ends here, before it could raise an error or send
    // the plans again.
    if (creating.busy.value) return;
    if (!form.assetId || form.accountIds.length === 0) {
      return showPageError('请选择已审核通过的内容成品包与至少 1 个目标媒体账号');
    }
    // A package that is not paid passes an empty fault, so its budget fields cannot hold it up. A
    // refusal returns before anything is sent.
    if (creating.refuse({ dailyBudgetCap: paid.value ? dailyCapFault(form) : '' })) return;
    await creating.submit(planOf(workspace.value, form));
  }
}

/**
 * The code of the first plan speaks for the whole batch, and a dash stands in where it is absent
 * or empty. An empty list takes the wording for a single plan, with an empty platform name.
 */
function toldOf(plans: readonly DistributionPlan[]): string {
  const [first] = plans;
  const code = first?.campaignCode || '-';
  return plans.length > 1
    ? `已为【${plans.map(({ platformName }) => platformName).join('、')}】共 ${plans.length} 个账号批量建好发布计划（共用活动码 ${code}，各自生成独立小写四元组 UTM）。`
    : `已创建【${first?.platformName ?? ''}】发布计划（活动码 ${code}），请点击行内「一键同步发布」或「手机扫码发布」发表后同步公开状态。`;
}
