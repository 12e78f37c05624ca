import { filledTexts } from '@/api/agent/new-media/media-request';
import { createRetrospectiveApi } from '@/api/agent/new-media/retrospectives';
import type { RetrospectiveWrite } from '@/api/agent/new-media/retrospectives';

import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';

const emptyRetrospective = () => ({
  cohortTitle: '',
  missingCostItems: '暂未计入内容剪辑与人工外呼工时成本',
  singleVariableChange: '下一轮保持预约承接落地页不变，仅调整开场前3秒客户痛点提问方式',
  summaryMarkdown: '',
  windowDays: 14,
});

export type RetrospectiveForm = ReturnType<typeof emptyRetrospective>;

/** Keeps what a window came to, and the one thing that the next batch changes. */
export function useRetrospective(workbench: Workbench) {
  const { campaignsView, funnelWindow, pageErrorText, showPageError } = workbench;
  const fields = useWorkbenchForm(workbench, { empty: emptyRetrospective });
  const { form } = fields;

  const archiving = useWorkbenchAction(workbench, {
    done: (_answer, { windowDays }) => `已归档 ${windowDays} 天观察窗口获客批次复盘。`,
    fallback: '归档获客批次复盘失败',
    onSaved() {
      fields.shut();
      campaignsView.value = 'funnel';
    },
    send: (retrospective: RetrospectiveWrite) => createRetrospectiveApi(retrospective),
  });

  return {
    archive,
    close: fields.close,
    form,
    open: fields.open,
    openRetrospective,
    saving: archiving,
  };

  function openRetrospective(): void {
    pageErrorText.value = '';
    archiving.restart();
    const windowDays = funnelWindow.value;
    fields.start({ cohortTitle: `${windowDays}天观察窗口获客复盘`, windowDays });
  }

  async function archive(): Promise<void> {
    if (archiving.busy.value) return;
    const { cohortTitle, missingCostItems, summaryMarkdown, windowDays } = form;
    const singleVariableChange = form.singleVariableChange.trim();
    if (!singleVariableChange) return showPageError('请明确下一轮实验要调整的唯一单一变量');
    await archiving.submit({
      createdVia: 'WORKBENCH',
      singleVariableChange,
      windowDays,
      ...filledTexts({ cohortTitle, missingCostItems, summaryMarkdown }),
    });
  }
}
