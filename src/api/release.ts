import { readBuildInfo } from '@/framework/build-info';

import { platformRequestClient } from './request';

export interface ReleaseInfo {
  changes: string[];
  publishedAt: string;
  title: string;
  version: string;
}

/** The build as the platform names it: version and the hour it was built. */
function currentReleaseVersion(): string {
  const { buildTime, version } = readBuildInfo();
  return `${version}-${buildTime.replace(/\D/g, '').slice(0, 10)}`;
}

const CURRENT_RELEASE_VERSION = currentReleaseVersion();

export function fetchCurrentReleaseApi(): Promise<ReleaseInfo> {
  return platformRequestClient.get<ReleaseInfo>('/admin/release/current', {
    params: { application: 'CORVANE_CRM', version: CURRENT_RELEASE_VERSION },
  });
}
