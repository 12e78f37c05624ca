/*
 * Copies a trace id and shows a success message or a warning, as copyText reports.
 */
import { message } from '@/components/controls';
import { copyText } from '@/shared/copy-text';
import { MOBILE_COPY } from '@/shared/mobile-copy';

export async function copyDiagnosis(traceId: string): Promise<void> {
  if (await copyText(traceId)) message.success(MOBILE_COPY.copied);
  else message.warning(MOBILE_COPY.copyFailed);
}
