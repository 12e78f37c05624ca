/*
 * Keeps the rules for the scenes of a video and for the transcript made from them.
 * `normaliseStoryboard` comes first and gives stored scenes a number and a way of speaking; the
 * other functions then build on edited scenes. Scenes are numbered by their place, from 1, and
 * changes give new arrays instead of altering the old one. The transcript is built from the scenes
 * and can be read back into them line by line.
 */
import type { ContentAsset, SceneSpeech, StoryboardScene } from '@/api/agent/new-media/content';

/** As it is edited: how its line is spoken is always known. */
export type EditedScene = StoryboardScene & { speechMode: SceneSpeech };

type Speaking = Pick<ContentAsset, 'speechMode'>;

export const MOST_SCENES = 8;

export const SPEECH_LABELS: Readonly<Record<SceneSpeech, string>> = {
  DIALOGUE: '角色对白（口型同步）',
  NARRATION: '旁白补充',
  VOICEOVER: '口播旁白',
};

/** How a scene's line is heard, and the line without the word that says so */
export function classifySceneLine(
  scene: Pick<StoryboardScene, 'speechMode' | 'voiceoverLine'>,
  asset: Speaking,
): { speech: SceneSpeech; text: string } {
  const line = scene.voiceoverLine.trim();
  // The scene's own mode goes before that of the package. Undefined means that neither decides,
  // and the line itself is judged below.
  const mode =
    scene.speechMode ?? (asset.speechMode === 'VOICEOVER_NARRATION' ? 'VOICEOVER' : undefined);
  // Asked first, so the word at the start of the line outweighs a stored mode: '旁白：三步看完' kept as
  // VOICEOVER still becomes NARRATION with the text '三步看完'.
  if (mode === 'NARRATION' || /^旁白(?:补充)?：/.test(line)) {
    return { speech: 'NARRATION', text: line.replace(/^旁白(?:补充)?[：:]\s*/, '') };
  }
  // A colon or an opening quote suggests a speaker, as in '班长：“查过了。”'. A line that starts with 口播
  // has a colon as well and is therefore excepted.
  const isSpoken = mode !== 'VOICEOVER' && /[：:“"「]/.test(line) && !line.startsWith('口播');
  if (mode === 'DIALOGUE' || isSpoken) return { speech: 'DIALOGUE', text: line };
  return { speech: 'VOICEOVER', text: line.replace(/^口播[：:]\s*/, '') };
}

/** As the service has them, ready to be edited */
export const normaliseStoryboard = (
  scenes: null | readonly StoryboardScene[] | undefined,
  asset: Speaking,
): EditedScene[] =>
  numbered(
    (scenes ?? []).map((scene) => ({
      durationRange: scene.durationRange,
      overlayCaption: scene.overlayCaption,
      speechMode:
        scene.speechMode && scene.speechMode in SPEECH_LABELS
          ? scene.speechMode
          : classifySceneLine(scene, asset).speech,
      visualDirection: scene.visualDirection,
      voiceoverLine: scene.voiceoverLine,
    })),
  );

/**
 * Numbers anew after each adding or removing: without the second of three scenes, the third
 * becomes number 2.
 */
const numbered = (scenes: readonly Omit<EditedScene, 'sceneNo'>[]): EditedScene[] =>
  scenes.map((scene, at) => ({ ...scene, sceneNo: at + 1 }));

/** The transcript, a line for each scene */
export const buildVoiceoverScript = (scenes: readonly StoryboardScene[]): string =>
  scenes
    .map(({ durationRange, voiceoverLine }) => `【${durationRange.trim()}】${voiceoverLine.trim()}`)
    .join('\n');

/** Puts the lines of an edited transcript back into the scenes, as far as both go. */
export function applyVoiceoverScript(
  script: string,
  scenes: readonly EditedScene[],
): readonly EditedScene[] {
  // Time marks are stripped and blank lines dropped before counting, so lines meet scenes by order
  // and not by time.
  const lines = script
    .split(/\r?\n/)
    .map((line) => line.replace(/^【[^】]+】\s*/, '').trim())
    .filter(Boolean);
  // Lines beyond the last scene are ignored, and a scene without a line keeps its old one.
  return scenes.map((scene, at) => ({ ...scene, voiceoverLine: lines[at] ?? scene.voiceoverLine }));
}

const clock = (seconds: number) =>
  [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':');

export function addStoryboardScene(
  scenes: readonly EditedScene[],
  asset: Speaking,
): readonly EditedScene[] {
  // Gives back the very same array when it is full, so a caller can tell that nothing was added.
  if (scenes.length >= MOST_SCENES) return scenes;
  // The time is reckoned from the number of scenes, 9 seconds each, and not from their ranges:
  // after two scenes the new one gets '00:18-00:27'.
  const begins = scenes.length * 9;
  const narrated = asset.speechMode === 'VOICEOVER_NARRATION';
  return numbered([
    ...scenes,
    {
      durationRange: `${clock(begins)}-${clock(begins + 9)}`,
      overlayCaption: '关键实操节点展示',
      speechMode: narrated ? 'VOICEOVER' : 'DIALOGUE',
      visualDirection: '补充关键业务画面与系统节点展示（无裁切清晰视口呈现）',
      voiceoverLine: narrated
        ? '口播：补充展示关键业务协同节点，每一步客观留痕。'
        : '业务负责人：“把这一步节点留痕清楚，后续协作就顺畅了。”',
    },
  ]);
}

export const removeStoryboardScene = (
  scenes: readonly EditedScene[],
  at: number,
): readonly EditedScene[] => numbered(scenes.filter((_scene, place) => place !== at));
