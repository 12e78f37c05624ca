/*
 * Keeps sales knowledge entries in a map, seeded with samples, and moves them between draft,
 * submitted, published and revoked. Reading by a user goes through mayRead; save and review fetch
 * existing entries through entry and take their permissions from answerOf. Both compare the
 * caller's expected revision with the stored one before they change anything, and both raise it by
 * one. published is a path of its own: it goes by tenant, state and expiry instead of by user.
 */
import type {
  SalesKnowledge,
  SalesKnowledgeDraft,
  SalesKnowledgeReview,
  SalesKnowledgeReviewAction,
  SalesKnowledgeState,
} from '../../../src/api/agent/intelligence';
import { knowledgeFaults } from '../../../src/api/agent/intelligence-rules';
import { conflict, expectVersion, forbidden, invalid, notFound } from '../../core/error';
import { staff } from '../../core/people';
import { administratorsOf, isAdministrator } from '../../core/rights';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { notificationBook } from '../notifications';

/**
 * canEdit and canReview are left out because they depend on who asks; answerOf works them out anew
 * for each reader.
 */
interface StoredKnowledge extends Omit<Required<SalesKnowledge>, 'canEdit' | 'canReview'> {
  authorId: string;
  reviews: SalesKnowledgeReview[];
  tenantId: string;
  updatedAt: string;
}

const day = 24 * 60 * 60 * 1000;

/**
 * The position of a sample matters: seed derives author, state, expiry and age from it.
 */
const samples = [
  [
    'METHOD',
    '先确认验收标准，再谈价格',
    '客户问价时，先请对方说明验收指标和使用场景，书面确认后再报价，可减少反复议价。',
  ],
  [
    'EXPERIENCE',
    '停产检修窗口前两周锁定交期',
    '设备类客户多在检修期装机。提前两周把装机计划发给设备部和采购部，交期争议明显减少。',
  ],
  [
    'METHOD',
    '故障说明附复测数据',
    '出现过故障的样机，原因报告须附复测数据和改进措施，由技术负责人当面说明。',
  ],
] as const;

