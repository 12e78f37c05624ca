/*
 * Keeps what was said to customers, by call, text or import, and decides who may read and edit it.
 * It also hooks into the customer book, so that communications are counted, handed over and moved
 * along with their customer. Nothing runs in the background: transcription progress is worked out
 * from the clock whenever it is asked for, and the transcript is written at the first such
 * question after the last piece is due. Expired communications stay in the map but can no longer
 * be read.
 */
import type { Communication } from '../../../src/api/channels/communications';
import type {
  SpeakerRole,
  TranscriptionProgress,
  TranscriptSegment,
} from '../../../src/api/channels/communication-rules';
import type { FollowUpDraft, FollowUpRecord } from '../../../src/api/sales/follow-up-operations';
import { forbidden, notFound } from '../../core/error';
import { staff } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { sampleRecording } from './recording';
import type { StoredRecording } from './recording';
import { heardLines, sampleCommunications } from './sample-communications';
import type { SampleCommunication } from './sample-communications';

/**
 * Status and right to edit are left out because they depend on the moment and on who asks;
 * answerOf works them out.
 */
export interface StoredCommunication extends Omit<Communication, 'canEdit' | 'status'> {
  /** Whoever took it in */
  ownerUserId: string;
  /** The one follow-up that was made of it */
  followUp?: { draft: FollowUpDraft; record: FollowUpRecord };
  /** Somebody has looked through the transcript. */
  proofread?: boolean;
  /** None for a text */
  recording?: StoredRecording;
  /** Raised whenever the transcript says something else */
  textRevision: number;
  tenantId: string;
}

export type NewCommunication = Pick<
  StoredCommunication,
  'customerId' | 'id' | 'occurredAt' | 'recording' | 'source'
> & {
  /** Nobody may read it afterwards. */
  authorizedUntil?: string;
  segments: readonly TranscriptSegment[];
};

const day = 24 * 60 * 60 * 1000;
/**
 * The upper limit for keeping a communication, 180 days, whatever was authorised.
 */
const longest = 180 * day;
/** To write down one piece */
const hearing = 3000;

/** Sample communications, for whatever is made of them: `communicationSample(0)` */
export const communicationSample = (nth: number): string => seedId('communication', nth);

