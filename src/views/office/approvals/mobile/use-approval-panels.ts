import type { ApprovalInstance, ApprovalTask, HandoffKind } from '@/api/workflow/approvals';
import { message } from '@/components/controls';
import { nextPanelKey } from '@/records/mobile/use-panel-stack';
import { useListPanels } from '@/records/mobile/list';

interface PanelOf<Kind extends string> {
  detailKey?: string;
  key: string;
  kind: Kind;
  version?: number;
}
interface DetailPanel extends PanelOf<'detail'> {
  instanceId: string;
  title: string;
}
interface HandoffPanel extends PanelOf<'handoff'> {
  mode: HandoffKind;
  task: ApprovalTask;
}

export type ApprovalPanels = ReturnType<typeof useApprovalPanels>;

/** An application, the hand-off of a task and the form of a new application, over the lists. */
export function useApprovalPanels(context: { onChanged: () => void; onSubmitted: () => void }) {
  const { onChanged, onSubmitted } = context;
  const panels = useListPanels<DetailPanel | HandoffPanel | PanelOf<'submit'>>();

  return {
    ...panels,
    changed: onChanged,
    handedOn,
    openDetail,
    openHandoff,
    openSubmit,
    submitted,
  };

  function openDetail(instanceId: string, title?: null | string) {
    const key = nextPanelKey('approval-detail');
    panels.push({ instanceId, key, kind: 'detail', title: title?.trim() || '申请详情' });
  }

  function openHandoff(task: ApprovalTask, mode: HandoffKind, detailKey?: string) {
    panels.push({ detailKey, key: nextPanelKey('approval-handoff'), kind: 'handoff', mode, task });
  }

  function openSubmit() {
    panels.push({ key: nextPanelKey('approval-submit'), kind: 'submit' });
  }

  /** Without a text the task had changed before anything could be done. */
  function handedOn(panel: HandoffPanel, text?: string) {
    if (text) void message.success(text);
    panels.finish(panel);
    onChanged();
  }

  /** Without the application it is only known that it was saved. */
  async function submitted(panel: PanelOf<'submit'>, instance?: ApprovalInstance) {
    await panels.close(panel.key);
    void message.success('申请已提交');
    onSubmitted();
    if (instance) openDetail(instance.id, instance.title);
  }
}
