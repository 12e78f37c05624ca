/*
 * Turns platform codes into readable names and builds the list of platforms a package can be aimed
 * at. Both functions look in the workspace's catalogue and fall back on the fixed names below, so
 * they still answer before a catalogue is there.
 */
import type { MediaPlatformEntry } from '@/api/agent/new-media/workspace';

const NAMES: Readonly<Record<string, string>> = {
  BAIJIAHAO: '百度百家号',
  BILIBILI: 'B站',
  DOUYIN: '抖音',
  KUAISHOU: '快手',
  OFFICIAL_WEBSITE: '官方网站专栏',
  TAOBAO_GUANG: '淘宝逛逛（光合平台）',
  TAOBAO_GUANGHE: '淘宝逛逛（光合平台）',
  TOUTIAO: '今日头条',
  WECHAT_CHANNELS: '微信视频号',
  WECHAT_MP: '微信公众号',
  XIAOHONGSHU: '小红书',
  ZHIHU: '知乎',
};

type Catalogue = readonly Pick<MediaPlatformEntry, 'category' | 'code' | 'name'>[] | undefined;

export function formatPlatformNames(
  catalogue: Catalogue,
  codes: null | readonly string[] | undefined,
): string {
  if (!codes?.length) return '通用多平台';
  // An empty catalogue name also falls through to the fixed one, and a code that neither knows is
  // shown as it is.
  const nameOf = (code: string) =>
    catalogue?.find((platform) => platform.code === code)?.name || NAMES[code] || code;
  return codes.map(nameOf).join('、');
}

/** Where a package can go, the advertising platforms last */
export function targetPlatformOptions(catalogue: Catalogue = []) {
  const isAd = ({ category }: { category: string }) => category === 'AD';
  const further = ['BAIJIAHAO', 'TAOBAO_GUANG', 'OFFICIAL_WEBSITE'];
  const all = [
    ...catalogue.filter((platform) => !isAd(platform)),
    ...further.map((code) => ({ code, name: NAMES[code] ?? code })),
    ...catalogue.filter(isAd),
  ];
  const options = new Map<string, string>();
  // The first entry of a trimmed code wins: with BAIJIAHAO in the catalogue as an ordinary
  // platform, the one from the further list is skipped. Blank codes are dropped.
  for (const { code, name } of all) {
    const value = code.trim();
    if (value && !options.has(value)) options.set(value, name);
  }
  return [...options].map(([value, label]) => ({ label, value }));
}
