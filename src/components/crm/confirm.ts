import { Modal } from 'ant-design-vue';
import type { ModalFuncProps } from 'ant-design-vue';

/** Resolves to true only when the user chose "确认". */
export function confirm(content: string): Promise<boolean> {
  return ask('请确认操作', content);
}

/** The same with the question itself as the title. */
export async function ask(
  title: string,
  content?: string,
  look?: Pick<ModalFuncProps, 'autoFocusButton' | 'cancelText' | 'centered' | 'okText'>,
): Promise<boolean> {
  // Made within a guard of the router, the dialog would look past its own provider.
  await Promise.resolve();
  return new Promise((resolve) => {
    Modal.confirm({
      cancelText: '取消',
      content,
      okText: '确认',
      onCancel: () => resolve(false),
      onOk: () => resolve(true),
      title,
      ...look,
    });
  });
}
