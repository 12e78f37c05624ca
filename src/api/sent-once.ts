import { createUuid } from '@/shared/random';

/**
 * With an id of its own, also where nobody looks the request up later: browsers repeat by themselves
 * what a connection lost, and the service does each request once.
 */
export function sentOnce<Body extends { requestId?: string }>(body: Body): Body {
  return { ...body, requestId: body.requestId ?? createUuid() };
}
