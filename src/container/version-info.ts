import { PRODUCT_DISPLAY_NAME } from '@/framework/build-info';
import { parseUrl } from '@/shared/parse-url';

import type { DeviceInfo } from './bridge/corvane-shell';
import type { NativeEnv } from './native-env';

export const WEB_VIEW_NAME = 'Android System WebView';

/** The version with its build, as users are asked for it. */
export function versionWithBuild({ buildNumber, versionName }: NativeEnv): string {
  return buildNumber ? `${versionName}（构建 ${buildNumber}）` : versionName;
}

/** Host of the gateway where it matters which one it is, else empty. */
export function trialGatewayHost({ gatewayOrigin, profile }: NativeEnv): string {
  return profile === 'trial' ? (parseUrl(gatewayOrigin)?.host ?? '') : '';
}

/** What support wants to know, one fact a line. */
export function versionInfoText(env: NativeEnv, info: DeviceInfo | null): string {
  const host = trialGatewayHost(env);
  const lines = [
    `${PRODUCT_DISPLAY_NAME} ${versionWithBuild(env)}`,
    `服务环境：${env.profile === 'trial' ? '测试环境' : '正式'}${host && `（${host}）`}`,
  ];
  if (info?.webViewVersion) lines.push(`系统组件：${WEB_VIEW_NAME} ${info.webViewVersion}`);
  if (info?.androidRelease) lines.push(`手机系统：Android ${info.androidRelease}`);
  return lines.join('\n');
}
