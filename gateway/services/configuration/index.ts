/*
 * Registers all configuration routes on a gateway in one call: reads and writes of the
 * configuration, retention and audit, and custom record data.
 */
import type { Gateway } from '../../core/types';
import { registerConfigurationReads } from './configuration-reads';
import { registerConfigurationWrites } from './configuration-writes';
import { registerConfiguredRecords } from './configured-records';
import { registerGovernance } from './governance';

export function registerConfiguration(gateway: Gateway): void {
  registerConfigurationReads(gateway);
  registerConfigurationWrites(gateway);
  registerGovernance(gateway);
  registerConfiguredRecords(gateway);
}
