/*
 * Carries out the three steps of the new-media work: storing a topic, having a content package
 * written for a waiting topic, and archiving a retrospective. Each reads or asks for what it
 * needs, obtains leave through mayCreate, posts, reports the tool use and concludes with a link to
 * the workbench. They share no state here; a package finds its topic through the workspace that
 * the server returns, so a topic has to be stored before a package can be written.
 */
import type { CohortRetrospective } from '../../../src/api/agent/new-media/distribution';
import type { ContentAsset, TopicBrief } from '../../../src/api/agent/new-media/content';
import type { NewMediaWorkspace } from '../../../src/api/agent/new-media/workspace';
import { mediaRoot } from '../new-media/media-access';
import { ask, call, conclude, mayCreate, once, useTool } from './script';
import type { Desk, Script } from './script';

const PAGE = '[新媒体获客专员](/agent/new-media-growth)';
/**
 * Spread into new topics alone; a package takes both values from its topic instead, so the two
 * stay in agreement.
 */
const DEMO = {
  landingPagePath: '/start?intent=book_10min_demo',
  primaryActionType: 'BOOK_10MIN_DEMO',
};

/**
 * once() is called anew for each post and spread last, so its fields win over equal keys in the
 * body.
 */
const post = <Answer>(desk: Desk, path: string, body: object) =>
  call<Answer>(desk, 'POST', `${mediaRoot}/${path}`, { ...body, ...once() });
const workspace = (desk: Desk) => call<NewMediaWorkspace>(desk, 'GET', `${mediaRoot}/workspace`);

/** A question that customers ask, for content to answer. */
export function* storeTopic(desk: Desk, problem: string, audience = ''): Script {
  // The workspace is read first because the new topic takes the code of the first product line in
  // it.
  const { productLines } = yield* workspace(desk);
  // Nothing is posted or concluded here after a refusal.
  if (!(yield* mayCreate(desk, { entityType: 'topic_brief', summary: `选题简报：${problem}` }))) {
    return;
  }
  yield* post<TopicBrief>(desk, 'topic-briefs', {
    ...DEMO,
    createdVia: 'COMMANDER',
    problemSourceType: 'REPEATED_INQUIRY',
    problemStatement: problem,
    productLineCode: productLines[0]?.code,
    sourceMaterialIds: [],
    targetAudience: audience.trim() || undefined,
  });
  yield* useTool(desk, 'crm_execute_draft_mutation', `选题简报已入库：${problem}`);
  yield* conclude(desk, `选题“${problem}”已存入 ${PAGE} 的选题池。`);
}

/** Of the topic that was stored last and has none yet. */
export function* writePackage(desk: Desk): Script {
  const { topicBriefs = [] } = yield* workspace(desk);
  // Takes the first waiting topic in the order of the workspace; nothing is sorted here, so that
  // order decides which one is written next.
  const topic = topicBriefs.find(({ status }) => status === 'WAITING');
  yield* useTool(desk, 'crm_search_records', topic ? '待产出选题1条' : '没有待产出的选题');
  // Stops before leave is asked, so the user is not made to approve a package that has no topic.
  if (!topic) {
    return yield* conclude(desk, `选题池里没有待产出的选题，请先在 ${PAGE} 存入一条。`);
  }
  const summary = `短视频成品包草稿：${topic.problemStatement}`;
  if (!(yield* mayCreate(desk, { entityType: 'content_package', summary }))) return;
  // Problem, audience, product line, materials and landing page are copied from the topic, and
  // topicBriefId ties the package to it. The title in the closing text is the one that the server
  // returns.
  const written = yield* post<ContentAsset>(desk, 'content-assets', {
    assetFormat: 'SHORT_VIDEO',
    disableCharacterPassport: true,
    engineType: 'ORGANIC_KNOWLEDGE',
    invokeAiSession: true,
    landingPagePath: topic.landingPagePath,
    plannedBudget: 0,
    primaryActionType: topic.primaryActionType,
    problemStatement: topic.problemStatement,
    productLineCode: topic.productLineCode,
    renderDedicatedVideoNow: false,
    sourceMaterialIds: topic.sourceMaterialIds,
    synthesisTrack: 'WANX_PREMIUM',
    targetAudience: topic.targetAudience,
    targetCpl: 0,
    targetPlatforms: ['XIAOHONGSHU', 'DOUYIN'],
    topicBriefId: topic.id,
    topicPrompt: topic.problemStatement,
    verifiedFeatureFact: topic.verifiedFeatureFact,
    videoTemplateCode: 'WORKPLACE_RESTRAINED_DEMO',
  });
  yield* useTool(desk, 'crm_execute_draft_mutation', `成品包草稿已写回：${written.title}`);
  yield* conclude(
    desk,
    `成品包《${written.title}》已写回 ${PAGE}，含分镜与文案，等待人工审核，尚未发布。`,
  );
}

export function* archiveRetrospective(desk: Desk, days: string, change = ''): Script {
  // The question is put only if the instruction did not name the variable. “14” and “标题” lead to
  // windowDays 14 and the text 下一轮仅调整标题.
  const answer =
    change ||
    (yield* ask(desk, {
      question: '下一轮只调整哪一个变量？',
      reason: '复盘须写明下一轮的单一变量。',
    })).text;
  // Comes before mayCreate, so an empty answer ends without asking for leave.
  if (!answer) return yield* conclude(desk, '没有写明下一轮的单一变量，本次未归档。');
  const summary = `归档${days}天观察窗口获客复盘`;
  if (!(yield* mayCreate(desk, { entityType: 'retrospective', summary }))) return;
  // The figures in the closing text come from the stored retrospective; nothing is counted here.
  const { bookingsCount, validLeads, validVisits } = yield* post<CohortRetrospective>(
    desk,
    'retrospectives',
    {
      createdVia: 'COMMANDER',
      singleVariableChange: `下一轮仅调整${answer}`,
      windowDays: Number(days),
    },
  );
  const figures = `访问${validVisits}，有效线索${validLeads}，预约${bookingsCount}`;
  yield* useTool(desk, 'crm_execute_draft_mutation', `获客复盘已归档：${figures}`);
  yield* conclude(
    desk,
    `近${days}天的获客复盘已归档到 ${PAGE}：${figures}。下一轮仅调整${answer}。`,
  );
}
