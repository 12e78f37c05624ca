/*
 * Asks before logging out; a click beside the dialog does not close it.
 */
import { ask } from '@/components/desktop/confirm';

export function confirmDesktopLogout(): Promise<boolean> {
  return ask('退出登录？', '退出后将关闭当前页面，未保存的内容不会保留。', {
    maskClosable: false,
    okText: '退出登录',
    zIndex: 3100,
  });
}
