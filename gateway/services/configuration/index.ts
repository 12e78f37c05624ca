import type { Gateway } from '../../core/types';
import { registerConfigurationReads } from './configuration-reads';
import { registerConfiguredRecords } from './configured-records';

export function registerConfiguration(gateway: Gateway): void {
  registerConfigurationReads(gateway);
  registerConfiguredRecords(gateway);
}
