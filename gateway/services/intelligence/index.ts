/*
 * Registers the routes for insights, action adoptions, scoring rules, sales knowledge,
 * capabilities and the dashboard. The handlers stay thin: they take apart the request, check
 * rights where the book is not left to do so, and hand over to the books, which hold the state.
 * Insight routes go through the communication or the insight first, so that reading rights on the
 * source apply before anything is answered. Writes that may collide carry the revision or version
 * that the caller last saw.
 */
import type {
  CommunicationInsight,
  CustomerIntentProfile,
  IntentRule,
} from '../../../src/api/agent/intelligence-terms';
import type {
  ActionAdoption,
  ActionAdoptionWrite,
  AdoptionReviewWrite,
  FactAdoptionWrite,
  InsightDashboard,
  IntelligenceCapabilities,
  IntentRulePreview,
  IntentRulePreviewWrite,
  IntentRuleWrite,
  IntentScoreRecord,
  SalesKnowledge,
  SalesKnowledgeDraft,
  SalesKnowledgeReview,
} from '../../../src/api/agent/intelligence';
import { expectVersion, forbidden, invalid } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { communicationBook } from '../communications/communication-book';
import { adoptionBook } from './adoption-book';
import { insightDashboard } from './dashboard';
import { insightBook } from './insight-book';
import { knowledgeBook } from './knowledge-book';
import { ruleBook } from './rule-book';
import { scoreOf } from './scoring';

const api = '/crm-agent/v1/intelligence';
const page = '/agent/sales-intelligence';
const pageReaders = { pages: [page] };
const analysts = { buttons: ['CRM_AI_CUSTOMER_SUMMARY'] };

/**
 * Authoring hangs on a button of this very page, configuring on being an administrator. A user
 * without the page has no entry in pages and may not author.
 */
const maysOf = (user: GatewayUser): IntelligenceCapabilities => ({
  author: user.pages[page]?.includes('CRM_AI_FOLLOWUP_DRAFT') ?? false,
  configure: isAdministrator(user),
});

/** What communications say about customers, and what sales makes of it. */
export function registerIntelligence(gateway: Gateway): void {
  registerInsights(gateway);
  registerAdoptions(gateway);
  registerRules(gateway);
  registerKnowledge(gateway);

  gateway.get<never, IntelligenceCapabilities>(
    `${api}/capabilities`,
    ({ user }) => maysOf(user),
    pageReaders,
  );
  gateway.get<never, InsightDashboard>(
    `${api}/dashboard`,
    ({ query, user }) =>
      insightDashboard(gateway, user, {
        end: query.get('end') ?? '',
        start: query.get('start') ?? '',
      }),
    pageReaders,
  );
}

function registerInsights(gateway: Gateway): void {
  const book = gateway.part(insightBook);
  const taken = gateway.part(adoptionBook);
  const communications = gateway.part(communicationBook);
  const analysis = `${api}/communications/:id/analysis`;

  // Posting again for an unchanged transcript answers with the insight that exists, since start
  // looks for one first.
  gateway.post<never, CommunicationInsight>(
    analysis,
    ({ params, user }) => book.answerOf(book.start(communications.readable(params.id, user)), user),
    analysts,
  );
  gateway.get<never, CommunicationInsight | undefined>(
    analysis,
    ({ params, user }) => {
      // Undefined when the present text has not been analysed, even if an earlier revision of it
      // was.
      const found = book.latest(communications.readable(params.id, user));
      return found && book.answerOf(found, user);
    },
    analysts,
  );
  gateway.get<never, CommunicationInsight>(
    `${api}/insights/:id`,
    ({ params, user }) => book.answerOf(book.insight(params.id, user), user),
    analysts,
  );
  gateway.post<never, CommunicationInsight>(
    `${api}/insights/:id/resume`,
    ({ params, user }) => {
      const stored = book.insight(params.id, user);
      // Throws once the analysis is complete. Otherwise it changes nothing, and the answer tells
      // how far the insight is.
      book.resume(stored);
      return book.answerOf(stored, user);
    },
    analysts,
  );
  gateway.get<never, ActionAdoption[]>(
    `${api}/insights/:id/actions`,
    ({ params, user }) => {
      // Looked up for its check of access as well as its id: whoever may not read the insight gets
      // no list of actions.
      const { id } = book.insight(params.id, user);
      // Only the user's own adoptions, highest priority first. Spreading makes a new array, so
      // sorting leaves the order of the map alone, on which the dashboard relies to pick the
      // latest ones.
      return [...taken.adoptions.values()]
        .filter(({ insightId, userId }) => insightId === id && userId === user.id)
        .sort((one, other) => other.priority - one.priority)
        .map(taken.answerOf);
    },
    analysts,
  );

  gateway.get<never, CustomerIntentProfile>(
    `${api}/customers/:id/profile`,
    ({ params, user }) => book.profileAnswer(params.id ?? '', user),
    analysts,
  );
  gateway.get<never, IntentScoreRecord[]>(
    `${api}/customers/:id/scores`,
    ({ params, user }) => book.scoresOf(params.id ?? '', user),
    analysts,
  );
  // The candidate is named by its place in the facts of the insight, and expectedRevision is that
  // of the profile field, not of the insight.
  gateway.post<FactAdoptionWrite>(
    `${api}/profile-adoptions`,
    ({ body: { candidateIndex, expectedRevision, insightId }, user }) =>
      book.confirm(book.insight(insightId, user), candidateIndex, { expectedRevision, user }),
    analysts,
  );
  // Takes back a confirmed field. The revision is checked here too, so a value that was replaced
  // meanwhile is not removed unseen.
  gateway.delete<{ expectedRevision: number }>(
    `${api}/customers/:id/profile/:field`,
    ({ body: { expectedRevision }, params, user }) =>
      book.revoke(params.id ?? '', params.field ?? '', { expectedRevision, user }),
    analysts,
  );
}