/** What was said to customers. Their users may read their own, and what colleagues shared. */
export function communicationBook(gateway: Gateway) {
  const customers = gateway.part(customerBook);
  // Samples are dated back from the moment the book is made, so they look equally recent on
  // whatever day it starts.
  const start = gateway.clock.now();
  const communications = new Map(
    sampleCommunications.map((sample, nth) => {
      const stored = seedCommunication(sample, nth, start);
      return [stored.id, stored];
    }),
  );
  // Built anew at each call, so changing customerId or the owner while going through the result is
  // harmless.
  const ofCustomer = (customerId: string) =>
    [...communications.values()].filter((stored) => stored.customerId === customerId);
  customers.belongings.push({
    count: (customerId) => ofCustomer(customerId).length,
    // Nobody else could take back or delete what the team still reads.
    handOver(customerId, from, to) {
      // Only what the previous owner shared changes hands; what was kept private stays with
      // whoever took it in.
      const shared = ofCustomer(customerId).filter(
        ({ customerTeam, ownerUserId }) => customerTeam && ownerUserId === from,
      );
      for (const stored of shared) stored.ownerUserId = to;
      return shared.length;
    },
    kind: 'communications',
    // Takes along private and expired ones too, so nothing is left pointing at the customer that
    // was given up.
    move(from, to) {
      for (const stored of ofCustomer(from)) stored.customerId = to;
    },
  });

  return {
    add,
    answerOf,
    /** How many of a customer's somebody would not read as its next owner */
    closedTo: (customerId: string, userId: string) =>
      ofCustomer(customerId).filter(
        ({ customerTeam, expiresAt, ownerUserId }) =>
          ownerUserId !== userId && !customerTeam && Date.parse(expiresAt) > gateway.clock.now(),
      ).length,
    communications,
    customer,
    expiryOf,
    mayRead,
    of,
    own,
    progressOf,
    readable,
    // Asks for no rights; the caller has to have settled them.
    remove: ({ id }: StoredCommunication) => communications.delete(id),
    statusOf,
  };

  // Gives the access, not the bare record. A customer who may not be read is reported like a
  // missing one.
  function customer(id: string | undefined, user: GatewayUser) {
    const stored = customers.inTenant(id, user);
    const access = customers.accessOf(stored, user);
    if (!access.canRead) throw notFound();
    return access;
  }

  /** A share ends nothing of what the customer's own access asks for. */
  function mayRead(stored: StoredCommunication, user: GatewayUser): boolean {
    // Being the owner is not enough: the customer must exist and be readable, and the time must
    // not have run out. For others the share counts only while the customer is also on their list.
    const owner = customers.records.get(stored.customerId);
    return (
      stored.tenantId === user.tenantId &&
      owner !== undefined &&
      customers.accessOf(owner, user).canRead &&
      // The pool has no team: everybody may look at its customers.
      (stored.ownerUserId === user.id || (stored.customerTeam && customers.lists(owner, user))) &&
      Date.parse(stored.expiresAt) > gateway.clock.now()
    );
  }

  /** The newest first */
  function of(user: GatewayUser): StoredCommunication[] {
    // Compares the times as text, which matches the order in time only while they share one format
    // and zone. That is why toISOString is applied before storing.
    return [...communications.values()]
      .filter((stored) => mayRead(stored, user))
      .sort((one, other) => (one.occurredAt < other.occurredAt ? 1 : -1));
  }

  function readable(id: string | undefined, user: GatewayUser): StoredCommunication {
    const stored = communications.get(id ?? '');
    if (!stored || !mayRead(stored, user)) throw notFound('该沟通不存在或无权访问。');
    return stored;
  }

  function mayEdit({ customerId, ownerUserId }: StoredCommunication, user: GatewayUser) {
    // The order matters: customer throws when access is lacking, and it is asked only for the
    // owner. Other readers simply get false.
    return ownerUserId === user.id && customer(customerId, user).canEdit;
  }

  function own(id: string | undefined, user: GatewayUser): StoredCommunication {
    // What cannot be read ends as not found; what can be read but not edited ends as forbidden.
    const stored = readable(id, user);
    if (!mayEdit(stored, user)) throw forbidden('只有接收该沟通的成员可以维护它。');
    return stored;
  }

  function add(
    { authorizedUntil, segments, ...fields }: NewCommunication,
    { id: ownerUserId, tenantId }: GatewayUser,
  ): StoredCommunication {
    // The heard and the corrected text get copies of their own, so a correction does not reach the
    // original or the caller's segments.
    const stored: StoredCommunication = {
      ...fields,
      corrected: segments.map((segment) => ({ ...segment })),
      customerTeam: false,
      expiresAt: expiryOf(authorizedUntil),
      original: segments.map((segment) => ({ ...segment })),
      ownerUserId,
      revision: 1,
      tenantId: tenantId ?? '',
      textRevision: 1,
    };
    communications.set(stored.id, stored);
    return stored;
  }

  function expiryOf(authorizedUntil?: string): string {
    const last = gateway.clock.now() + longest;
    // The earlier of the two dates wins: 12 authorised days stay 12, while 200 are cut to 180. A
    // date that is absent or cannot be parsed gives NaN and so falls back to the full span.
    return new Date(Math.min(last, Date.parse(authorizedUntil ?? '') || last)).toISOString();
  }

  function answerOf(stored: StoredCommunication, user: GatewayUser): Communication {
    // It notes what was heard by now.
    const status = statusOf(stored);
    // Read only after the status, which may have put a new transcript in place. Taken earlier, the
    // answer could say REVIEWABLE and still hold empty lists.
    const { corrected, customerId, customerTeam, expiresAt, id, occurredAt, original } = stored;
    const { revision, source } = stored;
    return {
      canEdit: mayEdit(stored, user),
      corrected,
      customerId,
      customerTeam,
      expiresAt,
      id,
      occurredAt,
      original,
      revision,
      source,
      status,
    };
  }

  /** Somebody has to look through what a machine heard. */
  function statusOf(stored: StoredCommunication): string {
    if (!stored.recording) return 'READY';
    const { state } = progressOf(stored);
    // Proofreading lifts REVIEWABLE to READY; other states pass through unchanged.
    return state === 'REVIEWABLE' && stored.proofread ? 'READY' : state;
  }

  function progressOf(stored: StoredCommunication): TranscriptionProgress {
    const { due = new Map<number, number>(), pieces = [], stopAt } = stored.recording ?? {};
    // A stop freezes the clock for the count. With pieces due at 3000, 6000 and 9000 and a stop at
    // 5000, one is complete and stays the only one.
    const now = Math.min(gateway.clock.now(), stopAt ?? Infinity);
    const completedChunks = [...due.values()].filter((at) => at <= now).length;
    const totalChunks = pieces.length;
    const progress = { completedChunks, totalChunks };
    // Comes before the question of a stop, so a recording whose pieces were finished in time can
    // be reviewed although it was stopped.
    if (completedChunks === totalChunks) {
      // The empty list marks a transcript not yet written; without this check a later question
      // would overwrite corrections.
      if (stored.corrected.length === 0) writeDown(stored);
      const message = stored.proofread ? '转写已完成，文本已校对。' : '转写已完成，请校对。';
      return { ...progress, message, state: 'REVIEWABLE' };
    }
    if (stopAt) {
      // The piece in hand gets its 3000 ms to finish: stopped at 5000, the state is STOP_REQUESTED
      // up to 8000 and STOPPED after that.
      const ended = gateway.clock.now() > stopAt + hearing;
      return ended
        ? { ...progress, message: '后续转写已停止。', state: 'STOPPED' }
        : { ...progress, message: '正在停止后续转写。', state: 'STOP_REQUESTED' };
    }
    // No piece has been queued by hear so far.
    if (due.size === 0) return { ...progress, message: '音频已接收。', state: 'RECEIVED' };
    return completedChunks > 0
      ? { ...progress, message: '正在转写。', state: 'TRANSCRIBING' }
      : { ...progress, message: '已排队，等待转写。', state: 'QUEUED' };
  }
}

