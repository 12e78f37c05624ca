/*
 * Rewrites the scenes of a storyboard from the hook and the body without any request to a service.
 * The body is parted into pieces, from which `storyOf` draws problem, cost, solution and closing,
 * each with a fallback. A scene's place gives its role, and the role chooses caption, direction
 * and spoken line. Speakers' names are read from the old lines before these are replaced, so they
 * survive repeated runs.
 */
import type { ContentAsset, SceneSpeech } from '@/api/agent/new-media/content';

import type { EditedScene } from './scenes';

/** What the scenes are told from */
type StoryTexts = Pick<
  ContentAsset,
  'bodyMarkdown' | 'ctaKeyword' | 'hookLead' | 'productLineName'
>;

type Role = 'closing' | 'cost' | 'demo' | 'opening';

/**
 * The signs that end a sentence. Commas are not among them, so a sentence keeps its clauses;
 * `problemOf` parts those itself.
 */
const MARKS = '。！？；!?;';
const sentence = `[^${MARKS}]+`;
/**
 * Takes up to two sentences after the label, as the second usually becomes the cost: '卡点是：甲。乙！'
 * captures '甲。乙'.
 */
const PROBLEM = new RegExp(
  `(?:问题是|卡点往往是|卡点是|痛点是)[：:]\\s*(${sentence}(?:[${MARKS}]${sentence})?)`,
);
/**
 * One sentence is enough here, so the capture stops at the first end sign.
 */
const SOLUTION = new RegExp(`(?:已验证能力|已发布能力|核心方案|解决路径)[：:]\\s*(${sentence})`);

/**
 * Tells the scenes anew from the hook and the body: the problem, what it costs, the way out and the
 * next step. Each scene keeps its time and how it is spoken.
 */
export function syncStoryboardFromBody(
  scenes: readonly EditedScene[],
  texts: StoryTexts,
): EditedScene[] {
  const story = storyOf(texts);
  const [one, other] = detectSpeakers(scenes);
  return scenes.map((scene, at) => {
    const role = roleAt(at, scenes.length);
    return {
      ...scene,
      overlayCaption: story.captions[role],
      sceneNo: at + 1,
      visualDirection: visualDirection(role, story, scene.visualDirection),
      voiceoverLine: spokenLine(role, story, one, other)[scene.speechMode],
    };
  });
}

/**
 * The order of the tests matters: a single scene is the opening and not the closing. Two scenes
 * give opening and demo, three give opening, cost and closing, and further ones add demos before
 * the last.
 */
function roleAt(at: number, count: number): Role {
  if (at === 0) return 'opening';
  if (at === count - 1 && count > 2) return 'closing';
  return at === 1 && count > 2 ? 'cost' : 'demo';
}

type Story = ReturnType<typeof storyOf>;