function registerAdoptions(gateway: Gateway): void {
  const book = gateway.part(adoptionBook);
  const path = `${api}/action-adoptions`;

  /** Repeated, it also makes the task that could not be made the first time. */
  const go = (requestId: string) => {
    // Answers from the adoption as it is now, not from the first response, so a task made in
    // between is included.
    const stored = book.adoptions.get(requestId);
    if (stored) book.makeTask(stored);
    return stored && book.answerOf(stored);
  };

  // The option repeated takes the request id out of the first answer and leads to go instead of
  // adopt, which would refuse the same action as a conflict.
  gateway.post<ActionAdoptionWrite, ActionAdoption>(
    path,
    ({ body: { actionIndex, dueAt, insightId, requestId, title }, user }) => {
      if (!title.trim()) throw invalid({ title: '请填写待办标题。' });
      // The title is stored trimmed; one of blanks only was refused above.
      const wanted = { actionIndex, dueAt, insightId, requestId, title: title.trim() };
      return book.answerOf(book.adopt(wanted, user));
    },
    { ...analysts, repeated: (first) => go((first as ActionAdoption).requestId) },
  );
  gateway.get<never, ActionAdoption>(
    `${path}/:requestId`,
    ({ params, user }) => book.answerOf(book.own(params.requestId, user)),
    analysts,
  );
  // Asks again for a task that could not be made while the office was closed. With a task in place
  // makeTask does nothing, so calling this repeatedly is harmless.
  gateway.post<never, ActionAdoption>(
    `${path}/:requestId/reconcile`,
    ({ params, user }) => {
      const stored = book.own(params.requestId, user);
      book.makeTask(stored);
      return book.answerOf(stored);
    },
    analysts,
  );
  gateway.put<AdoptionReviewWrite>(
    `${path}/:requestId/review`,
    ({ body: { expectedRevision, note, outcome, priority }, params, user }) => {
      const stored = book.own(params.requestId, user);
      // Must come before the assignment: with revision 3 stored, a caller who still holds 2 must
      // not overwrite the newer review. A successful write makes it 4.
      expectVersion(stored.revision, expectedRevision);
      Object.assign(stored, { note, outcome, priority, revision: stored.revision + 1 });
    },
    analysts,
  );
}

function registerRules(gateway: Gateway): void {
  const book = gateway.part(ruleBook);
  const path = `${api}/rule`;

  function checkConfigures(user: GatewayUser): void {
    if (!maysOf(user).configure) throw forbidden();
  }

  // The current rule is open to readers of the page; history, preview and publishing also call
  // checkConfigures.
  gateway.get<never, IntentRule>(path, ({ tenantId }) => book.current(tenantId), pageReaders);
  gateway.get<never, IntentRule[]>(
    `${path}/history`,
    ({ tenantId, user }) => {
      checkConfigures(user);
      return book.of(tenantId);
    },
    pageReaders,
  );
  gateway.post<IntentRulePreviewWrite, IntentRulePreview>(
    `${path}/preview`,
    ({ body: { at, confirmedValues, rule, sourceKind }, tenantId, user }) => {
      checkConfigures(user);
      // The draft is checked before it is scored, as it comes straight from the request.
      book.check(rule);
      // One source kind applies to the whole sample, so each value is scored as if it came from
      // the same kind of communication.
      const confirmed = Object.entries(confirmedValues).map(([field, value]) => ({
        field,
        source: sourceKind,
        value,
      }));
      // Without a time the preview uses the gateway's clock. The same moment picks the rule for
      // before and goes into both scores, so the two differ by rule alone.
      const moment = at ? Date.parse(at) : gateway.clock.now();
      return {
        after: scoreOf(rule, confirmed, moment),
        before: scoreOf(book.inForce(tenantId, moment), confirmed, moment),
        explanation: '仅使用上方手工样本，不读取客户资料。',
      };
    },
    pageReaders,
  );
  gateway.post<IntentRuleWrite, IntentRule>(
    path,
    ({ body: { expectedVersion, rule }, tenantId, user }) => {
      checkConfigures(user);
      // The book gets the version the caller started from along with the new rule.
      return book.publish(tenantId, rule, expectedVersion);
    },
    pageReaders,
  );
}

function registerKnowledge(gateway: Gateway): void {
  const book = gateway.part(knowledgeBook);
  const path = `${api}/knowledge`;

  gateway.get<never, SalesKnowledge[]>(
    path,
    ({ user }) =>
      book
        .of(user)
        .slice(0, 100)
        .map((stored) => {
          // Takes the content out so that the list carries only the other fields; the route for a
          // single entry returns it.
          const { content, ...entry } = book.answerOf(stored, user);
          return entry;
        }),
    pageReaders,
  );
  gateway.get<never, SalesKnowledge>(
    `${path}/:id`,
    ({ params, user }) => book.answerOf(book.entry(params.id, user), user),
    pageReaders,
  );
  gateway.put<SalesKnowledgeDraft>(
    `${path}/:id`,
    ({ body, params, user }) => {
      // Reading the page is not enough to save: the author right is checked before the book is
      // touched.
      if (!maysOf(user).author) throw forbidden();
      book.save(params.id ?? '', body, user);
    },
    pageReaders,
  );
  // No right is checked at this point; the user is handed to the book together with the review.
  gateway.post<SalesKnowledgeReview>(
    `${path}/:id/review`,
    ({ body, params, user }) => book.review(params.id, body, user),
    pageReaders,
  );
}
