/*
 * Issues tickets with which a person publishes a plan by hand, and serves what they link to.
 * `ticketOf` checks the plan, stores a random token for it in the desk and builds the addresses
 * around that token. `handedOff` goes the other way, from token to plan, for callers who are not
 * signed in.
 */
import type {
  BatchHandoff,
  PlanHandoff,
  PublishHandoffTicket,
} from '../../../src/api/agent/new-media/publish-handoff';
import { invalid, notFound } from '../../core/error';
import { fileNameOf } from '../../core/file-name';
import { tenants } from '../../core/people';
import { randomToken } from '../../core/random-token';
import type { Gateway } from '../../core/types';
import { zipOf } from '../../core/zip';
import { mediaPage, mediaRoot, mediaWriters } from './media-access';
import { planAnswer } from './media-answers';
import { entryOf, mediaBook } from './media-book';
import type { MediaDesk, StoredPlan } from './media-book';
import { publishableAsset } from './new-plan';
import { copywritingOf } from './publish-package';

const plans = `${mediaRoot}/distribution-plans`;

/** Opened by phones and platforms, which know nothing but the ticket's token */
export const handoffPath = '/crm-agent/publish-handoff';
export const studioPath = '/crm-agent/open-platform/studio';

/** Tickets for publishing by hand; whether it was published, only a receipt tells. */
export function registerPublishHandoffs(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<BatchHandoff, PublishHandoffTicket[]>(
    `${plans}/batch-handoff`,
    ({ body, tenantId }) => {
      const desk = book.deskOf(tenantId);
      if (body.planIds.length === 0 || body.planIds.length > 6) {
        throw invalid({ planIds: '每次可同步 1 至 6 个发布计划。' });
      }
      // An unknown id has to fail here, before any ticket is stored.
      const chosen = body.planIds.map((id) => entryOf(desk.plans, id));
      // All of them, or none
      chosen.forEach((plan) => publishableAsset(desk, plan));
      return chosen.map((plan) => ticketOf(desk, plan, body.publicEntryOrigin));
    },
    mediaWriters,
  );

  gateway.post<PlanHandoff, PublishHandoffTicket>(
    `${plans}/:id/publish-handoff`,
    ({ body, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      return ticketOf(desk, entryOf(desk.plans, params.id), body.publicEntryOrigin);
    },
    mediaWriters,
  );

  gateway.get(
    `${handoffPath}/:token/video`,
    ({ params }) => {
      const { asset, desk } = handedOff(gateway, params.token);
      const video = desk.videos.get(asset.id);
      if (!video) throw notFound('该作品没有成片。');
      const name = encodeURIComponent(videoName(asset.title));
      // Header values cannot carry Chinese characters, so the name is percent-encoded in the
      // `filename*` form.
      return new Response(video, {
        headers: {
          'Content-Disposition': `attachment; filename*=UTF-8''${name}`,
          'Content-Type': 'video/mp4',
        },
      });
    },
    { anonymous: true },
  );

  gateway.get(
    `${mediaRoot}/browser-extension.zip`,
    () => new Response(extension(), { headers: { 'Content-Type': 'application/zip' } }),
    mediaPage,
  );
}

/** What a ticket leads to, whoever opens it */
export function handedOff(gateway: Gateway, token: string | undefined) {
  const book = gateway.part(mediaBook);
  // An anonymous request names no tenant, so each tenant's desk is searched for the token.
  for (const { id } of tenants) {
    const desk = book.deskOf(id);
    const plan = desk.plans.find((one) => one.id === desk.handoffs.get(token ?? ''));
    // Checked again on opening: a ticket stops working when its plan can no longer be published.
    if (plan) return { asset: publishableAsset(desk, plan), desk, plan: planAnswer(desk, plan) };
  }
  throw notFound('发布链接已失效，请回到工作台重新生成。');
}

const videoName = (title: string) => `${fileNameOf(title)}.mp4`;

function ticketOf(desk: MediaDesk, stored: StoredPlan, origin: string): PublishHandoffTicket {
  const asset = publishableAsset(desk, stored);
  const { accountName, id, platformCode, platformName } = planAnswer(desk, stored);
  if (!/^https?:\/\/[^/\s]+$/.test(origin)) {
    throw invalid({ publicEntryOrigin: '请配置公网入口。' }, '公网入口地址不正确。');
  }
  const token = randomToken();
  // The token points to the plan, not to a copy of its content, so an opened ticket shows the
  // present state. Earlier tokens of the plan stay valid.
  desk.handoffs.set(token, id);
  const entry = `${origin}${handoffPath}/${token}`;
  // Without a film the ticket is still issued, with address and file name left empty.
  const filmed = desk.videos.has(asset.id);
  return {
    accountName,
    fullCopywriting: copywritingOf(asset, stored),
    mediaDownloadUrl: filmed ? `${entry}/video` : '',
    mediaFilename: filmed ? videoName(asset.title) : '',
    mobileEntryUrl: entry,
    platformName,
    studioUploadUrl: `${origin}${studioPath}?platform=${encodeURIComponent(platformCode)}`,
    title: asset.title,
  };
}

/** In place of the real one, which comes from elsewhere */
const extension = () =>
  zipOf({
    'manifest.json': JSON.stringify({
      description: '把成片与文案带到创作者后台，由本人核对后发布。',
      manifest_version: 3,
      name: 'CorvaneCRM 一键同步发布扩展',
      version: '1.3.72',
    }),
    '使用说明.txt': '解压到固定目录，在浏览器的扩展管理页开启开发者模式后加载该目录。\n',
  });
