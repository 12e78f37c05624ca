import type { ContentAsset, StoryboardScene } from '../../../src/api/agent/new-media/content';

/** What a package says about one question of a customer */
export interface PackageSubject {
  /** What it costs to leave things as they are */
  cost: string;
  keyword: string;
  problem: string;
  solution: string;
}

/** What every package is marked with */
export const AI_LABEL = '本内容由人工智能辅助生成';

type PackageTexts = Pick<
  ContentAsset,
  'bodyMarkdown' | 'hookLead' | 'storyboard' | 'voiceoverScript'
>;

/** Article, hook, scenes and their transcript, all about the same question. */
export function packageTexts(
  subject: PackageSubject,
  look: { format: ContentAsset['assetFormat']; narrated?: boolean },
): PackageTexts {
  const { cost, keyword, problem, solution } = subject;
  const storyboard = look.format === 'SHORT_VIDEO' ? scenesOf(subject, look.narrated) : [];
  return {
    bodyMarkdown: [
      `## 真实问题\n\n问题是：${problem}。${cost}。`,
      `## 解决路径\n\n已验证能力：${solution}。每一步都有客观记录，事后能查。`,
      `## 下一步\n\n点击下方承接入口，备注暗号「${keyword}」即可对接。`,
    ].join('\n\n'),
    hookLead: `${problem}，这笔账您算过吗？`,
    storyboard,
    voiceoverScript: storyboard
      .map(({ durationRange, voiceoverLine }) => `【${durationRange}】${voiceoverLine}`)
      .join('\n'),
  };
}

/** Two people talk about it, or nobody is seen and a narrator speaks throughout. */
function scenesOf(
  { cost, keyword, problem, solution }: PackageSubject,
  narrated = false,
): StoryboardScene[] {
  const scenes = [
    {
      durationRange: '00:00-00:08',
      overlayCaption: captionOf(problem),
      spoken: `质量主管：“${problem}，客户又打电话来了。” 班长：“我们每天都在查，还是没拦住。”`,
      told: `每天都在发生的事：${problem}。`,
      visualDirection: `开场特写聚焦：「${problem}」，零Logo直击痛点`,
    },
    {
      durationRange: '00:08-00:18',
      overlayCaption: captionOf(cost),
      spoken: `班长：“${cost}。” 质量主管：“光靠加人，越查越累。”`,
      told: `算一笔账，${cost}。`,
      visualDirection: `镜头推进直指「${cost}」带来的协作摩擦`,
    },
    {
      durationRange: '00:18-00:32',
      overlayCaption: captionOf(solution),
      told: `切到真实界面，${solution}。`,
      visualDirection: `切入产品实操界面演示：${solution}（无裁切清晰视口呈现）`,
    },
    {
      durationRange: '00:32-00:42',
      overlayCaption: '工具给建议，人做决定',
      spoken: `质量主管：“工具给建议，放不放行我来定。” 班长：“备注暗号${keyword}，约一次演示看看。”`,
      told: `工具给建议，放不放行由人决定。备注暗号${keyword}，约一次演示看看。`,
      visualDirection: '两人在工位前核对当天的记录，画面停在下班的车间门口',
    },
  ];
  return scenes.map(({ spoken, told, ...scene }, at): StoryboardScene => {
    const sceneNo = at + 1;
    if (narrated) {
      return { ...scene, sceneNo, speechMode: 'VOICEOVER', voiceoverLine: `口播：${told}` };
    }
    return spoken
      ? { ...scene, sceneNo, speechMode: 'DIALOGUE', voiceoverLine: spoken }
      : { ...scene, sceneNo, speechMode: 'NARRATION', voiceoverLine: `旁白补充：${told}` };
  });
}

const captionOf = (text: string) => text.split(/[，。]/)[0]?.slice(0, 12) ?? '';

/** Of a question that somebody typed: the second half says what it costs, where there is one. */
export function subjectOf(wanted: {
  fact?: string;
  keyword: string;
  problem: string;
}): PackageSubject {
  const [problem = '', ...rest] = wanted.problem
    .replace(/[。！？；\s]+$/, '')
    .split(/[，。；？！\n]/)
    .map((clause) => clause.trim())
    .filter(Boolean);
  return {
    cost: rest.join('，') || `为了「${problem}」，每周都有人加班补救`,
    keyword: wanted.keyword,
    problem,
    // Each scene speaks in one line of the transcript.
    solution: wanted.fact?.split(/\s*\n\s*/).join('，') || '打开真实界面，三步看完处理过程',
  };
}

const SUPERLATIVES =
  /最好|最佳|最低价|最先进|最便宜|第一品牌|全国第一|国家级|世界级|顶级|独一无二|百分之百有效/g;

const forbiddenIn = (text: string) => [...new Set(text.match(SUPERLATIVES))];

/** What a video made of these scenes says, and shows in its captions */
export const spokenIn = ({
  storyboard,
  voiceoverScript,
}: Pick<ContentAsset, 'storyboard' | 'voiceoverScript'>): string =>
  [voiceoverScript, ...storyboard.map(({ overlayCaption }) => overlayCaption)].join('\n');

/**
 * Advertising may not use these words; each is named once. The video may still say what has gone
 * from the texts since.
 */
export function adLawCheck(
  texts: PackageTexts & Pick<ContentAsset, 'title'>,
  filmed = '',
): Pick<ContentAsset, 'adLawFindings' | 'adLawPassed'> {
  const { bodyMarkdown, hookLead, title } = texts;
  const words = forbiddenIn([title, hookLead, bodyMarkdown, spokenIn(texts)].join('\n'));
  const left = forbiddenIn(filmed).filter((word) => !words.includes(word));
  const adLawFindings = [...words, ...left.map((word) => `成片中仍有“${word}”，请按新稿重制`)];
  return { adLawFindings, adLawPassed: adLawFindings.length === 0 };
}
