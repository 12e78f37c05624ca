/*
 * Checks how scene lines are classified, how scenes are told from a body, and how scenes and
 * transcript follow each other. The expected texts are written out in full, so a change of
 * wording, of a cut length or of a fallback in the code shows up here. The scenes come from
 * `sceneOf`, whose texts start with 旧, which makes visible what was replaced and what was kept.
 */
import { expect, it } from 'vitest';

import type { SceneSpeech } from '@/api/agent/new-media/content';

import {
  addStoryboardScene,
  applyVoiceoverScript,
  buildVoiceoverScript,
  classifySceneLine,
  normaliseStoryboard,
  removeStoryboardScene,
} from './scenes';
import type { EditedScene } from './scenes';
import { markdownToPlain, syncStoryboardFromBody } from './sync-from-body';

const sceneOf = (speechMode: SceneSpeech, own: Partial<EditedScene> = {}): EditedScene => ({
  durationRange: '00:00-00:08',
  overlayCaption: '旧字幕',
  sceneNo: 1,
  speechMode,
  visualDirection: '旧画面',
  voiceoverLine: '旧台词',
  ...own,
});

/**
 * Three parts under headings, for problem, solution and next step. The first two carry the labels
 * 卡点是 and 解决路径 that the patterns look for.
 */
const body = [
  '## 真实卡点\n卡点是：报价改到第七版，合同却印了第五版的金额。差额要由销售自己向客户解释！',
  '## 三步锁定\n- **解决路径**：打开报价快照，锁定审批通过的版本。每一步都能查。',
  '## 下一步\n备注「报价快照」，约一次演示。',
].join('\n\n');
const texts = {
  bodyMarkdown: body,
  ctaKeyword: '报价快照',
  hookLead: '合同为什么印着旧金额？',
  productLineName: '报价管理（企业版）',
};

// Each row holds the line, the stored mode, the expected speech and the text that remains. The
// last two rows differ in the mode alone: VOICEOVER keeps a quoted line from being taken for
// dialogue.
it.each([
  ['旁白：三步看完', 'VOICEOVER', 'NARRATION', '三步看完'],
  ['旁白补充: 三步看完', 'NARRATION', 'NARRATION', '三步看完'],
  ['口播： 日常的卡点', undefined, 'VOICEOVER', '日常的卡点'],
  ['班长：“查过了。”', undefined, 'DIALOGUE', '班长：“查过了。”'],
  ['班长：“查过了。”', 'VOICEOVER', 'VOICEOVER', '班长：“查过了。”'],
] as const)('hears %s as it is meant', (voiceoverLine, speechMode, speech, text) => {
  expect(classifySceneLine({ speechMode, voiceoverLine }, {})).toEqual({ speech, text });
});

// The four scenes differ in how they are spoken, so one run covers the four roles and the three
// ways of speaking. The names in the first line have to return in the last one.
it('tells four scenes from a body with headings', () => {
  const scenes = [
    sceneOf('DIALOGUE', {
      visualDirection: '特写「旧问题」，灯还亮着',
      voiceoverLine: '林经理：“怎么是第五版？” 小周：“我拿错了。”',
    }),
    sceneOf('VOICEOVER'),
    sceneOf('NARRATION'),
    sceneOf('DIALOGUE'),
  ];
  const told = syncStoryboardFromBody(scenes, texts);
  // A caption ends at the first comma, or else after 12 characters; that is why the second one
  // breaks off at 解.
  expect(told.map(({ overlayCaption }) => overlayCaption)).toEqual([
    '报价改到第七版',
    '差额要由销售自己向客户解',
    '打开报价快照',
    '备注「报价快照」',
  ]);
  // The first direction has a quotation, so just its inside changes. The second has none and is
  // written anew, and the closing one keeps what was stored.
  expect(told.map(({ visualDirection }) => visualDirection)).toEqual([
    '特写「报价改到第七版，合同却印了第五版的金额」，灯还亮着',
    '镜头推进直指「差额要由销售自己向客户解释」带来的协作摩擦',
    '切入产品实操界面演示：打开报价快照，锁定审批通过的版本（无裁切清晰视口呈现）',
    '旧画面',
  ]);
  // The bracket in the product name is gone from the third line: 报价管理（企业版） is spoken as 报价管理.
  expect(told.map(({ voiceoverLine }) => voiceoverLine)).toEqual([
    '林经理：“报价改到第七版，合同却印了第五版的金额，不能再这样被动下去了！” 小周：“全靠事后人工补救，关键细节早就断层了。”',
    '口播：细算下来，差额要由销售自己向客户解释，光靠人工反复核对很难根治。',
    '旁白补充：切入报价管理实操画面——打开报价快照，锁定审批通过的版本，每一步进展清晰留痕。',
    '林经理：“工具给建议，关键节奏由人拍板！” 小周：“备注「报价快照」，约一次演示！”',
  ]);
});

