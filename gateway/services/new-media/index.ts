import type { Gateway } from '../../core/types';
import { registerMediaAccounts } from './accounts';
import { registerMediaOptions } from './dict-options';
import { registerMediaInterfaces } from './interfaces';
import { registerPassports } from './passports';
import { registerVideoEngine } from './video-engine';
import { registerMediaWorkspace } from './workspace';

export function registerNewMedia(gateway: Gateway): void {
  registerMediaWorkspace(gateway);
  registerMediaAccounts(gateway);
  registerMediaInterfaces(gateway);
  registerMediaOptions(gateway);
  registerVideoEngine(gateway);
  registerPassports(gateway);
}
