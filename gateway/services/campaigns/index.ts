import type { Gateway } from '../../core/types';
import { registerPublicSignUps } from './public-sign-ups';

export function registerCampaigns(gateway: Gateway): void {
  registerPublicSignUps(gateway);
}