// Two scenes are opening and demo. The closing role needs at least three, and with five the places
// between cost and closing are all demos.
it.each([
  [1, ['直击一线核心卡点']],
  [2, ['直击一线核心卡点', '实操画面']],
  [3, ['直击一线核心卡点', '细算隐性代价', '工具给建议']],
  [5, ['直击一线核心卡点', '细算隐性代价', '实操画面', '实操画面', '工具给建议']],
])('gives each of %i scenes its role', (count, roles) => {
  const scenes = Array.from({ length: count }, () => sceneOf('NARRATION'));
  const lines = syncStoryboardFromBody(scenes, texts).map(({ voiceoverLine }) => voiceoverLine);
  expect(lines).toEqual(roles.map((role) => expect.stringContaining(role) as string));
});

// Rows hold the body and the captions expected for problem and cost. An opening such as 面向质量主管， is
// dropped, and an empty body falls back to the hook.
it.each([
  // One sentence: its second half is what it costs.
  ['人工目检到下午就漏检，整批零件返工', '人工目检到下午就漏检', '整批零件返工'],
  // Nothing to part: both would be the same.
  ['整批返工', '整批返工', '隐性损耗越拖越重'],
  ['面向质量主管，漏检。客户退货', '漏检', '客户退货'],
  ['', '合同为什么印着旧金额', '隐性损耗越拖越重'],
])('finds problem and cost in %j', (bodyMarkdown, problem, cost) => {
  const scenes = [sceneOf('VOICEOVER'), sceneOf('VOICEOVER'), sceneOf('VOICEOVER')];
  const told = syncStoryboardFromBody(scenes, { ...texts, bodyMarkdown });
  expect(told.map(({ overlayCaption }) => overlayCaption)).toEqual([
    problem,
    cost,
    '工具给建议，人做决定',
  ]);
  // These bodies have a single part or none, so no closing text is found and the invitation with
  // the keyword takes its place.
  expect(told[2]?.voiceoverLine).toContain('备注暗号报价快照即可对接');
});

// Sees to it that '3.5小时' at the start of a line keeps its 3, while '1.' and '2、' go as list
// markers.
it('reads Markdown without its signs, and leaves figures alone', () => {
  const markdown = '### 标题\n1. **先** `看`\n2、再__做__\n3.5小时\n• 完';
  expect(markdownToPlain(markdown)).toBe('先 看 再做 3.5小时 完');
});

it('keeps scenes and transcript together', () => {
  const [first, second] = normaliseStoryboard(
    [
      { ...sceneOf('DIALOGUE'), speechMode: null, voiceoverLine: '班长：“好。”' },
      { ...sceneOf('DIALOGUE'), speechMode: null, voiceoverLine: '旁白：完' },
    ],
    {},
  );
  if (!first || !second) throw new Error('Two scenes were given');
  expect([first.speechMode, second.speechMode, second.sceneNo]).toEqual([
    'DIALOGUE',
    'NARRATION',
    2,
  ]);
  // One line for two scenes: the first takes it without its time mark, the second keeps its own,
  // and the blank lines do not count.
  const typed = applyVoiceoverScript('【00:00-00:08】 新的第一句\r\n\n', [first, second]);
  expect(buildVoiceoverScript(typed)).toBe('【00:00-00:08】新的第一句\n【00:00-00:08】旁白：完');
  expect(applyVoiceoverScript('一\n二\n三', typed)).toHaveLength(2);

  // One scene is left after the removal, so it becomes number 1 and the added one starts at 9
  // seconds.
  const more = addStoryboardScene(removeStoryboardScene(typed, 0), {});
  expect(more.map(({ durationRange, sceneNo }) => [sceneNo, durationRange])).toEqual([
    [1, '00:00-00:08'],
    [2, '00:09-00:18'],
  ]);
  const full = Array.from({ length: 8 }, () => first);
  // `toBe` asks for the same array, not merely for an equal one.
  expect(addStoryboardScene(full, {})).toBe(full);
});