/** When a further piece will be written down, after those before it */
export function hear({ due }: StoredRecording, piece: number, now: number): void {
  // Pieces line up behind the latest one due. Asked for at 0, the first is due at 3000 and the
  // second at 6000; asked for at 10000, the next is due at 13000. A piece asked for again keeps
  // its time.
  if (!due.has(piece)) due.set(piece, Math.max(now, ...due.values()) + hearing);
}

function writeDown(stored: StoredCommunication): void {
  // The sample lines start over when there are more pieces than lines.
  stored.original = (stored.recording?.pieces ?? []).map(({ begin, end }, nth) => ({
    ...segmentOf(heardLines[nth % heardLines.length] ?? '', nth),
    beginMillis: begin,
    endMillis: end,
  }));
  // Copied so that the original keeps what was heard while this list is corrected.
  stored.corrected = stored.original.map((segment) => ({ ...segment }));
}

export function segmentOf(
  text: string,
  nth: number,
  speaker = '说话人',
  role: SpeakerRole = 'UNKNOWN',
): TranscriptSegment {
  // Times stay null for texts; recordings fill them in afterwards. Ids count from 1, so the caller
  // has to pass the position within the whole transcript.
  return {
    beginMillis: null,
    confidence: null,
    endMillis: null,
    id: `segment-${nth + 1}`,
    role,
    speaker,
    text,
  };
}

function seedCommunication(
  { customer, days, lines, owner, shared = false, source }: SampleCommunication,
  nth: number,
  start: number,
): StoredCommunication {
  // The first character of a sample line tells who speaks and is cut off the text. With an unknown
  // mark the defaults of segmentOf apply.
  const speakers: Readonly<Record<string, [string, SpeakerRole]>> = {
    '<': ['客户', 'CUSTOMER'],
    '>': [staff[owner].name, 'SALES'],
  };
  const recording = source === 'AUDIO_FILE' ? sampleRecording(lines.length) : undefined;
  const segments = lines.map((line, index) => ({
    ...segmentOf(line.slice(1), index, ...(speakers[line.charAt(0)] ?? [])),
    beginMillis: recording?.pieces[index]?.begin ?? null,
    endMillis: recording?.pieces[index]?.end ?? null,
  }));
  // The 37 minutes for each position keep samples of the same day apart: the third lies 74 minutes
  // before its full day.
  const occurred = start - days * day - nth * 37 * 60 * 1000;
  // Due in the past, so the pieces count as heard from the start. The transcript is already
  // filled, and progressOf does not replace it.
  recording?.pieces.forEach((_, piece) => recording.due.set(piece, occurred));
  return {
    corrected: segments.map((segment) => ({ ...segment })),
    customerId: seedId('customer', customer),
    customerTeam: shared,
    expiresAt: new Date(occurred + longest).toISOString(),
    id: communicationSample(nth),
    occurredAt: new Date(occurred).toISOString(),
    original: segments,
    ownerUserId: staff[owner].id,
    ...(recording && { recording }),
    revision: 1,
    source,
    tenantId: staff[owner].tenantId ?? '',
    textRevision: 1,
  };
}
