/** The standard words for a failed request, shared by every screen. */
export const REQUEST_FAILURE_TEXTS = Object.freeze({
  badRequest: '提交的内容不符合要求，请核对输入与当前状态。',
  conflict: '记录资料或业务状态不满足当前操作条件，请刷新核对后再操作。',
  downstreamUnavailable: '基础服务暂不可用，请稍后重试。',
  forbidden: '您没有执行该操作的权限，如需开通请联系租户管理员。',
  networkUnreachable: '无法连接服务器，请检查网络后重试。',
  noLongerEditable: '这条记录现在已不能修改，您填写的内容没有保存。',
  nonJson: '服务返回了无法识别的内容，请刷新页面后重试。',
  overtaken: '他人已先完成此操作，您填写的内容没有保存。',
  readTimeout: '服务器响应超时，请稍后重试。',
  recordUnreadable: '记录不存在或您没有权限。',
  requestFailed: '请求未能完成，请刷新页面后重试；如持续出现，请把诊断编号发给管理员。',
  serviceUnavailable: '服务暂时不可用，请稍后重试；如持续出现，请把诊断编号发给管理员。',
  sessionExpired: '登录已过期，请重新登录。',
  tooManyRequests: '操作过于频繁，请稍后再试。',
  unknownOutcome: '结果未知，请先刷新核对，不要重复提交。',
  versionConflict: '资料已被他人修改，已为您刷新，请核对后再保存。',
});

export function fieldErrorsText(count: number): string {
  // The sentence needs a whole count: 2.7 becomes 2, -3 becomes 0, and NaN or Infinity also
  // becomes 0, so neither can appear in the text.
  const items = Number.isFinite(count) ? Math.max(0, Math.floor(count)) : 0;
  return `有 ${items} 项资料需要修改，请按提示更正。`;
}

/**
 * Names no size, so the sentence holds whatever limit the upload has.
 */
export const PAYLOAD_TOO_LARGE_TEXT = '文件超过上传上限，请压缩或拆分后重新上传。';
