import { onScopeDispose, ref } from 'vue';

import { createTurns } from '@/shared/late-answers';

import { recordingObstacle, startLocalRecording } from './local-recording';
import type { LocalRecording } from './local-recording';

const RUNS_TEXT =
  '正在本机录音，最多十分钟。停止后先核对文件，再点击“接收音频”上传；不会自动上传。';
const KEPT_TEXT = '录音已留在本机内存，请确认告知后点击“接收音频”；离开页面会清除。';
const EMPTY_TEXT = '未取得有效录音，请重新录制或选择文件。';

const FAILURES: Readonly<Record<string, string>> = {
  insecure: '当前HTTP站点无法使用麦克风。请通过HTTPS或localhost访问，或上传已有音频文件。',
  NotAllowedError: '麦克风访问未获允许。请在浏览器站点权限中允许麦克风后重试，或上传已有音频文件。',
  NotFoundError: '未找到可用的麦克风，请连接设备，或上传已有音频文件。',
  unsupported: '当前浏览器不支持录音，请换用支持录音的浏览器，或上传已有音频文件。',
};
const FAILED_TEXT = '麦克风未能启动，可能被其他程序占用。请检查设备后重试，或上传已有音频文件。';

/** One recording at a time. It ends by itself when nobody looks at the page any more. */
export function useLocalRecording(options: {
  onKept: (file: File) => void;
  report: (failure: string) => void;
  tell: (news: string) => void;
}) {
  const { onKept, report, tell } = options;
  /** Also while the browser still asks for the microphone */
  const recording = ref(false);
  const seconds = ref(0);
  const turns = createTurns();
  let recorder: LocalRecording | undefined;
  let clock: ReturnType<typeof setInterval> | undefined;

  const keepWhenHidden = () => document.hidden && keep();
  document.addEventListener('visibilitychange', keepWhenHidden);
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', keepWhenHidden);
    discard();
  });

  return { discard, keep, recording, seconds, start };

  async function start(): Promise<void> {
    if (recording.value) return;
    // Whoever gives up while the browser asks, and starts anew, is asked twice: one answer counts.
    const isCurrent = turns.begin();
    recording.value = true;
    report('');
    try {
      const started = await startLocalRecording(keep);
      if (isCurrent() && !document.hidden) begin(started);
      else started.discard();
    } catch (error) {
      if (isCurrent()) report(describe(error));
    } finally {
      if (isCurrent() && !recorder) recording.value = false;
    }
  }

  function begin(started: LocalRecording): void {
    recorder = started;
    const since = Date.now();
    seconds.value = 0;
    clock = setInterval(() => (seconds.value = Math.floor((Date.now() - since) / 1000)), 1000);
    tell(RUNS_TEXT);
  }

  /** Takes it from here, so that only the first of several stops ends it. */
  function take(): LocalRecording | undefined {
    const taken = recorder;
    recorder = undefined;
    clearInterval(clock);
    return taken;
  }

  function keep(): void {
    const taken = take();
    if (!taken) return;
    recording.value = false;
    try {
      onKept(taken.finish());
      tell(KEPT_TEXT);
    } catch {
      report(EMPTY_TEXT);
    }
  }

  function discard(): void {
    turns.end();
    recording.value = false;
    take()?.discard();
  }
}

function describe(error: unknown): string {
  const cause = recordingObstacle() || (error instanceof Error ? error.name : '');
  return FAILURES[cause] ?? FAILED_TEXT;
}
