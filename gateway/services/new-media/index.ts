/*
 * Mounts the whole new-media area on a gateway through a single call, by passing that gateway to
 * each feature's registration function in turn. The registrars hand nothing to one another here;
 * the ones for interfaces and materials, for example, both fetch `mediaBook` from the gateway and
 * so work on the same tenant desks.
 */
import type { Gateway } from '../../core/types';
import { registerMediaAccounts } from './accounts';
import { registerAdvertising } from './advertising';
import { registerViralBoosts } from './boosts';
import { registerTopicBriefs } from './briefs';
import { registerMediaOptions } from './dict-options';
import { registerPublishHandoffs } from './handoffs';
import { registerMediaInterfaces } from './interfaces';
import { registerSourceMaterials } from './materials';
import { registerPackageVideos } from './package-videos';
import { registerContentPackages } from './packages';
import { registerPassports } from './passports';
import { registerDistributionPlans } from './plans';
import { registerRetrospectives } from './retrospectives';
import { registerVideoEngine } from './video-engine';
import { registerMediaVisitors } from './visitors';
import { registerWebsiteColumn } from './website-column';
import { registerMediaWorkspace } from './workspace';

/**
 * Nothing is awaited or returned, so a registrar has to finish adding its endpoints synchronously.
 * A new one takes effect once it is called here as well as imported.
 */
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
  registerDistributionPlans(gateway);
  registerPublishHandoffs(gateway);
  registerMediaVisitors(gateway);
  registerRetrospectives(gateway);
  registerAdvertising(gateway);
  registerViralBoosts(gateway);
}
