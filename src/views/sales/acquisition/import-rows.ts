import type { LeadImportRow } from '@/api/sales/acquisition-records';
import { acquisitionLabel } from '@/api/sales/acquisition-rules';

/** What was found in a row, with the service's own words. */
export function rowValidationText({
  validation,
  validationMessage,
}: Pick<LeadImportRow, 'validation' | 'validationMessage'>): string {
  const message = validationMessage?.trim();
  return message ? `${acquisitionLabel(validation)} · ${message}` : acquisitionLabel(validation);
}
