/*
 * Holds the dialog in which a topic brief is written or changed, from opening it to sending it.
 * One id decides which of the two it is: empty creates a brief, anything else updates that one.
 * Opening sets the id first and then fills the form, and saving sends the id along with the
 * fields, so that the request and the message afterwards speak of the same brief. A successful
 * save shuts the dialog and turns the studio to its list of briefs.
 */
import { computed, ref } from 'vue';

import type { TopicBrief } from '@/api/agent/new-media/content';
import { filledTexts } from '@/api/agent/new-media/media-request';
import { createTopicBriefApi, updateTopicBriefApi } from '@/api/agent/new-media/topic-briefs';
import type { TopicBriefUpdate } from '@/api/agent/new-media/topic-briefs';

import { activeOptions, landingPathOf } from '../../rules/dict-options';
import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';
import { defaultLine, USUAL_AUDIENCE } from '../studio-choices';

const emptyBrief = () => ({
  primaryActionType: 'BOOK_10MIN_DEMO',
  problemSourceType: 'REPEATED_INQUIRY',
  problemStatement: '',
  productLineCode: 'CORVANE_CRM',
  sourceMaterialIds: [] as readonly string[],
  targetAudience: USUAL_AUDIENCE,
  verifiedFeatureFact: '',
});

/**
 * Takes only what the dialog edits. An empty action or source code is replaced by the usual one,
 * so that both always hold a code.
 */
function formOfBrief(brief: TopicBrief) {
  const usual = emptyBrief();
  return {
    primaryActionType: brief.primaryActionType || usual.primaryActionType,
    problemSourceType: brief.problemSourceType || usual.problemSourceType,
    problemStatement: brief.problemStatement,
    productLineCode: brief.productLineCode,
    sourceMaterialIds: brief.sourceMaterialIds,
    targetAudience: brief.targetAudience,
    verifiedFeatureFact: brief.verifiedFeatureFact,
  };
}

export type BriefForm = ReturnType<typeof emptyBrief>;

type Written = TopicBriefUpdate & { briefId: string };

/** A question of customers that content will answer */
export function useTopicBrief(workbench: Workbench) {
  const { pageErrorText, showPageError, studioView, workspace } = workbench;
  /** None for a new one */
  const briefId = ref('');
  const fields = useWorkbenchForm(workbench, {
    empty: emptyBrief,
    labels: {
      problemStatement: '客户问题',
      targetAudience: '目标客群',
      verifiedFeatureFact: '产品事实',
    },
    // The brief as the workspace has it, in the shape of the form. A new brief has the empty id,
    // finds no match and so gives undefined.
    stored(read) {
      const brief = read.topicBriefs?.find(({ id }) => id === briefId.value);
      return brief && formOfBrief(brief);
    },
  });
  const { form } = fields;
  // Not a field of the form: it follows the chosen action and goes along with every save.
  const landingPagePath = computed(() => landingPathOf(workspace.value, form.primaryActionType));

  const saving = useWorkbenchAction(workbench, {
    // Judged by what was sent, not by the form as it is now. An empty id with two materials gives
    // the text that counts 2, and with none the shorter one.
    done: (_answer, { briefId: changed, sourceMaterialIds: { length } }) => {
      if (changed) return '客户问题选题简报已更新，联动承接落地页与关联素材配置已同步生效。';
      return length > 0
        ? `客户问题选题简报及 ${length} 项图片/视频素材绑定已入库，点击「生成成品包」将自动参演混剪！`
        : '客户问题选题简报已入库，可随时一键生成图文/短视频成品包。';
    },
    fallback: '保存问题选题简报失败',
    fields,
    onSaved() {
      fields.shut();
      studioView.value = 'briefs';
    },
    // The id is taken out of the body here, since it only picks the call and names the brief to
    // update.
    send: ({ briefId: changed, ...body }: Written) =>
      changed
        ? updateTopicBriefApi(changed, body)
        : createTopicBriefApi({ ...body, createdVia: 'WORKBENCH' }),
  });
  workbench.join({
    optionSaved({ dictCategory, optionCode }, isNew) {
      // Only an option that was just added is chosen, and only while the dialog is open; a change
      // to an existing one leaves the choice alone.
      if (!isNew || !fields.open.value) return;
      if (dictCategory === 'PROBLEM_SOURCE') form.problemSourceType = optionCode;
      if (dictCategory === 'PRIMARY_ACTION') form.primaryActionType = optionCode;
    },
  });

  return {
    briefId,
    close: fields.close,
    editBrief,
    form,
    landingPagePath,
    open: fields.open,
    openBriefDialog,
    saveBrief,
    saving,
  };

  function openBriefDialog(sourceMaterialIds: readonly string[] = []): void {
    begin('');
    const [source] = activeOptions(workspace.value, 'PROBLEM_SOURCE');
    const [action] = activeOptions(workspace.value, 'PRIMARY_ACTION');
    // The usual codes step in where the tenant has no active option. The product line is worked
    // out from the one still in the form, before the form is filled anew.
    const usual = emptyBrief();
    fields.start({
      ...defaultLine(workspace.value, form.productLineCode),
      primaryActionType: action?.optionCode ?? usual.primaryActionType,
      problemSourceType: source?.optionCode ?? usual.problemSourceType,
      sourceMaterialIds,
    });
  }

  function editBrief(brief: TopicBrief): void {
    begin(brief.id);
    fields.start(formOfBrief(brief));
  }

  // Shared by both ways of opening: the error and the state of an earlier save must not show up
  // beside another brief.
  function begin(id: string): void {
    briefId.value = id;
    pageErrorText.value = '';
    saving.restart();
  }

  async function saveBrief(): Promise<void> {
    if (saving.busy.value) return;
    // These two are held back so that they reach the request only through filledTexts. The trimmed
    // problem must come after the spread, which still carries the text as it was typed.
    const { targetAudience, verifiedFeatureFact, ...chosen } = form;
    const problemStatement = form.problemStatement.trim();
    if (!problemStatement) {
      return showPageError('请填写客户真实痛点问题（脱敏不含客户姓名与手机号）');
    }
    await saving.submit({
      ...chosen,
      briefId: briefId.value,
      landingPagePath: landingPagePath.value,
      problemStatement,
      ...filledTexts({ targetAudience, verifiedFeatureFact }),
    });
  }
}
