/*
 * Turns the state of an update's installation into the button label, the progress line and the
 * busy flag, without keeping any state.
 */
import type { UpdateInstallState } from '../shell-ui';
import { formatMegabytes } from '../updates/version-manifest';

export function updateButtonLabel(install: null | UpdateInstallState): string {
  switch (install?.phase) {
    case 'downloading':
      // At 0 the number is left out; at 42 the label ends in 42%.
      return install.percent > 0 ? `正在下载 ${install.percent}%` : '正在下载…';
    case 'failed':
      return '重试更新';
    case 'verifying':
      return '正在校验…';
    default:
      return '立即更新';
  }
}

export function updateProgressText(install: UpdateInstallState): string {
  const { percent, phase, receivedBytes, totalBytes } = install;
  if (phase === 'verifying' || phase === 'installing') {
    return '安装包完整性校验通过，正在调起系统安装…';
  }
  // Both sizes must be known before they are shown, or the line would read as a share of nothing.
  if (receivedBytes <= 0 || totalBytes <= 0) return '正在连接并下载新版本安装包…';
  const sizes = `${formatMegabytes(receivedBytes)} / ${formatMegabytes(totalBytes)}`;
  return `正在下载新版本 ${percent}%（${sizes}）…`;
}

/**
 * No installation, a failed one and 'installing' all give false.
 */
export function isUpdateBusy(install: null | UpdateInstallState): boolean {
  return install?.phase === 'downloading' || install?.phase === 'verifying';
}
