/*
 * Holds analyses of communications and the customer profiles that people confirm from them. An
 * insight belongs to one text revision of a communication, and its analysis is worked out when
 * first read after its waiting time. Confirming copies a fact into the customer's profile, raises
 * the revision of that field and records a new score. Values outlive a change of their transcript,
 * but then no longer count towards the score. Reading rights on the source communication decide
 * who sees insights, quotes and past scores.
 */
import type {
  CommunicationInsight,
  CustomerIntentProfile,
  InsightAnalysis,
  IntentScore,
} from '../../../src/api/agent/intelligence-terms';
import { conflict, expectVersion, forbidden, notFound } from '../../core/error';
import { staff } from '../../core/people';
import { holdsButton } from '../../core/rights';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { communicationBook, communicationSample } from '../communications/communication-book';
import type { StoredCommunication } from '../communications/communication-book';
import { customerBook } from '../customers/customer-book';
import { findingsIn } from './findings';
import { knowledgeBook } from './knowledge-book';
import { ruleBook } from './rule-book';
import { scoreOf } from './scoring';

export interface StoredInsight {
  /**
   * Absent until analysisOf is called at or after doneAt.
   */
  analysis?: InsightAnalysis;
  communicationId: string;
  doneAt: number;
  id: string;
  /** Of the transcript that it was made of */
  textRevision: number;
}

/**
 * A confirmed fact with the communication and text revision it was taken from, which is how
 * isCurrent can tell later whether it still holds.
 */
interface StoredValue {
  communicationId: string;
  field: string;
  quote: string;
  textRevision: number;
  value: string;
}

interface StoredProfile {
  /**
   * Kept apart from the values because a revision outlives its value: confirming gives 1, revoking
   * 2, and the next confirmation has to expect 2, not 0.
   */
  revisions: Map<string, number>;
  scores: { at: string; communicationIds: string[]; score: IntentScore; userId: string }[];
  values: Map<string, StoredValue>;
}

const thinking = 6000;

