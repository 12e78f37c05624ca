import { Modal } from 'ant-design-vue';

/** Resolves to true only when the user chose "确认". */
export function confirm(content: string): Promise<boolean> {
  return new Promise((resolve) => {
    Modal.confirm({
      cancelText: '取消',
      content,
      okText: '确认',
      onCancel: () => resolve(false),
      onOk: () => resolve(true),
      title: '请确认操作',
    });
  });
}
