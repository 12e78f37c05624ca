/*
 * Guards channel management in two degrees: checkSetUp asks for the page right alone, while
 * checkManages also wants an administrator or a listed manager of the binding. Both throw
 * forbidden and return nothing.
 */
import { forbidden } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { GatewayUser } from '../../core/types';
import type { StoredBinding } from './stored-channels';

/** The button of the conversation desk counts on every page of the channels. */
export const maySetUpChannels = ({ pages }: GatewayUser): boolean =>
  pages['/channels/conversations']?.includes('CRM_CHANNEL_MANAGE') ?? false;

const mayManage = ({ binding }: StoredBinding, user: GatewayUser): boolean =>
  maySetUpChannels(user) && (isAdministrator(user) || binding.managerIds.includes(user.id));

/**
 * Takes no binding, so managerIds play no part here.
 */
export function checkSetUp(user: GatewayUser): void {
  if (!maySetUpChannels(user)) throw forbidden('您没有渠道管理权限。');
}

export function checkManages(stored: StoredBinding, user: GatewayUser): void {
  if (!mayManage(stored, user)) throw forbidden('您不是该账号的管理员。');
}
