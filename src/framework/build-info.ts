export const PRODUCT_DISPLAY_NAME = 'CorvaneCRM';
export const RIGHTS_HOLDER_NAME = 'Brevlint';

export interface BuildInfo {
  buildTime: string;
  commit: string;
  version: string;
}

export function readBuildInfo(settings: Partial<ImportMetaEnv> = import.meta.env): BuildInfo {
  return {
    buildTime: settings.APP_BUILD_TIME?.trim() || '暂不可用',
    commit: settings.APP_COMMIT_HASH?.trim() || '暂不可用',
    version: settings.APP_VERSION?.trim() || '暂不可用',
  };
}

export function buildVersionLine(info: BuildInfo): string {
  return `${PRODUCT_DISPLAY_NAME} ${info.version} · 构建 ${info.commit}`;
}

/** Address of the list of third-party notices when a delivery brings one, else empty. */
export function thirdPartyNoticeUrl(value?: string): string {
  const address = value?.trim() ?? '';
  return /^(?:https?:\/\/|\/(?!\/))/i.test(address) ? address : '';
}
