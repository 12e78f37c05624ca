import { h, render } from 'vue';

import ConfirmBox from './ConfirmBox.vue';
import { createFocusReturn } from './focus-return';
import { pageInView } from './questions-of-page';

export interface Question {
  /** Which button has the focus; a stray Enter presses it. */
  autoFocusButton?: 'cancel' | 'ok';
  cancelText?: string;
  centered?: boolean;
  content?: string;
  /** It takes something away: the button is red, and a stray Enter leaves all as it is. */
  danger?: boolean;
  /** What it is also about; following one answers with no. */
  links?: readonly { href?: string; text: string }[];
  maskClosable?: boolean;
  okText?: string;
  /** Aborted, the question is gone, and the answer is no. */
  signal?: AbortSignal;
  title: string;
  zIndex?: number;
}

/** Title and text of what is asked before typed input is dropped */
export type DropQuestion = [title: string, content?: string];

/** Questions may follow each other; the focus returns after the last one. */
const opener = createFocusReturn();
let questions = 0;

/** Resolves to true only when the user chose "确认". */
export function confirm(content: string): Promise<boolean> {
  return ask('请确认操作', content);
}

/** The user has just agreed. */
let agreed = false;

/** Before typed input is dropped: a stray Enter keeps it. */
export async function askToDrop(...[title, content]: DropQuestion): Promise<boolean> {
  return agreed || ask(title, content, { autoFocusButton: 'cancel' });
}

/** Takes a step that the user was asked about: whatever it closes asks no second time. */
export function dropAgreed(step: () => unknown): void {
  agreed = true;
  step();
  agreed = false;
}

/** The same with the question itself as the title. */
export async function ask(
  title: string,
  content?: string,
  look: Omit<Question, 'content' | 'title'> = {},
): Promise<boolean> {
  if (questions === 0) opener.remember();
  questions += 1;
  const question = {
    autoFocusButton: look.danger ? 'cancel' : 'ok',
    ...look,
    content,
    title,
  } as const;
  const place = document.createElement('div');
  return new Promise((resolve) => {
    const onGone = () => {
      render(null, place);
      // The answer may have opened something that has the focus by now, another question too.
      requestAnimationFrame(() => {
        questions -= 1;
        if (questions === 0) opener.restoreFrom();
      });
    };
    const signals = [pageInView(), look.signal];
    render(h(ConfirmBox, { onAnswer: resolve, onGone, question, signals }), place);
  });
}
