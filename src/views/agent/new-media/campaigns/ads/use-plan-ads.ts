/*
 * Runs the advertising dialog of one plan: saving its binding, syncing its spend, pausing or
 * resuming it, and reporting or replaying conversions. planId picks the plan, and the plan, its
 * binding and its postbacks are computed from the shared workspace, so they follow whatever is
 * read into it. The actions share the workbench's step, and saveBinding, setRemote and report do
 * nothing while it is busy. openAds has to come first, since it sets planId and fills the form.
 */
import { computed, ref } from 'vue';

import {
  retryOcpaPostbackApi,
  savePlanAdBindingApi,
  setPlanAdRemoteStatusApi,
  submitOcpaPostbackApi,
  syncPlanAdSpendApi,
} from '@/api/agent/new-media/advertising';
import type { AdBindingWrite, ConversionPostbackWrite } from '@/api/agent/new-media/advertising';
import type { DistributionPlan } from '@/api/agent/new-media/distribution';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';
import { useScopedConfirmation } from '@/components/desktop/use-scoped-confirmation';
import { formatMoney } from '@/shared/money';

import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';
import { BINDING_FIELDS } from './ad-fields';
import { adFormOf, bindingOf, emptyAd, isPushed, isYuan, postbackOf } from './ad-form';

/** The advertisement behind a paid plan, and the conversions that its platform is told about */
export function usePlanAds(workbench: Workbench) {
  const { operations: step, pageErrorText, workspace } = workbench;
  const planId = ref('');
  // Takes the workspace as an argument because stored looks into the read handed to it, not into
  // the one on show.
  const planIn = (read: NewMediaWorkspace | undefined) =>
    read?.distributionPlans.find(({ id }) => id === planId.value);
  const bindingIn = (read: NewMediaWorkspace | undefined) =>
    read?.adCampaignBindings?.find((one) => one.planId === planId.value);
  const plan = computed(() => planIn(workspace.value));
  const binding = computed(() => bindingIn(workspace.value));
  const fields = useWorkbenchForm(workbench, {
    empty: emptyAd,
    labels: { bidCpaYuan: '转化出价', dailyBudgetYuan: '日预算' },
    // Gives undefined when the plan is no longer in the workspace that was read.
    stored(read) {
      const stands = planIn(read);
      return stands && adFormOf(stands, bindingIn(read));
    },
  });
  const { form } = fields;
  // The scope is the plan id while the dialog is open and false otherwise, so it changes on
  // closing as well as on a switch of plans.
  const { confirm } = useScopedConfirmation(() => fields.open.value && planId.value);
  const postbacks = computed(() =>
    (workspace.value?.ocpaConversionPostbacks ?? []).filter((one) => one.planId === planId.value),
  );

  const shared = { quiet: true, step } as const;
  const saving = useWorkbenchAction(workbench, {
    ...shared,
    done: () => '程序化广告投放绑定已保存。',
    fallback: '绑定程序化广告计划失败',
    fields,
    // Only the binding's fields are settled, so a conversion half typed in the same form does not
    // pass for saved.
    onSaved: () => fields.settle(BINDING_FIELDS.map(({ key }) => key)),
    send: ({ planId: id, ...sent }: AdBindingWrite & { planId: string }) =>
      savePlanAdBindingApi(id, sent),
  });
  const syncing = useWorkbenchAction(workbench, {
    ...shared,
    done: () => '已同步广告平台实时消耗报表。',
    fallback: '拉取广告消耗报表失败',
    send: ({ planId: id, requestId }: { planId: string; requestId: string }) =>
      syncPlanAdSpendApi(id, { requestId }),
  });
  const switching = useWorkbenchAction(workbench, {
    ...shared,
    done: (_answer: unknown, { enable }) =>
      enable ? '已恢复远端广告计划投放。' : '已暂停远端广告计划。',
    fallback: '调整远端广告计划启停失败',
    forgets: true,
    send: ({ enable, planId: id, requestId }: Switch) =>
      setPlanAdRemoteStatusApi(id, {
        enable,
        reason: enable ? '人工复核恢复远端广告投放' : '人工暂停远端广告投放',
        requestId,
      }),
  });
  const reporting = useWorkbenchAction(workbench, {
    ...shared,
    done: () => '转化事件已加密存档并提交回传。',
    fallback: '提交转化回传失败',
    // A conversion is told whatever others did with the binding.
    fields: fields.part([]),
    // The click id is emptied and report refuses a blank one, so a second press cannot report the
    // same click. The other conversion fields keep their values for the next report.
    onSaved() {
      fields.fill({ attributionClickId: '' });
      fields.settle(['conversionEvent', 'conversionValueYuan', 'crmContractOrOrderId']);
    },
    send: (postback: ConversionPostbackWrite) => submitOcpaPostbackApi(postback),
  });
  const replaying = useWorkbenchAction(workbench, {
    ...shared,
    done: () => '已重放转化回传请求。',
    fallback: '重放转化回传失败',
    forgets: true,
    send: ({ postbackId, requestId }: { postbackId: string; requestId: string }) =>
      retryOcpaPostbackApi(postbackId, { requestId }),
  });
  const actions = [saving, syncing, switching, reporting, replaying];

  return {
    binding,
    busy: step.busy,
    close: fields.close,
    form,
    open: fields.open,
    openAds,
    plan,
    postbacks,
    replay: (postbackId: string) => replaying.submit({ postbackId }),
    report,
    reporting,
    saveBinding,
    saving,
    setRemote,
    syncSpending: () => syncing.submit({ planId: planId.value }),
  };

  function openAds(chosen: DistributionPlan): void {
    workbench.tell('');
    actions.forEach((action) => action.restart());
    // Set before the form is filled: binding is computed from planId and would otherwise still be
    // that of the plan opened before.
    planId.value = chosen.id;
    fields.start(adFormOf(chosen, binding.value));
  }

  async function saveBinding(): Promise<void> {
    if (step.busy.value) return;
    // Comes before the comparison with the cap, as a text that is no number would give NaN, and
    // NaN is never greater than the cap.
    if (![form.bidCpaYuan, form.dailyBudgetYuan].every(isYuan)) {
      pageErrorText.value = '日预算与转化出价请填写金额，最多两位小数';
      return;
    }
    // Without a cap at hand 0 is taken, which refuses every positive budget. With a cap of 300.00,
    // a budget of 50000 is refused, while 290 and 300 itself pass.
    const { dailyBudgetCap = '0' } = plan.value ?? {};
    const overspends = Number(form.dailyBudgetYuan) > Number(dailyBudgetCap);
    const text = `日预算不能超过已报批的单日上限 ${formatMoney(dailyBudgetCap)}。`;
    if (saving.refuse({ dailyBudgetYuan: overspends ? text : '' })) return;
    // Only a first push asks for consent. A binding already pushed, or a save that is locked, goes
    // out without the question.
    const begins = form.pushToRemotePlatform && !isPushed(binding.value) && !saving.locked.value;
    const costs = `日预算 ${formatMoney(form.dailyBudgetYuan)}，转化出价 ${formatMoney(form.bidCpaYuan)}`;
    if (
      begins &&
      !(await mayCost(`保存后会推送到广告平台，立即开始投放（${costs}）。`, '开始投放'))
    ) {
      return;
    }
    await saving.submit({ ...bindingOf(form), planId: planId.value });
  }

  async function setRemote(enable: boolean): Promise<void> {
    if (step.busy.value) return;
    // Names the stored budget rather than one typed but not yet saved; the form serves only where
    // no binding is stored.
    const budget = `日预算 ${formatMoney(binding.value?.dailyBudgetYuan ?? form.dailyBudgetYuan)}`;
    // Pausing goes through at once, since only resuming makes the platform charge again.
    if (enable && !(await mayCost(`恢复后广告平台会立即继续扣费（${budget}）。`, '恢复投放')))
      return;
    await switching.submit({ enable, planId: planId.value });
  }

  /** From here on the platform takes money. */
  function mayCost(consequence: string, okText: string): Promise<boolean> {
    // The focus rests on cancel, so a hasty Enter does not agree to the cost.
    return confirm(consequence, { autoFocusButton: 'cancel', okText });
  }

  async function report(): Promise<void> {
    if (step.busy.value) return;
    // Built before the amount is checked, so its value may be NaN here; it is sent only once
    // isYuan has passed the typed text.
    const postback = postbackOf(form, planId.value);
    if (!postback.attributionClickId) {
      pageErrorText.value = '请填写广告平台点击归因 click_id / callback 参数';
    } else if (isYuan(form.conversionValueYuan)) {
      await reporting.submit(postback);
    } else {
      pageErrorText.value = '转化价值请填写金额，最多两位小数';
    }
  }
}

/**
 * setRemote passes only enable and planId; the action adds requestId before send receives it.
 */
interface Switch {
  enable: boolean;
  planId: string;
  requestId: string;
}
