/*
 * Exports what containerConfig returns, with nothing added here.
 */
import { containerConfig } from './scripts/container-config.ts';

export default containerConfig();
