/**
 * Turns the settings of the build into texts for people, with a fixed wording for what is not
 * known. readBuildInfo supplies the values that the version line and the list of facts put into
 * words.
 */
export const PRODUCT_DISPLAY_NAME = 'CorvaneCRM';
export const RIGHTS_HOLDER_NAME = 'Brevlint';

export const PRODUCT_SUMMARY = '客户经营、商机、合同与多渠道沟通的一体化工作台。';

export interface BuildInfo {
  buildTime: string;
  commit: string;
  version: string;
}

export function readBuildInfo(settings: Partial<ImportMetaEnv> = import.meta.env): BuildInfo {
  // Uses || after trimming, so a setting of blanks counts as missing too.
  return {
    buildTime: settings.APP_BUILD_TIME?.trim() || '暂不可用',
    commit: settings.APP_COMMIT_HASH?.trim() || '暂不可用',
    version: settings.APP_VERSION?.trim() || '暂不可用',
  };
}

export function buildVersionLine(info: BuildInfo): string {
  return `${PRODUCT_DISPLAY_NAME} ${info.version} · 构建 ${info.commit}`;
}

/** What every about page tells of the running build. */
export function buildFacts({ buildTime, commit, version } = readBuildInfo()) {
  return [
    { label: '产品名称', value: PRODUCT_DISPLAY_NAME },
    { label: '版本', value: version },
    { label: '构建标识', value: commit },
    { label: '构建时间', value: buildTime },
    { label: '权利人', value: RIGHTS_HOLDER_NAME },
  ];
}

/** Address of the list of third-party notices when a delivery brings one, else empty. */
export function thirdPartyNoticeUrl(value?: string): string {
  const address = value?.trim() ?? '';
  // Accepts http and https in any case, and paths with a single leading slash; "//host" fails
  // because browsers read it as another host.
  return /^(?:https?:\/\/|\/(?!\/))/i.test(address) ? address : '';
}
