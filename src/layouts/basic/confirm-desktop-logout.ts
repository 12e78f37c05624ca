import { Modal } from 'ant-design-vue';

export function confirmDesktopLogout(): Promise<boolean> {
  return new Promise((resolve) => {
    Modal.confirm({
      cancelText: '取消',
      content: '退出后将关闭当前页面，未保存的内容不会保留。',
      maskClosable: false,
      okText: '退出登录',
      onCancel: () => resolve(false),
      onOk: () => resolve(true),
      title: '退出登录？',
      zIndex: 3100,
    });
  });
}
