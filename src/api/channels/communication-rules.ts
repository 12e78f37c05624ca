/*
 * Words the status and times of communications, and checks transcripts and transcription progress
 * whose shape isn't known yet. The two checks take unknown values and differ in how they refuse:
 * checkTranscriptSegments throws, while isTranscriptionProgress returns false. Statuses never
 * fail, since one that isn't in the table gets a warning entry of its own.
 */
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';

/** Where a communication came from. */
export type CommunicationSourceKind = 'AUDIO_FILE' | 'GROUP_IMPORT' | 'MANUAL_TEXT' | 'WECHAT_KF';

export type SpeakerRole = 'CUSTOMER' | 'SALES' | 'UNKNOWN';

/** What one person said. In a recording it is all that was said in one piece of the audio. */
export interface TranscriptSegment {
  /**
   * Milliseconds, which formatSegmentTime turns into text; null reads as not provided.
   */
  beginMillis: null | number;
  confidence: null | number;
  endMillis: null | number;
  id: string;
  role: SpeakerRole;
  speaker: string;
  text: string;
}

export interface TranscriptionProgress {
  completedChunks: number;
  /** Meant for the user */
  message: string;
  state: string;
  totalChunks: number;
}

/** The notice on collecting communications that the user confirms with each intake */
export const COMMUNICATION_CONSENT_VERSION = 'crm-collection-20261103';

/**
 * Label and tone for each status code. Codes are plain strings, so adding one here is enough for
 * communicationStatus to know it.
 */
const STATUSES: Readonly<Record<string, readonly [string, SemanticTone]>> = {
  DELETED: ['已删除', 'neutral'],
  FAILED: ['未完成', 'danger'],
  QUEUED: ['待转写', 'info'],
  READY: ['可分析', 'success'],
  REAUTH: ['请核对原分段并重新授权', 'warning'],
  RECEIVED: ['已接收，尚未启动', 'neutral'],
  REVIEWABLE: ['待校对', 'info'],
  REVOKED: ['已撤销', 'neutral'],
  STOP_REQUESTED: ['正在停止后续转写', 'neutral'],
  STOPPED: ['后续转写已停止', 'neutral'],
  TRANSCRIBING: ['转写中', 'info'],
  UNKNOWN: ['原调用待核对', 'warning'],
};

export function communicationStatus(value: string): CrmEnumEntry {
  // Object.hasOwn keeps inherited names such as `toString` from passing as statuses.
  const known = Object.hasOwn(STATUSES, value) ? STATUSES[value] : undefined;
  const [label, semantic] = known ?? ['状态待核对', 'warning'];
  // `known` lets a caller tell the fallback from a listed status that also has the warning tone,
  // such as UNKNOWN.
  return { description: label, known: known !== undefined, label, semantic };
}

export const communicationStatusLabel = (value: string): string => communicationStatus(value).label;

export const isRecording = ({ source }: { source: string }): boolean => source === 'AUDIO_FILE';

/** Minutes and seconds; recordings have no longer units. */
export function formatSegmentTime(milliseconds: unknown): string {
  // Zero is a valid time and reads 00:00, so only negative, non-finite and non-number values are
  // turned away.
  if (typeof milliseconds !== 'number' || !Number.isFinite(milliseconds) || milliseconds < 0) {
    return '未提供';
  }
  // Rounds down: 59,999 ms is 59 seconds and reads 00:59. 6,000,000 ms is 6000 seconds, so 100
  // minutes and 0 seconds, and reads 100:00; padStart doesn't shorten the longer part.
  const seconds = Math.floor(milliseconds / 1000);
  return [Math.floor(seconds / 60), seconds % 60]
    .map((part) => String(part).padStart(2, '0'))
    .join(':');
}

/** Copies that can be edited; throws for what is no transcript. */
export function checkTranscriptSegments(segments: unknown): TranscriptSegment[] {
  // One bad segment refuses the whole transcript. An empty array passes and gives an empty one.
  if (!Array.isArray(segments) || segments.length > 2000 || !segments.every(isSegment)) {
    throw new TypeError('The transcript cannot be read');
  }
  // A shallow copy is enough, as the fields of a segment are plain values; an edit leaves the
  // original as it was.
  return segments.map((segment) => ({ ...segment }));
}

/**
 * Times and confidence aren't checked, so a segment that passes may lack them in spite of its
 * type.
 */
function isSegment(value: unknown): value is TranscriptSegment {
  if (typeof value !== 'object' || value === null) return false;
  const { id, role, speaker, text } = value as Partial<TranscriptSegment>;
  return (
    [id, speaker, text].every((entry) => typeof entry === 'string') &&
    ['CUSTOMER', 'SALES', 'UNKNOWN'].includes(role ?? '')
  );
}

export function isTranscriptionProgress(value: unknown): value is TranscriptionProgress {
  if (typeof value !== 'object' || value === null) return false;
  const { completedChunks, message, state, totalChunks } = value as Partial<TranscriptionProgress>;
  // Number.isInteger turns away strings, NaN and fractions such as 1.5 before the bounds are
  // compared; both bounds are included.
  const isWhole = (count: unknown, least: number, most: number) =>
    Number.isInteger(count) && Number(count) >= least && Number(count) <= most;
  // The total is checked first because it is the upper bound for the completed chunks: with a
  // total of 20, 20 completed passes and 21 doesn't.
  return (
    isWhole(totalChunks, 1, 20) &&
    isWhole(completedChunks, 0, Number(totalChunks)) &&
    typeof state === 'string' &&
    typeof message === 'string'
  );
}
