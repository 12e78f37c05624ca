/*
 * Connects the reply composer to the page's agent surface: a snapshot of its state, a fill
 * command, a save command and one toolbar action that reloads the draft. They all work on the
 * panel the user sees, so filled text lands in the same form as typed text. Filling changes that
 * form only; saving is a separate command that submits it as a draft. Both need a loaded draft, no
 * work under way and no open question, and a refusal comes back as a result with ok false.
 */
import { isReplyTooLong, REPLY_BYTES, replyBytes } from '@/api/channels/reply-rules';
import { useAgentSurface } from '@/records/page-bridge';
import type {
  AgentFieldMeta,
  AgentSurfaceState,
  SurfaceCommandResult,
  SurfaceSaveResult,
} from '@/records/page-bridge';

import type { ReplyPanel } from './use-reply-panel';

const ROUTE = '/channels/conversations';
const FIELDS: readonly AgentFieldMeta[] = [
  { key: 'content', label: '回复内容', required: true, type: 'textarea' },
  { key: 'reason', label: '操作理由', required: true, type: 'text' },
];

export const UNSAVED_TEXT = '有未保存修改；载入已暂停，避免覆盖编辑内容。';

/** Lets the assistant fill the composer and save the draft; nothing here ever sends. */
export function useReplySurface(panel: ReplyPanel, customerName: () => string) {
  const { asked, busy, bytes, draft, failure, form, info } = panel;
  /** The text that the user is asked about stays as it is. */
  const isFree = () => !busy.value && !asked.value;
  // The draft stays undefined until a first read succeeds. Text filled in before that would be
  // overwritten when the read arrives.
  const isReady = () => isFree() && draft.draft.value !== undefined;

  return useAgentSurface({
    fillFormDraft,
    getState: (): AgentSurfaceState => {
      const open = draft.draft.value !== undefined;
      // Counted in UTF-8 bytes, not characters: 700 common Chinese characters take three bytes
      // each, 2100 in all.
      const fits = bytes.value <= REPLY_BYTES;
      return {
        availableToolbarActions: ['LOAD_DRAFT'],
        dirtyDraft: draft.unsaved.value,
        drawerOpen: open,
        fieldMeta: FIELDS.map((field) => ({ ...field })),
        filterFields: { conversationId: panel.conversationId },
        formFields: { ...form, customerName: customerName() },
        formMode: open ? 'create' : 'none',
        validationErrors: fits ? {} : { content: `超过 ${REPLY_BYTES} UTF-8 字节限制` },
      };
    },
    module: 'channel',
    routePath: ROUTE,
    saveNewDraftRecord,
    surfaceId: 'channels.reply_draft',
    triggerToolbar,
  });

  function fillFormDraft({ content, reason }: Record<string, unknown>): SurfaceCommandResult {
    if (!isReady()) return { message: '当前渠道会话回复草稿尚未就绪或无维护权限', ok: false };
    const highlightedKeys: string[] = [];
    if (typeof content === 'string') {
      highlightedKeys.push('content');
      // Checked before anything is assigned, so content that is too long leaves both fields of the
      // form as they were, the reason included.
      if (isReplyTooLong(content)) {
        return {
          highlightedKeys,
          message: `回复草稿超过 2000 字或 2048 UTF-8 字节上限（当前 ${replyBytes(content)} 字节）`,
          ok: false,
          validationErrors: { content: '回复正文不能超过 2000 字且不能超过 2048 个 UTF-8 字节' },
        };
      }
      form.content = content;
    }
    // A blank reason is ignored and the form keeps the one it has. A longer one is trimmed and
    // then cut: of 620 characters the first 500 stay.
    if (typeof reason === 'string' && reason.trim()) {
      form.reason = reason.trim().slice(0, 500);
      highlightedKeys.push('reason');
    }
    // Looks at the form and not at the argument, so a call that brings only a reason succeeds when
    // the composer already holds text.
    if (!form.content.trim()) {
      return {
        highlightedKeys,
        message: '请填写非空的回复草稿内容',
        ok: false,
        validationErrors: { content: '回复内容不能为空' },
      };
    }
    info.value = '已由智能体填入回复草稿（未向客户发送）；请人工核对。';
    return {
      highlightedKeys,
      message: '已填入渠道回复草稿（外发红线保护：不会自动发送消息）',
      ok: true,
    };
  }

  async function saveNewDraftRecord(): Promise<SurfaceSaveResult> {
    if (!isReady()) return { error: '当前会话草稿尚未就绪或无保存权限', ok: false };
    // The length is tested again because the user can go on typing between the fill and the save.
    if (!panel.filled.value || isReplyTooLong(form.content)) {
      return {
        error: '回复草稿正文或操作理由未通过长度校验',
        ok: false,
        validationErrors: { content: '请填写 1~2000 字（不超过 2048 UTF-8 字节）的回复草稿内容' },
      };
    }
    if (!(await draft.submit('SAVE'))) return { error: failure.value, ok: false };
    return {
      domain: 'channel',
      entityType: 'reply_draft',
      ok: true,
      recordId: panel.conversationId,
      summary: '已保存渠道会话回复草稿（未外发客户消息）',
      targetRoute: ROUTE,
      withdrawable: false,
    };
  }

  async function triggerToolbar(action: string): Promise<SurfaceCommandResult> {
    if (action !== 'LOAD_DRAFT') {
      return { message: `渠道回复面板不允许动作 ${action}`, ok: false };
    }
    // Loading replaces the composer's text with the stored one, so edits block it. An emptied
    // composer does not count as unsaved.
    if (draft.unsaved.value) return { message: UNSAVED_TEXT, ok: false };
    if (isFree()) await draft.load();
    return { message: '已重新载入会话回复草稿', ok: true };
  }
}
