/*
 * Serves the routes by which a conversation with a customer is stored, transcribed, corrected,
 * shared, read and removed. Text is cut into segments at once, while audio is kept in pieces that
 * are written down only when a client asks for them. Handlers for a stored conversation first
 * fetch it from the shared book as `readable` or `own`, and most changes then compare the revision
 * that the client last saw. Correcting and sharing raise that revision, so a write based on an
 * older state no longer matches. A finished text can also become a follow-up, which is remembered
 * on the conversation.
 */
import type {
  Communication,
  CommunicationIntake,
  CommunicationPage,
  CommunicationQuotes,
  TextIntake,
} from '../../../src/api/channels/communications';
import {
  checkTranscriptSegments,
  COMMUNICATION_CONSENT_VERSION,
} from '../../../src/api/channels/communication-rules';
import type {
  TranscriptionProgress,
  TranscriptSegment,
} from '../../../src/api/channels/communication-rules';
import type { FollowUpDraft, FollowUpRecord } from '../../../src/api/sales/follow-up-operations';
import { sameContent } from '../../../src/shared/same-content';
import { conflict, expectVersion, forbidden, invalid, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { followUpBook } from '../follow-ups';
import { insightBook } from '../intelligence/insight-book';
import { communicationBook, hear, segmentOf } from './communication-book';
import type { StoredCommunication } from './communication-book';
import { registerImports } from './imports';
import type { Consented } from './imports';
import { recordingOf } from './recording';

const api = '/crm-channel/v1/communications';
const readers = { pages: ['/sales/customers', '/sales/follow-ups'] };
/**
 * Twenty pieces of 180 seconds make the 60 minutes named in the refusal below, and `size` counts
 * bytes. `letters`, `segment` and `segments` belong together: `paragraphsOf` works out its
 * grouping from all three.
 */
const most = {
  letters: 100_000,
  /** Of a recording, each three minutes long */
  pieces: 20,
  segment: 10_000,
  segments: 2000,
  size: 200 * 1024 * 1024,
};
/**
 * Thirty days in milliseconds, counted from when the conversation took place and not from the
 * upload.
 */
const soundKept = 30 * 24 * 60 * 60 * 1000;

/** What was said to customers: taken in, written down, proofread, shared and given up again. */
export function registerCommunications(gateway: Gateway): void {
  const book = gateway.part(communicationBook);

  /** Taken in only with consent, for a customer whom the user may edit */
  function checkIntake(intake: Consented, user: GatewayUser): void {
    if (!book.customer(intake.customerId, user).canEdit) throw forbidden();
    // Accepting is not enough: the version must be the current one. Once the constant changes, a
    // client that still sends the earlier version is refused even with `consentAccepted` set.
    const agreed =
      intake.consentAccepted && intake.consentVersion === COMMUNICATION_CONSENT_VERSION;
    if (!agreed) throw invalid({ consentAccepted: '请确认已告知相关人员并获得授权。' });
  }

  /** What keeps words of a communication after it is gone */
  function quotesOf(stored: StoredCommunication): CommunicationQuotes {
    // The list holds one date at most, because a communication remembers a single follow-up.
    const { followUp } = stored;
    return {
      followUps: followUp ? [followUp.record.occurredAt] : [],
      profileFields: gateway.part(insightBook).fieldsFrom(stored),
    };
  }

  gateway.get<never, CommunicationPage>(
    api,
    ({ query, user }) => {
      const customerId = query.get('customerId') ?? '';
      book.customer(customerId, user);
      // Pages count from zero, and a missing, zero or unreadable value falls back to page 0 and
      // size 20. For page 1 of size 20 the slice runs from 20 up to 40, and `hasNext` needs more
      // than 40 matches.
      const page = Number(query.get('page')) || 0;
      const size = Number(query.get('size')) || 20;
      const found = book.of(user).filter((stored) => stored.customerId === customerId);
      return {
        hasNext: found.length > (page + 1) * size,
        items: found.slice(page * size, (page + 1) * size).map((stored) => {
          const { expiresAt, id, occurredAt, source } = stored;
          return { customerId, expiresAt, id, occurredAt, source, status: book.statusOf(stored) };
        }),
      };
    },
    readers,
  );

  gateway.post<TextIntake, Communication>(
    api,
    ({ body, user }) => {
      checkIntake(body, user);
      const { customerId, occurredAt, text } = body;
      // Blank text must stop here, since `paragraphsOf` counts on at least one line with content.
      // Exactly 100,000 letters still pass.
      if (!text.trim() || text.length > most.letters) {
        throw invalid({ text: '请填写十万字以内的沟通原文。' });
      }
      const stored = book.add(
        {
          customerId,
          id: crypto.randomUUID(),
          occurredAt,
          segments: paragraphsOf(text).map((paragraph, nth) => segmentOf(paragraph, nth)),
          source: 'MANUAL_TEXT',
        },
        user,
      );
      return book.answerOf(stored, user);
    },
    readers,
  );

  gateway.post<{ metadata: CommunicationIntake }, TranscriptionProgress>(
    `${api}/audio`,
    async ({ body: { metadata }, files, user }) => {
      checkIntake(metadata, user);
      const file = files.get('file');
      // The size is checked before `arrayBuffer` reads the content, so a file over the limit is
      // not loaded just to be refused.
      if (!file || file.size > most.size) throw invalid({ file: '请选择200MB以内的音频。' });
      const recording = recordingOf(new Uint8Array(await file.arrayBuffer()), file.type);
      if (recording.pieces.length > most.pieces) {
        throw invalid({ file: '请选择60分钟以内的音频。' });
      }
      // The client's request id becomes the id of the communication. Segments start empty, and
      // nothing is due yet: the transcription route has to be called for each piece.
      const stored = book.add(
        {
          customerId: metadata.customerId,
          id: metadata.requestId,
          occurredAt: metadata.occurredAt,
          recording,
          segments: [],
          source: 'AUDIO_FILE',
        },
        user,
      );
      return book.progressOf(stored);
    },
    {
      ...readers,
      // The id sits inside the upload's metadata, so the gateway is told where to find it. A body
      // without metadata yields undefined instead of throwing.
      requestId: ({ metadata }) => (metadata as CommunicationIntake | undefined)?.requestId,
    },
  );

  gateway.get<never, Communication>(
    `${api}/:id`,
    ({ params, user }) => {
      const stored = book.readable(params.id, user);
      const answer = book.answerOf(stored, user);
      // Where the text is quoted is worked out and sent only to someone who may edit; other
      // readers get the plain answer.
      return answer.canEdit ? { ...answer, quotedIn: quotesOf(stored) } : answer;
    },
    readers,
  );

  gateway.delete<{ expectedRevision: number }>(
    `${api}/:id`,
    ({ body, params, user }) => {
      const stored = book.own(params.id, user);
      expectVersion(stored.revision, body.expectedRevision);
      book.remove(stored);
    },
    readers,
  );

  gateway.get<never, TranscriptionProgress>(
    `${api}/:id/transcription-progress`,
    ({ params, user }) => book.progressOf(book.readable(params.id, user)),
    readers,
  );

  gateway.post<{ chunk: number; sourceVersion: number }, TranscriptionProgress>(
    `${api}/:id/transcription`,
    ({ body, params, user }) => {
      const stored = book.own(params.id, user);
      const { recording } = stored;
      expectVersion(stored.revision, body.sourceVersion);
      // `chunk` is a zero-based index, so a recording of 20 pieces takes 0 to 19. A communication
      // without a recording is refused here as well.
      if (!recording?.pieces[body.chunk]) throw invalid({ chunk: '没有这一段音频。' });
      // Asking for a piece lifts an earlier stop, which would otherwise keep the new piece from
      // being written down.
      delete recording.stopAt;
      hear(recording, body.chunk, gateway.clock.now());
      return book.progressOf(stored);
    },
    readers,
  );

  gateway.post<never, TranscriptionProgress>(
    `${api}/:id/transcription-stop`,
    ({ params, user }) => {
      const stored = book.own(params.id, user);
      if (!stored.recording) throw conflict('该沟通没有音频。');
      // A repeated stop keeps the first time. Moving it later could let in pieces that came due
      // between the two calls.
      stored.recording.stopAt ??= gateway.clock.now();
      return book.progressOf(stored);
    },
    readers,
  );

  gateway.put<{ expectedRevision: number; segments: TranscriptSegment[] }, Communication>(
    `${api}/:id/transcript`,
    ({ body, params, user }) => {
      const stored = book.own(params.id, user);
      expectVersion(stored.revision, body.expectedRevision);
      const segments = checkTranscriptSegments(body.segments);
      // Ids are compared by position, which catches moved segments. `every` looks only at what was
      // sent, so three correct segments out of five would pass; the length check below catches
      // that.
      const isSame = segments.every(({ id }, nth) => id === stored.original[nth]?.id);
      if (!isSame || segments.length !== stored.original.length) {
        throw invalid({ segments: '校对不能增减或移动分段。' });
      }
      // This has to compare before `corrected` is replaced. Saving the same text again raises
      // `revision` but leaves `textRevision` alone.
      if (!sameContent(stored.corrected, segments)) stored.textRevision += 1;
      stored.corrected = segments;
      stored.proofread = true;
      stored.revision += 1;
      return book.answerOf(stored, user);
    },
    readers,
  );

  gateway.get(
    `${api}/:id/audio`,
    ({ params, query, user }) => {
      const { occurredAt, recording } = book.readable(params.id, user);
      // A request without `chunk` gets the first piece, because `Number(null)` is 0. An index out
      // of range, or a communication without a recording, leaves `piece` undefined and ends in the
      // same answer as expired sound.
      const piece = recording?.pieces[Number(query.get('chunk'))];
      const expired = Date.parse(occurredAt) + soundKept < gateway.clock.now();
      if (!piece || expired) throw notFound('该段原音已到期。');
      return new Response(piece.sound(), { headers: { 'Content-Type': recording?.type ?? '' } });
    },
    readers,
  );

  gateway.put<
    { customerTeam: boolean; expectedRevision: number; expiresAt: null | string },
    Communication
  >(
    `${api}/:id/sharing`,
    ({ body, params, user }) => {
      const stored = book.own(params.id, user);
      expectVersion(stored.revision, body.expectedRevision);
      // Sharing has no expiry of its own: the date sent must equal the stored one, and null
      // matches only null. When sharing is turned off, the date is ignored.
      if (body.customerTeam && body.expiresAt !== stored.expiresAt) {
        throw invalid({ expiresAt: '分享不能超过沟通本身的有效期。' });
      }
      stored.customerTeam = body.customerTeam;
      stored.revision += 1;
      return book.answerOf(stored, user);
    },
    readers,
  );

  // A write here ends in removal, with the same checks on owner and revision as the delete route.
  gateway.put<{ expectedRevision: number }>(
    `${api}/:id/source-authorization`,
    ({ body, params, user }) => {
      const stored = book.own(params.id, user);
      expectVersion(stored.revision, body.expectedRevision);
      book.remove(stored);
    },
    readers,
  );

  gateway.post<{ followUp: FollowUpDraft; revision: number }, FollowUpRecord>(
    `${api}/:id/follow-up`,
    async ({ body: { followUp, revision }, params, user }) => {
      const stored = book.own(params.id, user);
      const { followUp: made } = stored;
      // One that was deleted since makes room for another.
      if (made && !gateway.part(followUpBook).records.get(made.record.id)?.deletedAt) {
        // Sending the same draft twice returns the record already made. This comes before the
        // revision check, so a retry succeeds even with an outdated revision.
        if (sameContent(made.draft, followUp)) return made.record;
        throw conflict('该沟通已建立跟进记录，请在动态中查看。');
      }
      expectVersion(stored.revision, revision);
      if (!['READY', 'REVIEWABLE'].includes(book.statusOf(stored))) {
        throw conflict('沟通文本尚未就绪。');
      }
      if (followUp.subjectId !== stored.customerId || followUp.visibility !== 'OWNER_ONLY') {
        throw invalid({ visibility: '含沟通原文的跟进仅本人可见。' });
      }
      const record = await gateway.actFor(user)<FollowUpRecord>(
        'POST',
        '/crm-api/v1/follow-ups',
        followUp,
      );
      // Remembered only once the call has succeeded, so a failed attempt leaves room for another.
      // The draft is kept to recognise a retry.
      stored.followUp = { draft: followUp, record };
      return record;
    },
    readers,
  );

  registerImports(gateway, checkIntake);
}

/** As many as a transcript holds, each no longer than it may be */
function paragraphsOf(text: string): string[] {
  const lines = text.split(/\n+/).filter((line) => line.trim());
  // Long lines may add up to 10 cuts (100,000 / 10,000), so lines are grouped to fit 1990
  // segments, not 2000. With 5000 lines, 5000 / 1990 rounds up to 3 lines a group, which gives
  // 1667 groups.
  const together = Math.ceil(lines.length / (most.segments - most.letters / most.segment));
  const groups = Array.from({ length: Math.ceil(lines.length / together) }, (_, nth) =>
    lines.slice(nth * together, (nth + 1) * together).join('\n'),
  );
  // `[^]` matches line breaks too, so a joined group stays whole until it reaches the limit. A
  // group of 25,000 letters becomes segments of 10,000, 10,000 and 5000.
  return groups.flatMap((group) => group.match(new RegExp(`[^]{1,${most.segment}}`, 'g')) ?? []);
}
