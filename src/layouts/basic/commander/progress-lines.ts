import type { CommanderEvent, CommanderSession, CommanderTodo } from '@/api/agent/commander';

import { lastUserTurn, newestOf } from './event-log';
import type { EventLog } from './event-log';
import { isToolStep, knownToolOf } from './tools';

const COMMANDER_PROGRESS_MAX_CHARS = 50;
const LONGEST_TITLE = 20;

/** What is known of a run, to be told while it goes on. */
export interface RunView {
  events: EventLog;
  session?: CommanderSession;
}

/** The agent's own words on how far it is, from the given minute on. */
export function serverProgressLine(events: EventLog, minute: number): string {
  const start = lastUserTurn(events);
  const note = newestOf(events, ({ eventType, payload, sequence }) => {
    // A note without a minute counts as minute 1, so it stops being used once minute 2 is asked
    // for. A value that is no number becomes NaN, fails the comparison, and the note is skipped.
    const since = Number(payload?.elapsedMinutes ?? 1);
    const told = eventType === 'PROGRESS_FEEDBACK' && messageOf(payload) !== '';
    return sequence >= start && told && since >= minute;
  });
  return messageOf(note?.payload).slice(0, COMMANDER_PROGRESS_MAX_CHARS);
}

export function minuteProgressLine(run: RunView, minutes: number): string {
  // Minute 0 is told as 1, and the agent's notes are looked up with the same raised number.
  const minute = Math.max(1, minutes);
  const own = serverProgressLine(run.events, minute);
  if (own) return own;
  const { stepCount = 0 } = run.session ?? {};
  const prefix = `已运行${minute}分钟，${stepCount > 0 ? `完成${stepCount}步，` : ''}正在`;
  // The 5 is the length of the ending ，请稍候。 that is added below. With 已运行3分钟，完成12步，正在 the prefix
  // is 15 long, so room is 50 - 15 - 5 = 30.
  const room = Math.max(4, COMMANDER_PROGRESS_MAX_CHARS - prefix.length - 5);
  return `${prefix}${cut(activityOf(run), room)}，请稍候。`;
}

/** Until there is a line of the minute. */
export function immediateStatusLine(
  run: RunView,
  state: { baseline: number; echoPending: boolean; gateBusy: boolean },
): string {
  if (state.gateBusy) return '已收到您的确认，正在执行业务写入并同步结果，请稍候…';
  // Steps up to the later of the two marks are ignored. The comparison is strict, so a step that
  // sits exactly at the baseline does not count as new.
  const since = Math.max(lastUserTurn(run.events), state.baseline);
  const label = lastToolLabel(run, (sequence) => sequence > since);
  if (label) return `已收到指令，已完成「${label}」读取，正在生成下一步处理结果，请稍候…`;
  const current = state.echoPending ? undefined : titled(run).find(isInProgress);
  const title = cleanTitle(current?.title).slice(0, LONGEST_TITLE);
  if (title) return `已收到指令，正在推进“${title}”，请稍候…`;
  return '已收到您的指令，正在理解意图并调度业务工具，请稍候…';
}

function activityOf(run: RunView): string {
  const todos = titled(run);
  const todo = todos.find(isInProgress) ?? todos.find(({ status }) => status !== 'COMPLETED');
  const title = cleanTitle(todo?.title);
  // Can be empty although titled dropped blank titles: one made of nothing but an id is emptied by
  // cleaning, and the last tool is told instead.
  if (title) return `推进“${title}”`;
  const start = lastUserTurn(run.events);
  const label = lastToolLabel(run, (sequence) => sequence >= start);
  return label ? `${label}并梳理结论` : '综合分析企业数据并整理方案';
}

function lastToolLabel({ events }: RunView, counts: (sequence: number) => boolean) {
  const step = newestOf(
    events,
    (event) => counts(event.sequence) && isToolStep(event) && knownToolOf(event) !== undefined,
  );
  return step && knownToolOf(step)?.label;
}

function titled({ session }: RunView): CommanderTodo[] {
  return (session?.todos ?? []).filter(({ title }) => title?.trim());
}

const isInProgress = ({ status }: CommanderTodo) => status === 'IN_PROGRESS';

function cut(activity: string, room: number): string {
  if (activity.length <= room) return activity;
  // Keeps the closing quote when a quoted title is cut: two characters are given up for …” instead
  // of one for …. Either way the result is exactly room long.
  const quoted = /^推进“.*”$/.test(activity) && room >= 5;
  return quoted ? `${activity.slice(0, room - 2)}…”` : `${activity.slice(0, room - 1)}…`;
}

function cleanTitle(title = ''): string {
  return title
    .replace(/[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/gi, '')
    .replace(/[\r\n。！？!?；;]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
}

function messageOf(payload: CommanderEvent['payload']): string {
  return String(payload?.message ?? '').trim();
}
