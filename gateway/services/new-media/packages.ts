/*
 * Creates articles and short videos as content packages, takes their reviews and hands them out as
 * an archive for publishing. A new package is put together by written, may get its video at once
 * through film, and only then joins the tenant's desk. A review stores the texts it was sent,
 * checks them again together with the words of the stored video, and decides whether the version
 * rises. An approval is passed on to the plans that have not gone out yet, so that they carry the
 * approved version.
 */
import type { ContentAsset } from '../../../src/api/agent/new-media/content';
import type {
  ContentAssetCreate,
  ContentAssetReview,
} from '../../../src/api/agent/new-media/packages';
import { forbidden, invalid } from '../../core/error';
import { holdsButton } from '../../core/rights';
import type { Gateway } from '../../core/types';
import { checkedProblem } from './briefs';
import { adLawCheck, AI_LABEL, packageTexts, spokenIn, subjectOf } from './content-texts';
import { optionOf } from './dict-options';
import { mediaPage, mediaReviewers, mediaRoot, mediaWriters } from './media-access';
import { entryOf, knownMaterials, mediaBook, productLineOf } from './media-book';
import type { MediaDesk } from './media-book';
import { takeVersion } from './new-plan';
import { castOf, channelFor, film, revised } from './package-videos';
import { publishPackageOf } from './publish-package';

const packages = `${mediaRoot}/content-assets`;

/**
 * A change in one of these makes a rewritten package. The spoken text is compared apart from them,
 * and a change of target platforms alone keeps the version when the review approves.
 */
const WORDS = ['bodyMarkdown', 'hookLead', 'title'] as const;

/** Articles and short videos: written, revised and approved */
export function registerContentPackages(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<ContentAssetCreate, ContentAsset>(
    packages,
    ({ body, tenantId }) => {
      const desk = book.deskOf(tenantId);
      // The package is not on the desk until the unshift below, so a throw in between leaves no
      // half-made package in the list.
      const asset = written(desk, body);
      if (body.renderDedicatedVideoNow) {
        const channel = channelFor(desk, body.preferredVideoChannel ?? 'ALI_BAILIAN_DOCUMENTARY');
        // A missing channel is no error here, unlike in the render route: the texts are kept and
        // the summary tells why there is no video.
        if (channel) film(desk, asset, channel);
        else asset.videoGenerationSummary = '所选视频通道未配置密钥，已保存分镜与文案。';
      }
      // A brief id that matches nothing is passed over, and the package is still created.
      const brief = desk.briefs.find(({ id }) => id === body.topicBriefId);
      if (brief) brief.status = 'PRODUCED';
      desk.assets.unshift(asset);
      return asset;
    },
    mediaWriters,
  );

  gateway.post<ContentAssetReview, ContentAsset>(
    `${packages}/:id/review`,
    ({ body, params, tenantId, user }) => {
      const desk = book.deskOf(tenantId);
      const asset = entryOf(desk.assets, params.id);
      // The request id, the decision and the note are taken out so that they are not copied onto
      // the package with the texts. A review without a storyboard counts as one with an empty
      // storyboard.
      const { approved, note, requestId: _requestId, storyboard = [], ...sent } = body;
      const texts = {
        ...sent,
        storyboard: [...storyboard],
        targetPlatforms: [...sent.targetPlatforms],
      };
      // The route lets reviewers in, but approving needs this right as well. Sending a package
      // back does not.
      if (approved && !holdsButton(user, 'CRM_NEW_MEDIA_APPROVE')) {
        throw forbidden('您没有审核内容成品包的权限。');
      }
      if (!texts.title.trim()) throw invalid({ title: '请填写作品标题。' }, '请填写作品标题。');
      // Other words are another version, also where whoever approves them wrote them.
      const isRewritten =
        WORDS.some((key) => texts[key] !== asset[key]) || spokenIn(texts) !== spokenIn(asset);
      // The order of the spreads matters: revised sets PENDING_REVIEW, and an approval must come
      // after it to win. From version 2, a plain approval stays at 2 and is APPROVED, an approval
      // with a new title becomes 3 and is APPROVED, and a rejection becomes 3 and is
      // PENDING_REVIEW.
      Object.assign(asset, {
        ...texts,
        ...adLawCheck(texts, desk.spoken.get(asset.id)),
        ...(!approved || isRewritten ? revised(asset) : {}),
        ...(approved && { approvalState: 'APPROVED' as const }),
        approvalNote: note ?? null,
      } satisfies Partial<ContentAsset>);
      // Must follow the assignment, because it reads the new version number from the package.
      // Plans already out keep the version they went out with.
      if (approved) takeVersion(desk, asset);
      return asset;
    },
    mediaReviewers,
  );

  gateway.get(
    `${packages}/:id/publish-package`,
    ({ params, query, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const planId = query.get('planId');
      const plan = planId ? entryOf(desk.plans, planId) : undefined;
      const archive = publishPackageOf(desk, entryOf(desk.assets, params.id), plan);
      return new Response(archive, { headers: { 'Content-Type': 'application/zip' } });
    },
    mediaPage,
  );
}

/**
 * Builds the package without storing it. The same cast decides whether the texts are narrated and,
 * for a video, who is seen in it; an article does not carry the cast fields.
 */
function written(desk: MediaDesk, body: ContentAssetCreate): ContentAsset {
  const problem = checkedProblem(body.problemStatement);
  const isVideo = body.assetFormat === 'SHORT_VIDEO';
  const keyword = keywordOf(desk, body.primaryActionType);
  const subject = subjectOf({ fact: body.verifiedFeatureFact, keyword, problem });
  // No platform takes a title as long as a question may be.
  const asked = subject.problem.slice(0, 40);
  // The cut leaves room for the words around it: 40 characters of problem give a title of 46 in
  // the first form and 45 in the second.
  const title = body.invokeAiSession ? `为什么总是${asked}？` : `${asked}，该怎么办`;
  const cast = castOf(desk, body);
  const texts = packageTexts(subject, {
    format: body.assetFormat,
    narrated: cast.speechMode === 'VOICEOVER_NARRATION',
  });
  // The title is not part of the generated texts, so it is added for the legal check. Fields
  // written out below the spreads win over the same names inside them.
  return {
    ...texts,
    ...adLawCheck({ ...texts, title }),
    ...(isVideo ? cast : {}),
    ...productLineOf(desk, body.productLineCode),
    aigcExplicitBadge: AI_LABEL,
    approvalState: 'PENDING_REVIEW',
    assetFormat: body.assetFormat,
    ctaKeyword: keyword,
    engineType: body.engineType,
    hasPersistedVideo: false,
    id: crypto.randomUUID(),
    landingPagePath: body.landingPagePath ?? '/start',
    portalPublished: false,
    primaryActionType: body.primaryActionType,
    problemStatement: problem,
    sceneLocationTag: body.sceneLocationTag,
    seriesBannerTitle: body.seriesBannerTitle,
    sourceMaterialIds: knownMaterials(desk, body.sourceMaterialIds),
    targetAudience: body.targetAudience ?? '',
    targetPlatforms: [...body.targetPlatforms],
    title,
    topicPrompt: body.topicPrompt,
    versionNo: 1,
    videoAspectRatio: isVideo ? (body.videoAspectRatio ?? '9:16') : null,
    videoDurationSeconds: 0,
    videoTemplateCode: body.videoTemplateCode ?? null,
  };
}

/** What visitors quote who come by this action */
const keywordOf = (desk: MediaDesk, action: string): string =>
  optionOf(desk, 'PRIMARY_ACTION', action)?.defaultCtaKeyword || '预约10分钟演示';
