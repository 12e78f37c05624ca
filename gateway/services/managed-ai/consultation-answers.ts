/*
 * Answers customers' messages from the knowledge of their channel account, and serves the routes
 * for authorisation, knowledge, mode and observations. An arriving message goes to observe, which
 * checks the mode, counts a run, looks for the best entry and either sends its text or leaves it
 * as a draft; both end up as an observation that staff can read. Mode and observations are kept
 * here by conversation, while permission and daily counts live in the automation book. Writes name
 * the revision they are based on, so that two people do not overwrite each other.
 */
import type {
  AiAuthorization,
  AiAuthorizationWrite,
  AiKnowledgeItem,
  AiKnowledgeWrite,
  AiObservation,
  ConversationAiMode,
  ConversationAiModeWrite,
} from '../../../src/api/agent/managed-ai-automation';
import { REPLY_BYTES, replyBytes } from '../../../src/api/channels/reply-rules';
import { checkedReason } from '../../core/checked-reason';
import { conflict, expectVersion, forbidden, invalid, notFound } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { channelBook } from '../channels/channel-book';
import { channelSamples } from '../channels/channel-seed';
import { conversationBook } from '../conversations/conversation-book';
import { replySender } from '../conversations/replies';
import { inboundOf, isWaiting } from '../conversations/stored-conversations';
import type { StoredConversation, StoredMessage } from '../conversations/stored-conversations';
import { automationBook } from './automation-book';

/**
 * The expiry is kept for stateOf, which derives EXPIRED from it; the route that lists entries
 * gives out that state and not the date.
 */
interface StoredKnowledge extends AiKnowledgeItem {
  expiresAt: string;
}

const api = '/crm-channel/v1';
/**
 * Only the way in: routes about an account also demand an administrator, through administered.
 */
const readers = { buttons: ['CRM_AI_CONSULTATION_ANSWER'], pages: ['/channels/conversations'] };
const day = 24 * 60 * 60 * 1000;

/**
 * State, title and text. The draft answers nothing until it is published.
 */
const samples = [
  ['PUBLISHED', '发票开具', '签约后可开具13%增值税专用发票，发票在收到款项后3个工作日内寄出。'],
  ['PUBLISHED', '交货周期', '标准配置现货10个工作日到厂；定制机型按技术协议，通常为45至60天。'],
  ['DRAFT', '展厅参观', '展厅周一至周五9:00至17:00开放，请提前一天预约。'],
] as const;

/** The published knowledge of a channel account answers customers' questions, as drafts for staff. */
export function answerKnowledge(gateway: Gateway) {
  const expiresAt = new Date(gateway.clock.now() + 20 * day).toISOString();
  const known = new Map<string, StoredKnowledge[]>([
    [
      channelSamples.wecom,
      samples.map(([state, title, body], index) => {
        return { body, expiresAt, id: seedId('knowledge', index), revision: 1, state, title };
      }),
    ],
  ]);
  const of = (accountId: string) => known.get(accountId) ?? [];
  /** What has run out answers nothing any more. */
  const stateOf = ({ expiresAt: end, state }: StoredKnowledge) =>
    state === 'PUBLISHED' && Date.parse(end) <= gateway.clock.now() ? 'EXPIRED' : state;

  return {
    add: (accountId: string, entry: StoredKnowledge) =>
      known.set(accountId, [entry, ...of(accountId)]),
    /** The entry that says most about a question, if any does */
    about(accountId: string, question: string): StoredKnowledge | undefined {
      // A pair shared with the title counts double. For 发票怎么开 the entry 发票开具 shares 发票 with its
      // title and its text, which makes 2 + 1 = 3 and is enough. One pair in the title alone makes
      // 2 and also suffices. On a tie the entry that stands first wins, and new entries are added
      // in front.
      const [best] = of(accountId)
        .filter((entry) => stateOf(entry) === 'PUBLISHED')
        .map((entry) => ({
          entry,
          shared: 2 * sharedPairs(question, entry.title) + sharedPairs(question, entry.body),
        }))
        .sort((one, other) => other.shared - one.shared);
      // One common word of the text alone says nothing.
      return best && best.shared > 1 ? best.entry : undefined;
    },
    of,
    stateOf,
  };
}

