import type { Gateway } from '../../core/types';
import { registerMediaWorkspace } from './workspace';

export function registerNewMedia(gateway: Gateway): void {
  registerMediaWorkspace(gateway);
}