/** Analyses of communications, and what people confirmed about customers */
export function insightBook(gateway: Gateway) {
  const communications = gateway.part(communicationBook);
  const customers = gateway.part(customerBook);
  const knowledge = gateway.part(knowledgeBook);
  const rules = gateway.part(ruleBook);
  const insights = new Map<string, StoredInsight>();
  const profiles = new Map<string, StoredProfile>();

  // Lets a profile follow when the belongings of one customer go to another.
  customers.belongings.push({
    count: (customerId) => profiles.get(customerId)?.values.size ?? 0,
    kind: 'intentProfile',
    move(from, to) {
      const [source, target] = [profileOf(from), profileOf(to)];
      for (const [field, value] of source.values) {
        // What the target already has wins. A field that is taken over goes through store, so its
        // revision on the target rises and an edit begun earlier no longer fits.
        if (!target.values.has(field)) store(target, field, value);
      }
      target.scores.push(...source.scores);
      profiles.delete(from);
    },
  });
  // Runs last, since seeding already writes to the maps created above.
  seed();

  return {
    analysisOf,
    answerOf,
    confirm,
    fieldsFrom,
    insight,
    insights,
    latest,
    profileAnswer,
    resume,
    revoke,
    scoresOf,
    start,
  };

  /** That of the transcript as it is now */
  function latest({ id, textRevision }: StoredCommunication): StoredInsight | undefined {
    // Insights on earlier revisions stay in the map and can still be opened by id, but they are
    // not found here.
    return [...insights.values()].find(
      (stored) => stored.communicationId === id && stored.textRevision === textRevision,
    );
  }

  function start(communication: StoredCommunication): StoredInsight {
    const known = latest(communication);
    // Makes starting repeatable: one revision of a transcript gets one insight.
    if (known) return known;
    if (communication.corrected.length === 0) throw conflict('沟通文本尚未就绪，不能分析。');
    const stored: StoredInsight = {
      communicationId: communication.id,
      doneAt: gateway.clock.now() + thinking,
      id: crypto.randomUUID(),
      textRevision: communication.textRevision,
    };
    insights.set(stored.id, stored);
    return stored;
  }

  /** Read with its communication, or not at all */
  function insight(id: string | undefined, user: GatewayUser): StoredInsight {
    const found = insights.get(id ?? '');
    if (!found) throw notFound('该分析不存在或无权访问。');
    // Called for its check alone: it throws when the user may not read the communication.
    communications.readable(found.communicationId, user);
    return found;
  }

  /** Once the service has thought it through */
  function analysisOf(stored: StoredInsight): InsightAnalysis | undefined {
    const source = communications.communications.get(stored.communicationId);
    // Before doneAt, or when the communication is gone, this gives what was stored earlier, if
    // anything. Callers take undefined to mean still running.
    if (!source || gateway.clock.now() < stored.doneAt) return stored.analysis;
    // Computed once and then kept, so knowledge published later does not alter a finished
    // analysis, and the indexes by which actions and facts are adopted stay valid.
    stored.analysis ??= findingsIn(
      source.corrected,
      knowledge
        .published(source.tenantId)
        .map(({ content, title }) => ({ quote: content, text: title })),
    );
    return stored.analysis;
  }

  function answerOf(stored: StoredInsight, user: GatewayUser): CommunicationInsight {
    const source = communications.readable(stored.communicationId, user);
    const analysis = analysisOf(stored);
    return {
      ...(analysis && { analysis }),
      canAdopt: communications.customer(source.customerId, user).canEdit,
      communicationId: source.id,
      customerId: source.customerId,
      id: stored.id,
      message: analysis ? '分析已完成，请核对依据后采纳。' : '正在分析当前校对原文，请稍候。',
      missing: ['仅使用本次沟通的校对原文。', '预算与决策人以客户书面确认为准。'],
      state: analysis ? 'READY' : 'RUNNING',
    };
  }

  function resume(stored: StoredInsight): void {
    // The analysis completes by the clock and needs no push, so there is nothing to restart here.
    if (analysisOf(stored)) throw conflict('该分析已经完成。');
  }

  // Creates an empty profile on first use, even for a mere read; count above still gives 0 for it.
  function profileOf(customerId: string): StoredProfile {
    const known = profiles.get(customerId);
    if (known) return known;
    const profile: StoredProfile = { revisions: new Map(), scores: [], values: new Map() };
    profiles.set(customerId, profile);
    return profile;
  }

  /** Its transcript still says what was confirmed. */
  function isCurrent({ communicationId, textRevision }: StoredValue): boolean {
    // A communication that no longer exists gives undefined, which equals no revision, so the
    // value counts as outdated.
    return communications.communications.get(communicationId)?.textRevision === textRevision;
  }

  /** Words of a communication are for those who may open it. */
  function mayQuote({ communicationId }: StoredValue, user: GatewayUser): boolean {
    const source = communications.communications.get(communicationId);
    return source !== undefined && communications.mayRead(source, user);
  }

  /** Fields of its customer that were confirmed from a communication */
  function fieldsFrom({ customerId, id }: StoredCommunication): string[] {
    return [...profileOf(customerId).values.values()]
      .filter(({ communicationId }) => communicationId === id)
      .map(({ field }) => field);
  }

  function scoreNow(tenantId: string, { values }: StoredProfile): IntentScore {
    // Of three confirmed values, one of them from a transcript since moved from revision 1 to 2,
    // only two are scored.
    const confirmed = [...values.values()].filter(isCurrent).flatMap((stored) => {
      const source = communications.communications.get(stored.communicationId)?.source;
      return source ? [{ ...stored, source }] : [];
    });
    const now = gateway.clock.now();
    return scoreOf(rules.inForce(tenantId, now), confirmed, now);
  }

  // Without the right to read the source, the value is still shown but its quote is left blank.
  // Outdated values are listed too, marked by sourceCurrent.
  function profileAnswer(customerId: string, user: GatewayUser): CustomerIntentProfile {
    communications.customer(customerId, user);
    const profile = profileOf(customerId);
    return {
      customerId,
      fieldRevisions: Object.fromEntries(profile.revisions),
      score: scoreNow(user.tenantId ?? '', profile),
      values: [...profile.values.values()].map((stored) => ({
        field: stored.field,
        quote: mayQuote(stored, user) ? stored.quote : '',
        revision: profile.revisions.get(stored.field) ?? 0,
        sourceCurrent: isCurrent(stored),
        value: stored.value,
      })),
    };
  }

  // Both writing and removing raise the revision, so that an edit based on the earlier state can
  // be told apart.
  function store(profile: StoredProfile, field: string, value: StoredValue | undefined): void {
    if (value) profile.values.set(field, value);
    else profile.values.delete(field);
    profile.revisions.set(field, (profile.revisions.get(field) ?? 0) + 1);
  }

  /** The profile says something else: so may its grade. */
  function change(
    customerId: string,
    field: string,
    { expectedRevision, user, value }: ProfileChange,
  ): void {
    if (!communications.customer(customerId, user).canEdit) throw forbidden();
    const profile = profileOf(customerId);
    // A field never touched counts as revision 0. The check has to come before store, which raises
    // the number.
    expectVersion(profile.revisions.get(field) ?? 0, expectedRevision);
    store(profile, field, value);
    // Runs after store, since the score and the list of sources are read from the changed profile.
    // The newest entry goes to the front.
    profile.scores.unshift({
      at: gateway.clock.iso(),
      communicationIds: [...profile.values.values()].map(({ communicationId }) => communicationId),
      score: scoreNow(user.tenantId ?? '', profile),
      userId: user.id,
    });
  }

  function confirm(
    stored: StoredInsight,
    candidateIndex: number,
    { expectedRevision, user }: Omit<ProfileChange, 'value'>,
  ): void {
    const source = communications.readable(stored.communicationId, user);
    const fact = analysisOf(stored)?.facts[candidateIndex];
    if (!fact) throw notFound('没有这项画像候选。');
    // The facts were drawn from another revision than the present text, so confirming one would
    // store a value that is outdated at once.
    if (source.textRevision !== stored.textRevision) throw conflict('原文已更新，请重新分析。');
    const { textRevision } = stored;
    change(source.customerId, fact.field, {
      expectedRevision,
      user,
      value: { ...fact, communicationId: source.id, textRevision },
    });
  }

  function revoke(customerId: string, field: string, by: Omit<ProfileChange, 'value'>): void {
    // Passing undefined makes store delete the value; rights, revision and the new score are
    // handled as for a confirmation.
    change(customerId, field, { ...by, value: undefined });
  }

  /** The user's own, as far as all their sources can still be read */
  function scoresOf(customerId: string, user: GatewayUser) {
    communications.customer(customerId, user);
    const mayRead = (id: string) => {
      const source = communications.communications.get(id);
      return source !== undefined && communications.mayRead(source, user);
    };
    // An entry recorded after the last value was revoked has no sources, and every is true for an
    // empty list, so its owner still sees it.
    return profileOf(customerId)
      .scores.filter(
        ({ communicationIds, userId }) => userId === user.id && communicationIds.every(mayRead),
      )
      .map(({ at, score }) => ({ evaluatedAt: at, score }));
  }

  /** What the first sample customer said was looked through already. */
  function seed(): void {
    for (const [nth, user] of [staff.sales, staff.colleague].entries()) {
      // Takes samples 0 and 2.
      const source = communications.communications.get(communicationSample(nth * 2));
      if (!source || !holdsButton(user, 'CRM_AI_CUSTOMER_SUMMARY')) continue;
      const stored: StoredInsight = {
        communicationId: source.id,
        doneAt: 0,
        id: seedId('insight', nth),
        textRevision: source.textRevision,
      };
      insights.set(stored.id, stored);
      // Expects revision 0 because no field has been confirmed yet. The first sample must yield at
      // least one fact, or confirm throws while the book is being built.
      if (nth === 0) confirm(stored, 0, { expectedRevision: 0, user });
    }
  }
}

interface ProfileChange {
  /**
   * The revision of the field that the caller last saw, 0 if it was never set.
   */
  expectedRevision: number;
  user: GatewayUser;
  /** None takes back what was confirmed. */
  value: StoredValue | undefined;
}
