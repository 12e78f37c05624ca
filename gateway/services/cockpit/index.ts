/*
 * Hands the same gateway to each registrar of the cockpit in turn, so that the caller needs a
 * single call and no knowledge of the separate parts.
 */
import type { Gateway } from '../../core/types';
import { registerFigures } from './figures';
import { registerOfficeFigures } from './office-figures';
import { registerReminders } from './reminders';
import { registerSummaryDocuments } from './summary-documents';
import { registerTargets } from './targets';

/** The business cockpit; every figure comes from the metric book. */
export function registerCockpit(gateway: Gateway): void {
  registerFigures(gateway);
  registerReminders(gateway);
  registerTargets(gateway);
  registerOfficeFigures(gateway);
  registerSummaryDocuments(gateway);
}
