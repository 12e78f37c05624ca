/*
 * File formats on offer with their labels, XLSX first.
 */
import type { AcquisitionFileFormat } from '@/api/sales/lead-files';

export const FILE_FORMATS: { label: string; value: AcquisitionFileFormat }[] = [
  { label: 'XLSX', value: 'xlsx' },
  { label: 'CSV', value: 'csv' },
];
