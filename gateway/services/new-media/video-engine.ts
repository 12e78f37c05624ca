/*
 * Registers the routes that save a tenant's video engine settings, probe its vendors and store its
 * documentary skill. All three work on the tenant's desk, where keys live in videoKeys, apart from
 * the engine settings. Saving therefore updates the two separately, and the answer is made from
 * the desk afterwards. The probe contacts no vendor: it reads which keys are present and notes the
 * result on the engine, if one has been saved.
 */
import type {
  DocumentarySkill,
  VideoEngineConfig,
  VideoEngineConfigWrite,
  VideoEngineProbe,
  VideoVendor,
} from '../../../src/api/agent/new-media/video-engine';
import { invalid } from '../../core/error';
import type { Gateway } from '../../core/types';
import { mediaApprovers, mediaPage, mediaRoot } from './media-access';
import { engineAnswer } from './media-answers';
import { mediaBook } from './media-book';
import type { MediaDesk } from './media-book';
import { seedEngine, seedSkill } from './seed/tenant-settings-seed';

/**
 * Saving settings and the skill is open to mediaApprovers, while the probe asks for mediaPage.
 */
export function registerVideoEngine(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<VideoEngineConfigWrite, undefined | VideoEngineConfig>(
    `${mediaRoot}/video-engine/config`,
    ({ body, tenantId }) => {
      const desk = book.deskOf(tenantId);
      // Runs before anything on the desk changes, so a refused form leaves keys and models as they
      // were. An absent or empty key passes, because it means that no new key was typed.
      if (body.plainSeedanceApiKey && body.plainSeedanceApiKey.length !== 36) {
        throw invalid(
          { plainSeedanceApiKey: '请填写 36 位密钥。' },
          '火山方舟密钥应为 36 位 UUID，请不要填写密钥名称。',
        );
      }
      keepKeys(desk, body);
      const { autoFallbackToGoogle, preferredChannel } = body;
      const { dashscopeModel, googleImageModel, googleVideoModel } = body;
      const { happyhorseModel, klingModel, seedanceModel } = body;
      const models = { dashscopeModel, googleImageModel, googleVideoModel };
      const domestic = { happyhorseModel, klingModel, seedanceModel };
      // Later spreads win over earlier ones. The first save starts from the seed with its probe
      // result emptied, as nothing has been probed yet; later saves keep the stored result until
      // the next probe.
      desk.engine = {
        ...(desk.engine ?? { ...seedEngine(), lastProbeStatus: null, lastProbeSummary: null }),
        ...models,
        ...domestic,
        autoFallbackToGoogle,
        preferredChannel,
      };
      return engineAnswer(desk);
    },
    mediaApprovers,
  );

  gateway.post<never, VideoEngineProbe>(
    `${mediaRoot}/video-engine/probe`,
    ({ tenantId }) => {
      const desk = book.deskOf(tenantId);
      const probe = probeOf(desk);
      // Without saved settings there is nowhere to keep the result, so it is only returned.
      // Creating an engine here would make the defaults look like the tenant's own choice.
      if (desk.engine) {
        desk.engine.lastProbeStatus = probe.overallStatus;
        desk.engine.lastProbeSummary = probe.dashscopeSummary;
      }
      return probe;
    },
    mediaPage,
  );

  gateway.post<Pick<DocumentarySkill, 'manifestJson' | 'skillMarkdown'>, DocumentarySkill>(
    `${mediaRoot}/agent-skills/documentary-video-producer`,
    ({ body: { manifestJson, skillMarkdown }, tenantId }) => {
      const desk = book.deskOf(tenantId);
      if (!isObject(manifestJson)) {
        throw invalid(
          { manifestJson: '不是有效的 JSON。' },
          'manifest.json 不是有效的 JSON，请核对括号与引号后再保存。',
        );
      }
      // A first edit builds on the seed skill, which keeps the code, storage place and mode that
      // the form does not send.
      const before = desk.skill ?? seedSkill();
      // Each save raises the last number: '1.2.0' becomes '1.2.1'. Missing parts are filled in, so
      // '2' becomes '2.0.1'.
      const [major = '1', minor = '0', patch = '0'] = before.version.split('.');
      const version = `${major}.${minor}.${Number(patch) + 1}`;
      desk.skill = { ...before, manifestJson, skillMarkdown, version };
      return desk.skill;
    },
    mediaApprovers,
  );
}

/**
 * Changes the desk's key record in place. A vendor with neither a clear flag nor a new key keeps
 * what it has.
 */
function keepKeys({ videoKeys }: MediaDesk, body: VideoEngineConfigWrite): void {
  // The Record type makes the compiler ask for an entry here as soon as VideoVendor gains a
  // member.
  const changes: Record<VideoVendor, [clear: boolean, key: string | undefined]> = {
    dashscope: [body.clearTenantDashscopeKey, body.plainDashscopeApiKey],
    google: [body.clearTenantGoogleKey, body.plainGoogleApiKey],
    kling: [body.clearTenantKlingKey, body.plainKlingApiKey],
    seedance: [body.clearTenantSeedanceKey, body.plainSeedanceApiKey],
  };
  for (const [vendor, [clear, key]] of Object.entries(changes)) {
    // Clearing comes before setting, so a form that asks for both ends up with the new key. The
    // other way round it would be lost.
    if (clear) delete videoKeys[vendor as VideoVendor];
    if (key) videoKeys[vendor as VideoVendor] = key;
  }
}

/** A vendor answers whoever has a key. */
function probeOf({ engine, videoKeys }: MediaDesk): VideoEngineProbe {
  const summary = (vendor: VideoVendor, name: string) =>
    videoKeys[vendor] ? `${name}响应正常` : `${name}未配置密钥`;
  // Overall readiness hangs on dashscope alone: with just a google key, googleReady is true and
  // the status is still DEGRADED.
  return {
    activePrimaryChannel: engine?.preferredChannel ?? 'ALI_BAILIAN_DOCUMENTARY',
    dashscopeReady: videoKeys.dashscope !== undefined,
    dashscopeSummary: summary('dashscope', '阿里百炼'),
    googleReady: videoKeys.google !== undefined,
    googleSummary: summary('google', 'Google '),
    klingReady: videoKeys.kling !== undefined,
    klingSummary: summary('kling', '可灵'),
    overallStatus: videoKeys.dashscope ? 'READY' : 'DEGRADED',
    seedanceSummary: summary('seedance', '火山方舟'),
  };
}

/**
 * Parsing alone is not enough, since texts such as 3 or null are valid JSON too. Those are
 * refused, while objects and arrays pass.
 */
function isObject(text: string): boolean {
  try {
    const value: unknown = JSON.parse(text);
    return typeof value === 'object' && value !== null;
  } catch {
    return false;
  }
}
