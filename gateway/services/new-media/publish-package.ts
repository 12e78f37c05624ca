import type { ContentAsset } from '../../../src/api/agent/new-media/content';
import { isPublishable } from '../../../src/api/agent/new-media/content-rules';
import { fileNameOf } from '../../core/file-name';
import { zipOf } from '../../core/zip';
import type { MediaDesk, StoredPlan } from './media-book';

type Attributed = Pick<StoredPlan, 'attributionUtmQuery' | 'landingCaptureUrl'>;

/** The product's own website, to which works lead back that are published elsewhere */
export const productSite = 'https://www.chenghai.example';

/** People type the paths. */
const landingLink = (path: string) =>
  new URL(URL.canParse(path, productSite) ? path : '/start', productSite);

/** By which a visit is known to be the plan's */
function attributedLink({ attributionUtmQuery, landingCaptureUrl }: Attributed): string {
  const link = landingLink(landingCaptureUrl);
  for (const [key, value] of new URLSearchParams(attributionUtmQuery)) {
    link.searchParams.set(key, value);
  }
  return link.href;
}

/** What is published beside title and video, from the phone as well */
export const copywritingOf = (asset: ContentAsset, plan: Attributed): string =>
  [
    asset.hookLead,
    asset.bodyMarkdown.replace(/^#+ .*\n+/gm, ''),
    `了解详情：${attributedLink(plan)}`,
    asset.aigcExplicitBadge,
  ].join('\n\n');

/** Everything that somebody needs to publish a package by hand */
export function publishPackageOf(desk: MediaDesk, asset: ContentAsset, plan?: StoredPlan): Blob {
  const video = desk.videos.get(asset.id);
  const known = [...desk.materials, ...desk.archivedMaterials];
  const materials = asset.sourceMaterialIds.flatMap((id, at) => {
    const file = desk.materialFiles.get(id);
    const name = known.find((material) => material.id === id)?.originalFilename ?? id;
    // An archive holds each path once.
    return file ? [[`素材/${at + 1}-${fileNameOf(name)}`, file] as const] : [];
  });
  const link = plan ? attributedLink(plan) : landingLink(asset.landingPagePath).href;
  return zipOf({
    ...(video ? { '成片.mp4': video } : {}),
    '标题与正文.md': `# ${asset.title}\n\n${asset.hookLead}\n\n${asset.bodyMarkdown}\n`,
    ...(asset.voiceoverScript ? { '口播与字幕逐字稿.txt': `${asset.voiceoverScript}\n` } : {}),
    '发布说明.txt': [
      `版本：v${asset.versionNo}`,
      // Anybody may look at it before it is approved.
      ...(isPublishable(asset) ? [] : ['尚未通过人工审核与合规检查，请勿发布。']),
      `承接链接：${link}`,
      `评论区暗号：${asset.ctaKeyword}`,
      `发布时请勾选：${asset.aigcExplicitBadge}`,
      '',
    ].join('\n'),
    ...Object.fromEntries(materials),
  });
}
