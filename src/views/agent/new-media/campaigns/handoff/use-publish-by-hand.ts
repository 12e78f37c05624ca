import { nextTick, ref } from 'vue';

import type { PublishHandoffTicket } from '@/api/agent/new-media/publish-handoff';
import { copyText } from '@/shared/copy-text';
import { openedByContainer, openOutside } from '@/shell/outside-page';

import { outsideAddress } from '../../rules/outside-address';
import type { Workbench } from '../../workbench/use-workbench';

/** Text and video of a ticket, and the page on which the platform takes them */
export function usePublishByHand(workbench: Pick<Workbench, 'tell'>) {
  /** What the clipboard did not take, to be copied by hand */
  const uncopied = ref('');

  return { publishByHand, uncopied };

  async function publishByHand(ticket: PublishHandoffTicket, selectText: () => void) {
    const text = `${ticket.title}\n\n${ticket.fullCopywriting}`;
    const copied = await copyText(text);
    uncopied.value = copied ? '' : text;
    const saved = saveVideo(ticket);
    openOutside(outsideAddress(ticket.studioUploadUrl));
    workbench.tell(publishedText({ ...ticket, copied, saved }));
    if (copied) return;
    await nextTick();
    selectText();
  }
}

/** An article has none. From another origin it would open in place of this page. */
function saveVideo({ mediaDownloadUrl, mediaFilename }: PublishHandoffTicket): boolean {
  const address = outsideAddress(mediaDownloadUrl);
  if (!address) return false;
  if (openedByContainer(address)) return true;
  const link = document.createElement('a');
  link.href = address;
  link.download = mediaFilename;
  link.rel = 'noopener noreferrer';
  if (new URL(address).origin !== window.location.origin) link.target = '_blank';
  document.body.append(link);
  link.click();
  link.remove();
  return true;
}

/** Only what was really done */
export function publishedText(
  done: Pick<PublishHandoffTicket, 'mediaFilename' | 'platformName'> & {
    copied: boolean;
    saved: boolean;
  },
): string {
  const steps = [
    ...(done.copied ? ['已复制标题与正文'] : []),
    ...(done.saved ? [`触发下载成片 ${done.mediaFilename}`] : []),
  ].join('、');
  return `${steps && `${steps}，并`}为您打开【${done.platformName}】创作者发布页！`;
}