function storyOf({ bodyMarkdown, ctaKeyword, hookLead, productLineName }: StoryTexts) {
  const pieces = piecesOf(bodyMarkdown);
  const first = pieces[0] ?? markdownToPlain(hookLead);
  const second = pieces[1] ?? first;
  // Needs a third piece; with two, the last is the one that the solution is drawn from, and
  // closing falls back to the invitation.
  const last = pieces.length > 2 ? (pieces.at(-1) ?? '') : '';

  const { cost, pain } = problemOf(first);
  // A labelled solution goes first, then the first sentence of the second piece. The fixed phrase
  // also covers a match that is empty once trimmed.
  const solution =
    trimClause(SOLUTION.exec(second)?.[1] ?? sentencesOf(second)[0] ?? '') ||
    '标准业务流程清晰留痕';
  const codeWord = ctaKeyword || '预约10分钟演示';
  const closing = trimClause(last) || `点击下方承接入口，备注暗号${codeWord}即可对接`;
  // Cuts the name at its first bracket, so 报价管理（企业版） is spoken as 报价管理.
  const product = productLineName.replace(/[（(].*$/s, '').trim() || '系统';

  const opening = captionFromPhrase(pain, '直击核心业务卡点');
  const costly = '隐性损耗越拖越重';
  const costCaption = captionFromPhrase(cost, costly);
  const slogan = '工具给建议，人做决定';
  // The invitation to click below would make a poor caption, so the slogan stands in for it. A
  // cost caption equal to the opening one is exchanged too, lest two scenes show the same words.
  const captions: Record<Role, string> = {
    closing: closing.startsWith('点击下方') ? slogan : captionFromPhrase(closing, slogan),
    cost: costCaption === opening ? costly : costCaption,
    demo: captionFromPhrase(solution, '真实流程清晰可控'),
    opening,
  };
  return { captions, closing, cost, pain, product, solution };
}

/** The parts under the headings, or without them the paragraphs */
function piecesOf(body: string): string[] {
  const text = body.replace(/\r\n/g, '\n');
  const plain = (parts: string[]) => parts.map(markdownToPlain).filter(Boolean);
  // Text before the first heading counts as a piece of its own. If fewer than two pieces hold any
  // text, blank lines part the body instead.
  const headed = plain(text.split(/^[^\S\n]*#{1,4}[^\S\n][^\n]*\n/m));
  return headed.length > 1 ? headed : plain(text.split(/\n{2,}/));
}

function problemOf(first: string): { cost: string; pain: string } {
  const marked = PROBLEM.exec(first)?.[1];
  // Without a label the whole first piece serves, less an opening such as 面向质量主管， that names whom
  // it is for.
  const phrase = trimClause(marked ?? first.replace(/^面向\s*[^，,]{1,40}[，,]\s*/, ''));
  // The first sentence is the problem and the rest, joined by commas, its cost. With an empty
  // phrase the default gives a fixed problem.
  const [pain = phrase || '关键业务跟进断层', ...further] = sentencesOf(phrase);
  const cost = further.length > 0 ? further.join('，') : pain;
  if (cost !== pain) return { cost, pain };
  const comma = pain.indexOf('，');
  // Parts a single sentence at its first comma if at least 6 characters stand before it and 4
  // after. '人工目检到下午就漏检，整批零件返工' has the comma at 10 of 17 and is parted; shorter scraps would make
  // no sense alone.
  if (comma >= 6 && comma < pain.length - 4) {
    return { cost: pain.slice(comma + 1).trim(), pain: pain.slice(0, comma).trim() };
  }
  return { cost: sentencesOf(first)[1] ?? cost, pain };
}

const sentencesOf = (text: string) =>
  text
    .split(new RegExp(`[${MARKS}]+`))
    .map(trimClause)
    .filter(Boolean);

/**
 * Headings go with their whole line. Bold signs must go before list markers, or the marker pattern
 * would eat the first star of a line that begins in bold. Whitespace is joined last, because the
 * patterns for headings and lists need the line breaks.
 */
export function markdownToPlain(markdown: string): string {
  return (
    markdown
      .replace(/^[^\S\n]*#{1,6}[^\S\n].*$/gm, '')
      .replace(/\*\*([^*]+)\*\*/g, '$1')
      .replace(/__([^_]+)__/g, '$1')
      .replace(/`([^`]+)`/g, '$1')
      // A figure such as 3.5 is no list marker.
      .replace(/^[^\S\n]*(?:[-*•]|\d+(?:、|\.(?!\d)))[^\S\n]*/gm, '')
      .replace(/\s+/g, ' ')
      .trim()
  );
}

const trimClause = (text: string) =>
  text
    .trim()
    .replace(/[。！？；，、.!?;,]+$/, '')
    .trim();

/** The two who talk with each other in the scenes so far */
function detectSpeakers(scenes: readonly EditedScene[]): [one: string, other: string] {
  // A speaker is 2 to 8 characters before a colon and an opening quote, as in 班长：“好。”. The words
  // that label a kind of line are no names.
  const names = scenes
    .flatMap(({ voiceoverLine }) => [
      ...voiceoverLine.matchAll(/([\u4E00-\u9FA5A-Za-z\d·]{2,8})[：:][“「"]/g),
    ])
    .map(([, name = '']) => name)
    .filter((name) => !['口播', '字幕', '旁白', '旁白补充'].includes(name));
  // The Set keeps the order of first appearance and drops repeats. If just one speaker is found,
  // the second gets the default name.
  const [one = '业务负责人', other = '运营主管'] = new Set(names);
  return [one, other];
}

function captionFromPhrase(phrase: string, fallback: string): string {
  const text = trimClause(
    phrase
      .replace(/^[【「『"“]+/, '')
      .replace(/[】」』"”]+$/, '')
      .replace(/^(?:面向|结合|通过|围绕|一旦)\s*/, ''),
  );
  if (!text) return fallback;
  // Prefers the first clause, but a clause under 4 characters says too little, so the whole text
  // is cut to 12 instead.
  const clause = text.split(/[，,。！？；：:!?;]/)[0]?.trim() ?? '';
  return (clause.length < 4 ? text : clause).slice(0, 12);
}

/** A quotation in the direction is exchanged, what stands around it stays. */
function visualDirection(role: Role, { cost, pain, solution }: Story, stored: string): string {
  // Exchanges the first quotation alone. The replacement is a function because a plain string
  // would have signs such as $& read as patterns.
  const quoting = (text: string, otherwise: string) =>
    stored.includes('「') ? stored.replace(/「[^」]*」/, () => `「${text}」`) : otherwise;
  switch (role) {
    case 'closing': {
      return stored;
    }
    case 'cost': {
      return quoting(cost.slice(0, 26), `镜头推进直指「${cost.slice(0, 28)}」带来的协作摩擦`);
    }
    case 'demo': {
      return `切入产品实操界面演示：${solution.slice(0, 46)}（无裁切清晰视口呈现）`;
    }
    case 'opening': {
      return quoting(pain.slice(0, 24), `开场特写聚焦：「${pain.slice(0, 26)}」，零Logo直击痛点`);
    }
  }
}

function spokenLine(
  role: Role,
  { closing, cost, pain, product, solution }: Story,
  one: string,
  other: string,
): Record<SceneSpeech, string> {
  // Builds the line in all three ways, and the caller picks by the scene's mode. The shapes must
  // stay readable elsewhere: `classifySceneLine` knows 口播： and 旁白补充：, and `detectSpeakers` finds
  // the names by the colon and quote after them. The cut lengths keep a long body from swelling a
  // line.
  switch (role) {
    case 'closing': {
      return {
        DIALOGUE: `${one}：“工具给建议，关键节奏由人拍板！” ${other}：“${closing.slice(0, 38)}！”`,
        NARRATION: `旁白补充：工具给建议，人做决定——${closing.slice(0, 42)}。`,
        VOICEOVER: `口播：工具给建议，关键决策仍由业务负责人拍板。${closing.slice(0, 44)}！`,
      };
    }
    case 'cost': {
      return {
        DIALOGUE: `${other}：“一旦${cost.slice(0, 28)}，团队精力全耗在内耗里。” ${one}：“必须把黑箱拆成可追溯的标准节点！”`,
        NARRATION: `旁白补充：细算隐性代价——${cost.slice(0, 44)}。`,
        VOICEOVER: `口播：细算下来，${cost.slice(0, 46)}，光靠人工反复核对很难根治。`,
      };
    }
    case 'demo': {
      return {
        DIALOGUE: `${one}：“看这套实操路径——${solution.slice(0, 34)}。” ${other}：“每一步进展都有客观留痕！”`,
        NARRATION: `旁白补充：切入${product}实操画面——${solution.slice(0, 46)}，每一步进展清晰留痕。`,
        VOICEOVER: `口播：在实际推进中，借助${product}，${solution.slice(0, 46)}，全链路清晰可控。`,
      };
    }
    case 'opening': {
      return {
        DIALOGUE: `${one}：“${pain.slice(0, 26)}，不能再这样被动下去了！” ${other}：“全靠事后人工补救，关键细节早就断层了。”`,
        NARRATION: `旁白补充：直击一线核心卡点——${pain.slice(0, 42)}。`,
        VOICEOVER: `口播：日常经营里最真实的卡点，往往是${pain.slice(0, 42)}。`,
      };
    }
  }
}
