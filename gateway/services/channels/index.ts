/*
 * Registers accounts, bindings, binding commands and reception on one gateway, so that a caller
 * such as the tests needs a single function for the channels.
 */
import type { Gateway } from '../../core/types';
import { registerChannelAccounts } from './accounts';
import { registerBindingCommands } from './binding-commands';
import { registerChannelBindings } from './bindings';
import { registerChannelReception } from './reception';

export function registerChannels(gateway: Gateway): void {
  registerChannelAccounts(gateway);
  registerChannelBindings(gateway);
  registerBindingCommands(gateway);
  registerChannelReception(gateway);
}