/** Sales methods and field experience: drafts are their author's, and only what is published counts. */
export function knowledgeBook(gateway: Gateway) {
  const entries = new Map(seed(gateway.clock.now()).map((entry) => [entry.id, entry]));

  return { answerOf, entry, of, published, review, save };

  /** Drafts of colleagues do not exist for anybody else. */
  function mayRead({ authorId, scope, state, tenantId }: StoredKnowledge, user: GatewayUser) {
    // The tenant is compared first, so even authorship gives no access across tenants.
    if (tenantId !== user.tenantId) return false;
    // Administrators get no exception here. A revoked team entry stays readable for colleagues,
    // but once its author saves it again it is a draft and disappears from their lists.
    return authorId === user.id || (scope === 'TEAM' && state !== 'DRAFT');
  }

  function of(user: GatewayUser): StoredKnowledge[] {
    return [...entries.values()]
      .filter((entry) => mayRead(entry, user))
      .sort((one, other) => (one.updatedAt < other.updatedAt ? 1 : -1));
  }

  function entry(id: string | undefined, user: GatewayUser): StoredKnowledge {
    const found = entries.get(id ?? '');
    // An entry that exists but may not be read gives the same error as a missing one, so the
    // answer does not reveal that the id is taken.
    if (!found || !mayRead(found, user)) throw notFound('该知识不存在或无权访问。');
    return found;
  }

  /** What an analysis may cite */
  function published(tenantId: string): StoredKnowledge[] {
    // An entry that expires exactly now no longer counts, and neither does one whose expiry cannot
    // be parsed, since a comparison with NaN is false.
    return [...entries.values()]
      .filter(
        (entry) =>
          entry.tenantId === tenantId &&
          entry.state === 'PUBLISHED' &&
          Date.parse(entry.expiresAt) > gateway.clock.now(),
      )
      .sort((one, other) => (one.updatedAt < other.updatedAt ? 1 : -1));
  }

  function answerOf(stored: StoredKnowledge, user: GatewayUser): Required<SalesKnowledge> {
    // Taking these four out of the rest keeps them from the answer, the review history included.
    const { authorId, reviews, tenantId, updatedAt, ...entry } = stored;
    // A submitted or published entry is closed even to its author; a published one has to be
    // revoked before it can be edited.
    const canEdit = authorId === user.id && ['DRAFT', 'REVOKED'].includes(entry.state);
    // One flag serves both publishing and revoking; which of the two fits the present state is
    // settled by the table in review.
    const canReview =
      isAdministrator(user) &&
      entry.scope === 'TEAM' &&
      ['PUBLISHED', 'SUBMITTED'].includes(entry.state);
    return { ...entry, canEdit, canReview };
  }

  function save(id: string, draft: SalesKnowledgeDraft, user: GatewayUser): void {
    const before = entries.get(id);
    // For an existing id, entry throws not found if the user may not read it, and forbidden
    // follows if it is readable but not editable.
    if (before && !answerOf(entry(id, user), user).canEdit) throw forbidden();
    // A new entry counts as revision 0, so its first save expects 0 and stores 1.
    expectVersion(before?.revision ?? 0, draft.expectedRevision);
    const { content, expiresAt, kind, scope, title } = draft;
    const faults = knowledgeFaults(draft, gateway.clock.now());
    if (Object.keys(faults).length > 0) throw invalid(faults);
    // The entry is replaced as a whole and falls back to DRAFT, so a revoked one must be submitted
    // again. Only the earlier reviews are carried over; the author stays the same because nobody
    // else gets past canEdit.
    entries.set(id, {
      authorId: user.id,
      content,
      expiresAt,
      id,
      kind,
      reviews: before?.reviews ?? [],
      revision: draft.expectedRevision + 1,
      scope,
      state: 'DRAFT',
      tenantId: user.tenantId ?? '',
      title: title.trim(),
      updatedAt: gateway.clock.iso(),
    });
  }

  function review(id: string | undefined, wanted: SalesKnowledgeReview, user: GatewayUser): void {
    const stored = entry(id, user);
    const { canEdit, canReview } = answerOf(stored, user);
    expectVersion(stored.revision, wanted.expectedRevision);
    // Each action lists whether this user may take it, the states it may start from and the state
    // it leads to.
    const steps: Record<
      SalesKnowledgeReviewAction,
      [allowed: boolean, from: SalesKnowledgeState[], to: SalesKnowledgeState]
    > = {
      PUBLISH: [canReview, ['SUBMITTED'], 'PUBLISHED'],
      REVOKE: [canReview, ['PUBLISHED'], 'REVOKED'],
      SUBMIT: [canEdit && stored.scope === 'TEAM', ['DRAFT', 'REVOKED'], 'SUBMITTED'],
    };
    const [allowed, from, to] = steps[wanted.action];
    // The state is checked before the permission because canEdit and canReview depend on the state
    // too. The other way round, publishing an entry that is already revoked would be answered as
    // forbidden instead of as a conflict.
    if (!from.includes(stored.state)) throw conflict('该知识的审核状态已变化。');
    if (!allowed) throw forbidden();
    if (!wanted.note.trim()) throw invalid({ note: '请填写审核意见。' });
    // Nothing is changed until all checks have passed. The stored object itself is altered, not a
    // copy.
    stored.state = to;
    stored.revision += 1;
    stored.updatedAt = gateway.clock.iso();
    // Newest review first.
    stored.reviews.unshift(wanted);
    tellOf(stored, wanted, user);
  }

  /** Reviewers hear what waits for them, the author what became of it, and why. */
  function tellOf(
    { authorId, id, tenantId, title }: StoredKnowledge,
    { action, note }: SalesKnowledgeReview,
    user: GatewayUser,
  ): void {
    const submitted = action === 'SUBMIT';
    const done = action === 'PUBLISH' ? '发布' : '撤销';
    // A submission concerns the tenant's administrators, the other two actions the author alone.
    const concerned = submitted ? administratorsOf(gateway, tenantId) : [authorId];
    gateway.part(notificationBook).tell(user.id, concerned, {
      category: 'TASK',
      targetPath: `/agent/sales-intelligence?knowledgeId=${id}`,
      title: submitted
        ? `${user.name}提交了销售知识“${title}”，待您审核`
        : `${user.name}已${done}您的销售知识“${title}”：${note.trim()}`,
    });
  }
}

function seed(now: number): StoredKnowledge[] {
  // The three samples expire in 120, 90 and 60 days and were updated 2, 3 and 4 days ago, so they
  // list in their written order. The last is still submitted, which leaves one entry to review.
  return samples.map(([kind, title, content], nth) => ({
    authorId: nth === 1 ? staff.sales.id : staff.manager.id,
    content,
    expiresAt: new Date(now + (120 - nth * 30) * day).toISOString(),
    id: seedId('sales-knowledge', nth),
    kind,
    reviews: [],
    revision: 3,
    scope: 'TEAM',
    state: nth === 2 ? 'SUBMITTED' : 'PUBLISHED',
    tenantId: staff.manager.tenantId ?? '',
    title,
    updatedAt: new Date(now - (nth + 2) * day).toISOString(),
  }));
}
