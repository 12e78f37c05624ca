/*
 * Turns a failed read of a public page into a card with a title, a detail, an icon and whether a
 * retry is offered, and holds the fixed cards for incomplete links. describePublicReadFailure()
 * has the error classified by describeRequestFailure(), and publicReadFailureCard() picks the card
 * from the result.
 */
import { describeRequestFailure } from '@/api/failures/request-failure';
import type { RequestFailureDescription } from '@/api/failures/request-failure';

export interface PublicResultCard {
  detail: string;
  icon: 'closed' | 'error' | 'link' | 'offline';
  retry: boolean;
  title: string;
  traceId?: string;
}

/**
 * Has no icon or retry, because it serves both a card, which adds them, and the alert of a refused
 * submission.
 */
export const PUBLIC_PAGE_MISSING = Object.freeze({
  detail: '链接可能已失效，请联系提供方获取新链接。',
  title: '页面不存在',
});

export const INBOUND_LINK_INCOMPLETE: PublicResultCard = Object.freeze({
  detail: '请联系提供方获取完整链接。',
  icon: 'link',
  retry: false,
  title: '表单链接不完整',
});

export const CAMPAIGN_LINK_INCOMPLETE: PublicResultCard = Object.freeze({
  detail: '请联系活动主办方获取完整链接。',
  icon: 'link',
  retry: false,
  title: '报名链接不完整',
});

/** A visitor has no administrator to turn to. */
export function toPublicAudience(text: string): string {
  return text.replaceAll('发给管理员', '告知提供方');
}

/** What stands in the place of a published page that cannot be opened. */
export function describePublicReadFailure(error: unknown): PublicResultCard {
  return publicReadFailureCard(
    describeRequestFailure(error, { action: 'read-main', surface: 'public' }),
  );
}

function publicReadFailureCard(failure: RequestFailureDescription): PublicResultCard {
  const { detail = '', network, reason, situation, title, traceId } = failure;
  // Comes before the check for forbidden: an ended campaign can arrive with status 403 and a
  // reason, and must not be shown as a missing page.
  if (reason && title) return { detail, icon: 'closed', retry: false, title };
  if (situation === 'forbidden' || situation === 'not-found') {
    return { ...PUBLIC_PAGE_MISSING, icon: 'link', retry: false };
  }
  if (network === 'unreachable') {
    return { detail: '请检查网络后重试。', icon: 'offline', retry: true, title: '无法连接服务器' };
  }
  return {
    detail: '请稍后重试；如持续出现，请把诊断编号告知提供方。',
    icon: 'error',
    retry: true,
    title: '服务暂时不可用',
    traceId,
  };
}
