import type { Gateway } from '../../core/types';
import { registerMediaAccounts } from './accounts';
import { registerTopicBriefs } from './briefs';
import { registerMediaOptions } from './dict-options';
import { registerMediaInterfaces } from './interfaces';
import { registerSourceMaterials } from './materials';
import { registerPackageVideos } from './package-videos';
import { registerContentPackages } from './packages';
import { registerPassports } from './passports';
import { registerVideoEngine } from './video-engine';
import { registerWebsiteColumn } from './website-column';
import { registerMediaWorkspace } from './workspace';

export function registerNewMedia(gateway: Gateway): void {
  registerMediaWorkspace(gateway);
  registerMediaAccounts(gateway);
  registerMediaInterfaces(gateway);
  registerMediaOptions(gateway);
  registerVideoEngine(gateway);
  registerPassports(gateway);
  registerTopicBriefs(gateway);
  registerSourceMaterials(gateway);
  registerContentPackages(gateway);
  registerPackageVideos(gateway);
  registerWebsiteColumn(gateway);
}
