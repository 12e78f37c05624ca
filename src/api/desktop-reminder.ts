import { isDesktopLinkPath } from '@/shared/desktop-link-path';

import { requestClient } from './request';

/** A desktop page that the user sends to their own reminders. */
export interface DesktopLinkRequest {
  path: string;
  requestId: string;
  title: string;
}

class DesktopLinkPathRejected extends Error {
  override readonly name = 'DesktopLinkPathRejected';
  /** Read like the status of a refused request. */
  readonly status = 400;

  constructor() {
    super('只能发送本系统电脑端页面的链接');
  }
}

/** Files the page among the user's own reminders; a path that is none of ours is never sent. */
export async function sendDesktopLink(link: DesktopLinkRequest): Promise<unknown> {
  if (!isDesktopLinkPath(link.path)) throw new DesktopLinkPathRejected();
  return createDesktopLinkApi(link);
}

function createDesktopLinkApi({ path, requestId, title }: DesktopLinkRequest): Promise<unknown> {
  return requestClient.post('/v1/workbench-notifications/desktop-links', {
    path,
    requestId,
    title,
  });
}
