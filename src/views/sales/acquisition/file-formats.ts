import type { AcquisitionFileFormat } from '@/api/sales/acquisition';

export const FILE_FORMATS: { label: string; value: AcquisitionFileFormat }[] = [
  { label: 'XLSX', value: 'xlsx' },
  { label: 'CSV', value: 'csv' },
];
