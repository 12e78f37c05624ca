/*
 * Registers two pages that open without signing in. The first hands the token from the path to
 * handedOff, gets back the work, its plan and the desk, and shows the copywriting to copy, with a
 * player if there is a video. The second is a studio page that takes its name from the platform in
 * the query.
 */
import { html } from 'hono/html';

import { GatewayError } from '../../core/error';
import type { Gateway } from '../../core/types';
import { platformPage } from '../../platform/layout';
import { handedOff, handoffPath, studioPath } from './handoffs';
import { copywritingOf } from './publish-package';
import { mediaPlatforms } from './seed/media-catalogue';

const open = { anonymous: true };

/** Where works are published by hand: a page for phones, and the platforms' own. They run under Node alone. */
export function registerPublishPages(gateway: Gateway): void {
  gateway.get(
    `${handoffPath}/:token`,
    ({ params }) => {
      try {
        const { asset, desk, plan } = handedOff(gateway, params.token);
        const video = `${handoffPath}/${params.token}/video`;
        // Without a video both the player and the download link drop out, as the html helper
        // prints nothing for false.
        const filmed = desk.videos.has(asset.id);
        return platformPage(
          asset.title,
          html`<p>${plan.platformName} · ${plan.accountName}</p>
            ${
              filmed &&
              html`<video
                  controls
                  playsinline
                  src="${video}"
                  style="margin-top:16px;width:100%"
                ></video>
                <a href="${video}">保存视频到手机</a>`
            }
            <p style="overflow-wrap:anywhere;white-space:pre-wrap">${copywritingOf(asset, plan)}</p>
            <p>长按文字复制，再打开${plan.platformName}发布。</p>`,
          { site: '手机发布' },
        );
      } catch (error) {
        // A GatewayError, such as handedOff may throw, becomes a readable page that keeps its
        // message and status; other errors go on to the gateway.
        if (!(error instanceof GatewayError)) throw error;
        const { body, status } = error;
        return platformPage('无法发布', html`<p>${body.message}</p>`, { site: '手机发布', status });
      }
    },
    open,
  );

  gateway.get(
    studioPath,
    ({ query }) => {
      // An unknown or absent code finds nothing, and the page falls back to a general name.
      const platform = mediaPlatforms.find(({ code }) => code === query.get('platform'));
      return platformPage('发布作品', html`<p>在这里上传成片、粘贴文案，核对后由本人发布。</p>`, {
        site: `${platform?.name ?? '内容平台'}创作者中心`,
      });
    },
    open,
  );
}
