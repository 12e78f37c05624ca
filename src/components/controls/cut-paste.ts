import { message } from './message';

/** What does not fit into a field is left out by the browser without a word: @paste="tellCutPaste" */
export function tellCutPaste({ clipboardData, currentTarget }: ClipboardEvent): void {
  const field = currentTarget as HTMLInputElement | HTMLTextAreaElement;
  const { maxLength, selectionEnd, selectionStart, value } = field;
  // Some kinds of fields do not tell what is selected, and would be replaced.
  if (maxLength < 0 || selectionStart === null || selectionEnd === null) return;
  const breaks = field instanceof HTMLTextAreaElement ? '\n' : '';
  const pasted = clipboardData?.getData('text').replaceAll(/\r\n?|\n/g, breaks) ?? '';
  const kept = value.length - (selectionEnd - selectionStart);
  if (kept + pasted.length <= maxLength) return;
  message.warning(`此处最多 ${maxLength} 个字符，粘贴的内容没有全部填入。`, 6);
}
