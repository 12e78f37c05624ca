import type { Gateway, GatewayUser } from '../core/types';
import { notificationBook } from './notifications';

/** Tells whoever gets or loses a record by somebody else's doing, with a way to that record. */
export function tellOwners(
  gateway: Gateway,
  user: GatewayUser,
  change: {
    canRead: (user: GatewayUser) => boolean;
    /** Before the change */
    from: null | string;
    id: string;
    name: string;
    noun: string;
    /** Of the list that shows such records */
    path: string;
    to: null | string;
  },
): void {
  const { canRead, from, id, name, noun, path, to } = change;
  const { tell } = gateway.part(notificationBook);
  const next = gateway.users.find((known) => known.id === to);
  const former = gateway.users.find((known) => known.id === from);
  if (!next) return;
  const targetPath = `${path}?entityId=${id}`;
  const title = `${user.name}将${noun}“${name}”${from ? '移交' : '分配'}给您`;
  tell(user.id, [next.id], { category: 'TASK', targetPath, title });
  if (!former) return;
  tell(user.id, [former.id], {
    category: 'TASK',
    targetPath: canRead(former) ? targetPath : path,
    title: `您的${noun}“${name}”已由${user.name}移交给${next.name}`,
  });
}

/** Tells an owner what somebody else has done with a record of theirs. */
export function tellOfChange(
  gateway: Gateway,
  user: GatewayUser,
  change: {
    /** As in “已由周明哲作废” */
    done: string;
    name: string;
    noun: string;
    ownerUserId: null | string;
    targetPath: string;
  },
): void {
  const { done, name, noun, ownerUserId, targetPath } = change;
  gateway.part(notificationBook).tell(user.id, [ownerUserId], {
    category: 'TASK',
    targetPath,
    title: `您的${noun}“${name}”已由${user.name}${done}`,
  });
}

/** Tells a colleague who may open somebody's record from now on. */
export function tellOfShare(
  gateway: Gateway,
  user: GatewayUser,
  { id, name, noun, path, userId }: Record<'id' | 'name' | 'noun' | 'path' | 'userId', string>,
): void {
  gateway.part(notificationBook).tell(user.id, [userId], {
    category: 'TASK',
    targetPath: `${path}?entityId=${id}`,
    title: `${user.name}与您共享了${noun}“${name}”`,
  });
}
