/*
 * Wires the campaign features into a gateway by running three registration functions in turn on
 * the same instance.
 */
import type { Gateway } from '../../core/types';
import { registerCampaignRecords } from './campaign-records';
import { registerPublicSignUps } from './public-sign-ups';
import { registerSignUps } from './sign-ups';

export function registerCampaigns(gateway: Gateway): void {
  registerCampaignRecords(gateway);
  registerSignUps(gateway);
  registerPublicSignUps(gateway);
}
