/*
 * Holds the wording and the input attributes that phone screens share. Failure sentences are taken
 * from the common table, so a change there reaches these screens too. Input modes map to attribute
 * sets through a look-up that falls back to plain text.
 */
import { REQUEST_FAILURE_TEXTS } from './failure-texts';

/** Texts that all phone screens share. */
export const MOBILE_COPY = Object.freeze({
  applyFilters: '查询',
  browserUnsupported: '当前浏览器无法安全提交，请升级浏览器或换用其他浏览器后重试。',
  cancel: '取消',
  clearConditions: '清除条件',
  clearKeyword: '清除关键词',
  close: '关闭',
  conflict: REQUEST_FAILURE_TEXTS.versionConflict,
  copied: '已复制诊断编号',
  copy: '复制',
  copyFailed: '未能复制，请长按诊断编号手动复制',
  filter: '筛选',
  loadFailed: '未能加载',
  loading: '正在加载……',
  more: '更多',
  networkUnreachable: REQUEST_FAILURE_TEXTS.networkUnreachable,
  noPermissionAction: REQUEST_FAILURE_TEXTS.forbidden,
  readTimeout: REQUEST_FAILURE_TEXTS.readTimeout,
  recordUnreadable: REQUEST_FAILURE_TEXTS.recordUnreadable,
  recordUnreadableHint: '如需查看，请联系负责人或租户管理员。',
  reload: '重新加载',
  resetFilters: '重置',
  restoredConditions: '已恢复上次查询条件',
  retry: '重试',
  retrying: '正在重试……',
  savedRefreshFailed: '已保存，但刷新失败，请稍后刷新查看。',
  saving: '正在保存……',
  serviceUnavailable: REQUEST_FAILURE_TEXTS.serviceUnavailable,
  unknownLeave: '结果尚未核对，返回后可在详情中刷新查看。',
  unknownOutcome: REQUEST_FAILURE_TEXTS.unknownOutcome,
  verify: '刷新核对',
  verifying: '正在核对……',
  view: '查看',
});

export type MobileInputMode = 'decimal' | 'email' | 'integer' | 'search' | 'tel' | 'text';

type InputAttributes = Readonly<Record<string, string>>;

/**
 * Carries no `type`, so a mode that adds none, such as `decimal`, remains an ordinary text input
 * and only its keyboard changes.
 */
const typed = { autocomplete: 'off', enterkeyhint: 'next' };
const textInput: InputAttributes = { enterkeyhint: 'next', type: 'text' };
/**
 * `search` does not spread `typed`, because its enter key should offer a search instead of moving
 * to the next field.
 */
const INPUT_ATTRIBUTES: Readonly<Record<MobileInputMode, InputAttributes>> = {
  decimal: { ...typed, inputmode: 'decimal' },
  email: {
    ...typed,
    autocapitalize: 'off',
    inputmode: 'email',
    spellcheck: 'false',
    type: 'email',
  },
  integer: { ...typed, inputmode: 'numeric', pattern: '[0-9]*' },
  search: { enterkeyhint: 'search', inputmode: 'search', type: 'search' },
  tel: { ...typed, inputmode: 'tel', type: 'tel' },
  text: textInput,
};

/** Attributes that bring up the fitting keyboard of a phone. */
export function mobileInputAttrs(mode: MobileInputMode): InputAttributes {
  // The own-key check matters for values outside the type at run time: `toString` would otherwise
  // return an inherited function instead of attributes.
  return Object.hasOwn(INPUT_ATTRIBUTES, mode) ? INPUT_ATTRIBUTES[mode] : textInput;
}

export function diagnosisLabel(traceId: string): string {
  // A blank id leaves just the label and its colon.
  return `诊断编号：${traceId.trim()}`;
}
