import { onDeactivated, onScopeDispose, ref } from 'vue';
import type { Ref } from 'vue';

import type { PublishHandoffTicket } from '@/api/agent/new-media/publish-handoff';
import { onReturn } from '@/framework/kept-page';

const PAGE = 'CORVANE_CRM_WEB';
const EXTENSION = 'CORVANE_CRM_SYNC_EXT';
const PUBLISH = 'CORVANE_CRM_SYNC_PUBLISH';

/** What page and extension say to each other */
type SyncExtensionMessage =
  | { source: typeof EXTENSION; type: 'CORVANE_CRM_PONG' }
  | {
      ok: boolean;
      openedTabs?: number;
      source: typeof EXTENSION;
      type: 'CORVANE_CRM_SYNC_DISPATCHED';
    }
  | { source: typeof PAGE; tickets: readonly PublishHandoffTicket[]; type: typeof PUBLISH }
  | { source: typeof PAGE; type: 'CORVANE_CRM_PING' };

/** What the extension made of the last tickets */
export type DispatchState = 'failed' | 'none' | 'opened' | 'sent';

/**
 * The companion extension of the browser: it takes tickets to the platforms' own pages and fills
 * in video and text. Page and extension talk by messages of the window; silence means no extension.
 */
export function useSyncExtension(told: Ref<string>) {
  const present = ref(false);
  const state = ref<DispatchState>('none');
  let announced = '';
  greet();
  onReturn(greet);
  onDeactivated(leave);
  onScopeDispose(leave);

  return { dispatch, present, reset, state };

  function greet(): void {
    if (document.documentElement.dataset.corvaneCrmSyncExt) present.value = true;
    window.addEventListener('message', hear);
    post({ source: PAGE, type: 'CORVANE_CRM_PING' });
  }

  function leave(): void {
    window.removeEventListener('message', hear);
  }

  /** The tickets go as they came; `announcement` is taken back when the extension fails. */
  function dispatch(tickets: readonly PublishHandoffTicket[], announcement = ''): void {
    announced = announcement;
    state.value = 'sent';
    post({ source: PAGE, tickets, type: PUBLISH });
  }

  function reset(): void {
    announced = '';
    state.value = 'none';
  }

  function post(message: SyncExtensionMessage): void {
    window.postMessage(message, window.location.origin);
  }

  function hear({ data, origin, source }: MessageEvent<unknown>): void {
    if (source !== window || origin !== window.location.origin) return;
    if (typeof data !== 'object' || data === null) return;
    const message = data as SyncExtensionMessage;
    if (message.source !== EXTENSION) return;
    if (message.type === 'CORVANE_CRM_PONG') present.value = true;
    else if (message.type === 'CORVANE_CRM_SYNC_DISPATCHED')
      conclude(message.ok, message.openedTabs);
  }

  function conclude(ok: boolean, openedTabs: unknown): void {
    if (ok) {
      const tabs = Number.isInteger(openedTabs) ? Number(openedTabs) : 1;
      state.value = 'opened';
      told.value = `浏览器一键同步扩展已自动新开 ${tabs} 个创作者后台标签页并正在装填成片与文案（请核对预览后点击【发布】）。`;
      return;
    }
    state.value = 'failed';
    if (announced && told.value === announced) told.value = '';
  }
}