export function registerConsultationAnswers(gateway: Gateway): void {
  const automation = gateway.part(automationBook);
  const channels = gateway.part(channelBook);
  const conversations = gateway.part(conversationBook);
  const knowledge = gateway.part(answerKnowledge);
  const outbox = gateway.part(replySender);
  /** Conversations that somebody took over or gave back, by their id */
  const modes = new Map<string, { mode: 'AUTO' | 'HUMAN'; revision: number }>();
  /** Newest first */
  const observations = new Map<string, AiObservation[]>();

  conversations.arrivals.push(observe);
  // Must come before the loop below, since observe does nothing for an account without
  // authorisation. The seed names no sender, so waiting conversations get drafts and no message
  // goes out.
  automation.seed('channel', channelSamples.wecom);
  for (const stored of conversations.conversations.values()) {
    // Only the last message of the customer is taken up, and only where the conversation still
    // waits for an answer.
    const last = inboundOf(stored).at(-1);
    if (last && isWaiting(stored)) observe(stored, last);
  }

  function observe(stored: StoredConversation, { content, id }: StoredMessage): void {
    const { accountId } = stored;
    // A message without text is passed over before anything is counted. The mode is AUTO only if
    // nobody took the conversation over and the account has no obstacle.
    if (!content || modeOf(stored).mode !== 'AUTO') return;
    if (automation.obstacleOf('channel', accountId)) return;
    // Counted before the search, so a question that no entry answers uses up a run of the day as
    // well.
    automation.take('channel', accountId);
    const found = knowledge.about(accountId, content);
    // False or undefined leaves the wording to staff: the observation then offers a draft, or says
    // that there was no basis.
    const sent = found && reply(stored, found.body);
    const observation = found
      ? {
          draft: found.body,
          message: `客户问：“${content}”。依据应答知识“${found.title}”${sent ? '自动回复。' : '，请核对后由人工回复。'}`,
          title: sent ? '已自动答复' : '已生成候选答复',
        }
      : {
          draft: '',
          message: `客户问：“${content}”。应答知识中没有依据，请人工回复。`,
          title: '未生成答复',
        };
    const known = observations.get(stored.id) ?? [];
    // Keeps the five newest. The eventId ties each one to its message, which the observations
    // route needs to drop those whose text is gone.
    observations.set(stored.id, [{ ...observation, eventId: id }, ...known].slice(0, 5));
  }

  /** Where that was allowed, and the platform takes it; true when it went out. */
  function reply(stored: StoredConversation, content: string): boolean {
    // There is a sender only where sending was allowed. Text that is too long in bytes, or a
    // conversation the sender cannot answer now, also gives false, and nothing is cut short to
    // fit.
    const sender = automation.senderOf('channel', stored.accountId);
    const fits = replyBytes(content) <= REPLY_BYTES;
    if (!sender || !fits || !conversations.readinessOf(stored, sender).canSend) return false;
    outbox.send(stored, content, outbox.newReply(crypto.randomUUID(), '自动应答', sender));
    return true;
  }

  function modeOf({ accountId, id }: StoredConversation): ConversationAiMode {
    // A conversation that was never switched is AUTO at revision 0. A person's choice comes before
    // any obstacle. An obstacle is reported as HUMAN but not stored, so when a daily limit ends
    // the mode is AUTO again by itself.
    const { mode = 'AUTO', revision = 0 } = modes.get(id) ?? {};
    const obstacle = automation.obstacleOf('channel', accountId);
    if (mode === 'HUMAN') return { message: '由客服接待，不生成自动答复。', mode, revision };
    if (obstacle) return { message: obstacle, mode: 'HUMAN', revision };
    const how = automation.senderOf('channel', accountId) ? '自动答复' : '生成候选答复';
    return { message: `新的咨询按应答知识${how}。`, mode, revision };
  }

  function administered(accountId: string | undefined, user: GatewayUser): string {
    // The id returned is that of the account found, not the path parameter, which may be
    // undefined.
    const { id } = channels.account(accountId, user);
    if (!isAdministrator(user)) throw forbidden();
    return id;
  }

  const authorization = `${api}/channel-accounts/:id/ai-authorization`;

  gateway.get<never, AiAuthorization>(
    authorization,
    ({ params, user }) => automation.answerOf('channel', administered(params.id, user)),
    readers,
  );

  gateway.post<AiAuthorizationWrite, AiAuthorization>(
    authorization,
    ({ body, params, user }) => {
      const id = administered(params.id, user);
      const { capabilities, status } = channels.answerOf(channels.account(id, user));
      const accepted = status === 'LIVE_VERIFIED' && capabilities.includes('MESSAGE_SEND');
      // Checked only when both switches are on, so that automatic work can be stopped, or limited
      // to drafts, on a channel that has not been accepted.
      if (body.enabled && body.sendingEnabled && !accepted) {
        throw invalid({ sendingEnabled: '该渠道尚未通过收发验收，请先取消“允许自动发送”。' });
      }
      automation.save('channel', id, body, user);
      return automation.answerOf('channel', id);
    },
    readers,
  );

  const entries = `${api}/channel-accounts/:id/ai-knowledge`;

  gateway.get<never, AiKnowledgeItem[]>(
    entries,
    ({ params, user }) =>
      knowledge.of(administered(params.id, user)).map((entry) => {
        const { body, id, revision, title } = entry;
        return { body, id, revision, state: knowledge.stateOf(entry), title };
      }),
    readers,
  );

  gateway.post<AiKnowledgeWrite>(
    `${entries}/:knowledgeId`,
    ({ body, params, user }) => {
      const accountId = administered(params.id, user);
      const { action, body: text, expectedRevision, expiresAt, title } = body;
      const stored = knowledge.of(accountId).find(({ id }) => id === params.knowledgeId);
      // The client chooses the id of a new entry: one that is not known yet counts as revision 0,
      // and its first save makes it 1.
      expectVersion(stored?.revision ?? 0, expectedRevision);
      checkedReason(body.reason);
      if (!title.trim() || title.length > 160 || !text.trim() || text.length > 1200) {
        throw invalid({ body: '请填写知识标题和正文。' });
      }
      if (action === 'SAVE') {
        const entry = stored ?? { id: params.knowledgeId ?? '', revision: 0, state: 'DRAFT' };
        // Another wording has to be looked through again.
        const state = stored?.body === text && stored.title === title ? stored.state : 'DRAFT';
        const next = { body: text, expiresAt, revision: entry.revision + 1, state, title };
        // Changed in place, so that the entry keeps its position in the list.
        if (stored) Object.assign(stored, next);
        else knowledge.add(accountId, { ...entry, ...next });
        return;
      }
      if (!stored) throw notFound();
      // Publishing and withdrawing take no new wording, so what becomes public is exactly the text
      // that was saved before. The expiry does come from this request.
      if (stored.body !== text || stored.title !== title) {
        throw conflict('正文已修改，请先保存草稿。');
      }
      Object.assign(stored, {
        expiresAt,
        revision: stored.revision + 1,
        state: action === 'PUBLISH' ? 'PUBLISHED' : 'WITHDRAWN',
      });
    },
    readers,
  );

  const modePath = `${api}/conversations/:id/ai-mode`;

  gateway.get<never, ConversationAiMode>(
    modePath,
    ({ params, user }) => modeOf(conversations.conversation(params.id, user)),
    readers,
  );

  gateway.post<ConversationAiModeWrite, ConversationAiMode>(
    modePath,
    ({ body, params, user }) => {
      const stored = conversations.conversation(params.id, user);
      const { revision } = modeOf(stored);
      expectVersion(revision, body.expectedRevision);
      checkedReason(body.reason);
      // Taking over is open to whoever can open the conversation; giving it back needs an
      // administrator and an account that could answer right now, as modeOf would otherwise go on
      // reporting HUMAN.
      if (body.mode === 'AUTO') {
        if (!isAdministrator(user)) throw forbidden('只有管理员可以恢复自动应答。');
        const obstacle = automation.obstacleOf('channel', stored.accountId);
        if (obstacle) throw invalid({ mode: obstacle });
      }
      modes.set(stored.id, { mode: body.mode, revision: revision + 1 });
      return modeOf(stored);
    },
    readers,
  );

  gateway.get<never, AiObservation[]>(
    `${api}/conversations/:id/ai-observations`,
    ({ params, user }) => {
      const { id, messages } = conversations.conversation(params.id, user);
      // They quote the customer, and none of the texts that were deleted.
      const isKept = ({ eventId }: AiObservation) =>
        messages.some((message) => message.id === eventId && message.content);
      // Matched at each reading, so a message emptied later takes its observation out of the
      // answer.
      return (observations.get(id) ?? []).filter(isKept);
    },
    readers,
  );
}

/** How many pairs of neighbouring characters two texts have in common */
function sharedPairs(question: string, answer: string): number {
  // Both sides are sets, so a pair that is repeated in a text counts once.
  const asked = pairsOf(question);
  return [...pairsOf(answer)].filter((pair) => asked.has(pair)).length;
}

/**
 * The lookahead consumes nothing, which makes the pairs overlap: 开发票 gives 开发 and 发票. Digits,
 * Latin letters and punctuation break a pair, so a question without two Chinese characters in a
 * row matches no entry.
 */
const pairsOf = (text: string): Set<string> =>
  new Set([...text.matchAll(/(?=([\u4E00-\u9FFF]{2}))/g)].map(([, pair = '']) => pair));
