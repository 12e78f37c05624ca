import { message } from '@/components/controls';

/** What the page says once the form has closed. */
export function announceFollowUp({ failed }: { failed: number }, success = '已记录跟进'): void {
  if (failed > 0) void message.warning(`已记录跟进，${failed} 个附件未上传。`, 8);
  else void message.success(success);
}
