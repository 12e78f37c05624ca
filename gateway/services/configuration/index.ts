import type { Gateway } from '../../core/types';
import { registerConfigurationReads } from './configuration-reads';

export function registerConfiguration(gateway: Gateway): void {
  registerConfigurationReads(gateway);
}
