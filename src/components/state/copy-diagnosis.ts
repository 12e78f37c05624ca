import { message } from '@/components/controls';
import { MOBILE_COPY, writeClipboard } from '@/shared/mobile-copy';

export async function copyDiagnosis(traceId: string): Promise<void> {
  if (await writeClipboard(traceId)) message.success(MOBILE_COPY.copied);
  else message.warning(MOBILE_COPY.copyFailed);
}
