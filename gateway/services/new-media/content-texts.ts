import type { ContentAsset, StoryboardScene } from '../../../src/api/agent/new-media/content';

/** What a package says about one question of a customer */
export interface PackageSubject {
  /** What it costs to leave things as they are */
  cost: string;
  keyword: string;
  problem: string;
  solution: string;
}

type PackageTexts = Pick<
  ContentAsset,
  'bodyMarkdown' | 'hookLead' | 'storyboard' | 'voiceoverScript'
>;

/** Article, hook, scenes and their transcript, all about the same question. */
export function packageTexts(subject: PackageSubject, format: ContentAsset['assetFormat']) {
  const { cost, keyword, problem, solution } = subject;
  const storyboard = format === 'SHORT_VIDEO' ? scenesOf(subject) : [];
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
  } satisfies PackageTexts;
}

function scenesOf({ cost, keyword, problem, solution }: PackageSubject): StoryboardScene[] {
  return [
    {
      durationRange: '00:00-00:08',
      overlayCaption: captionOf(problem),
      sceneNo: 1,
      speechMode: 'DIALOGUE',
      visualDirection: `开场特写聚焦：「${problem}」，零Logo直击痛点`,
      voiceoverLine: `质量主管：“${problem}，客户又打电话来了。” 班长：“我们每天都在查，还是没拦住。”`,
    },
    {
      durationRange: '00:08-00:18',
      overlayCaption: captionOf(cost),
      sceneNo: 2,
      speechMode: 'DIALOGUE',
      visualDirection: `镜头推进直指「${cost}」带来的协作摩擦`,
      voiceoverLine: `班长：“${cost}。” 质量主管：“光靠加人，越查越累。”`,
    },
    {
      durationRange: '00:18-00:32',
      overlayCaption: captionOf(solution),
      sceneNo: 3,
      speechMode: 'NARRATION',
      visualDirection: `切入产品实操界面演示：${solution}（无裁切清晰视口呈现）`,
      voiceoverLine: `旁白补充：切到真实界面，${solution}。`,
    },
    {
      durationRange: '00:32-00:42',
      overlayCaption: '工具给建议，人做决定',
      sceneNo: 4,
      speechMode: 'DIALOGUE',
      visualDirection: '两人在工位前核对当天的记录，画面停在下班的车间门口',
      voiceoverLine: `质量主管：“工具给建议，放不放行我来定。” 班长：“备注暗号${keyword}，约一次演示看看。”`,
    },
  ];
}

const captionOf = (text: string) => text.split(/[，。]/)[0]?.slice(0, 12) ?? '';
