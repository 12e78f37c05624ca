import { Modal } from 'ant-design-vue';
import type { ModalFuncProps } from 'ant-design-vue';

import { createFocusReturn } from './focus-return';

/** Questions may follow each other; the focus returns after the last one. */
const opener = createFocusReturn();
let questions = 0;

/** Resolves to true only when the user chose "确认". */
export function confirm(content: string): Promise<boolean> {
  return ask('请确认操作', content);
}

/** Before typed input is dropped: a stray Enter keeps it. */
export function askToDrop(title: string, content?: string): Promise<boolean> {
  return ask(title, content, { autoFocusButton: 'cancel' });
}

/** The same with the question itself as the title. */
export async function ask(
  title: string,
  content?: string,
  {
    danger = false,
    ...look
  }: Pick<
    ModalFuncProps,
    'autoFocusButton' | 'cancelText' | 'centered' | 'maskClosable' | 'okText' | 'zIndex'
  > & {
    /** It takes something away: the button is red, and a stray Enter leaves all as it is. */
    danger?: boolean;
  } = {},
): Promise<boolean> {
  if (questions === 0) opener.remember();
  questions += 1;
  // Made within a guard of the router, the dialog would look past its own provider.
  await Promise.resolve();
  return new Promise((resolve) => {
    Modal.confirm({
      afterClose: () => {
        // The answer may have opened something that has the focus by now, another question too.
        requestAnimationFrame(() => {
          questions -= 1;
          if (questions === 0 && document.activeElement === document.body) opener.restore();
        });
      },
      cancelText: '取消',
      content,
      okText: '确认',
      onCancel: () => resolve(false),
      onOk: () => resolve(true),
      title,
      ...(danger && { autoFocusButton: 'cancel', okButtonProps: { danger } }),
      ...look,
    });
  });
}
