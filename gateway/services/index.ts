import type { Gateway } from '../core/types';

/** Every service of the gateway; one line each. */
export const services: readonly ((gateway: Gateway) => void)[] = [];
