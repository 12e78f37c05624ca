/*
 * Reads and writes one JSON format for what a group said. The parser checks the size of the text
 * first, then the shape of the header, then each segment through `readSegment`, and last what
 * concerns the segments together; it returns a new object built from the checked values. Its
 * checks go through `expect`, which also narrows the types for the lines after it, so their order
 * matters. The template is built to pass the same parser.
 */
import type { SpeakerRole, TranscriptSegment } from './communication-rules';

/** What a group said, taken out of its platform by a person who may do so. */
export interface GroupCommunicationFile {
  /**
   * Parsing only asks that this can be read as a date; a file whose time is up still parses, and
   * `isGroupExpired` has to be asked separately.
   */
  authorizedUntil: string;
  format: typeof FORMAT;
  /** Names the group at its source. */
  groupKey: string;
  groupLabel: string;
  occurredAt: string;
  segments: TranscriptSegment[];
}

const FORMAT = 'crm-group-communication-v1';
const TEMPLATE_DAYS = 7;
const DAY = 24 * 60 * 60 * 1000;

/**
 * The order here is of no matter, but a key added to the file must be added here too, or `hasKeys`
 * refuses it.
 */
const HEADER = ['authorizedUntil', 'format', 'groupKey', 'groupLabel', 'occurredAt', 'segments'];
const SEGMENT = ['id', 'role', 'speaker', 'text'];
const ROLES: readonly unknown[] = ['CUSTOMER', 'SALES', 'UNKNOWN'] satisfies SpeakerRole[];

/** Throws for any other file: it claims neither times nor confidence. */
export function parseGroupCommunicationFile(text: string): GroupCommunicationFile {
  // Comes before `JSON.parse`, so that an oversized text is never parsed.
  expect(text.length > 0 && text.length <= 400_000);
  const file: unknown = JSON.parse(text);
  expect(hasKeys(file, HEADER));
  const { authorizedUntil, format, groupKey, groupLabel, occurredAt, segments } = file;
  expect(format === FORMAT && isText(groupKey, 128) && isText(groupLabel, 120));
  expect(isMoment(occurredAt) && isMoment(authorizedUntil));
  expect(Array.isArray(segments) && segments.length > 0 && segments.length <= 2000);
  const read = segments.map(readSegment);
  // Repeated ids shrink the set: `a`, `b`, `a` give 2 against 3 segments, and the file is refused.
  expect(new Set(read.map(({ id }) => id)).size === read.length);
  // Ten texts of 10,000 characters just fit; an eleventh passes `readSegment` but fails here.
  expect(read.reduce((sum, segment) => sum + segment.text.length, 0) <= 100_000);
  return { authorizedUntil, format: FORMAT, groupKey, groupLabel, occurredAt, segments: read };
}

export const GROUP_EXPIRED_TEXT = '群文件的授权已到期。';

/** Its words may no longer be taken in. */
export const isGroupExpired = (
  { authorizedUntil }: Pick<GroupCommunicationFile, 'authorizedUntil'>,
  now: number,
): boolean => Date.parse(authorizedUntil) <= now;

/** A file to be filled in, which can already be read. */
export function groupCommunicationTemplate(now = Date.now()): string {
  const template = {
    format: FORMAT,
    groupKey: '替换为授权来源的唯一群标识',
    groupLabel: '替换为群名称',
    occurredAt: new Date(now).toISOString(),
    authorizedUntil: new Date(now + TEMPLATE_DAYS * DAY).toISOString(),
    segments: [
      {
        id: 'message-1',
        speaker: '人工标注说话人',
        role: 'UNKNOWN',
        text: '替换为合法授权的群消息原文',
      },
    ],
  };
  return JSON.stringify(template, null, 2);
}

function readSegment(segment: unknown): TranscriptSegment {
  expect(hasKeys(segment, SEGMENT));
  const { id, role, speaker, text } = segment;
  expect(typeof id === 'string' && /^[\w-]{1,64}$/.test(id));
  expect(isText(speaker, 80) && ROLES.includes(role) && isText(text, 10_000));
  return {
    beginMillis: null,
    confidence: null,
    endMillis: null,
    id,
    role: role as SpeakerRole,
    speaker,
    text,
  };
}

/** These keys, all of them, and no other */
function hasKeys(value: unknown, keys: readonly string[]): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return false;
  const own = Object.keys(value);
  // An object's own keys are distinct, so an equal count with no unknown key also means that none
  // is missing.
  return own.length === keys.length && own.every((key) => keys.includes(key));
}

const isText = (value: unknown, most: number): value is string =>
  typeof value === 'string' && value.trim() !== '' && value.length <= most;

const isMoment = (value: unknown): value is string =>
  typeof value === 'string' && !Number.isNaN(Date.parse(value));

function expect(fits: boolean): asserts fits {
  if (!fits) throw new TypeError('No group communication file');
}
