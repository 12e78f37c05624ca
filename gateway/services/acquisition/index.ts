/*
 * Sets up everything for acquisition with a single call, handing the same gateway to sources,
 * submissions, lead imports, human verification and public forms in turn.
 */
import type { Gateway } from '../../core/types';
import { registerHumanVerification } from './human-verification';
import { registerLeadImports } from './imports';
import { registerPublicForms } from './public-forms';
import { registerInboundSources } from './sources';
import { registerInboundSubmissions } from './submissions';

export function registerAcquisition(gateway: Gateway): void {
  registerInboundSources(gateway);
  registerInboundSubmissions(gateway);
  registerLeadImports(gateway);
  registerHumanVerification(gateway);
  registerPublicForms(gateway);
}
