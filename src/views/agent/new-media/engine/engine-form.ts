/*
 * Translates the video engine configuration between what is stored, what the form holds and what
 * is written, and words the state of keys and channels for display. storedEngine gives the form
 * its stored values without keys, and engineWrite turns the form into a request that leaves blank
 * texts out. The remaining functions derive texts and tones from the configuration or a probe.
 * Nothing here keeps state.
 */
import { filledTexts } from '@/api/agent/new-media/media-request';
import type {
  VideoChannel,
  VideoEngineConfig,
  VideoEngineConfigWrite,
  VideoEngineProbe,
} from '@/api/agent/new-media/video-engine';
import type { SemanticTone } from '@/shared/crm-enum';

/**
 * The form fields that hold typed keys. The names must equal those in emptyEngineForm; as const
 * keeps them as literals, so they can index the form.
 */
export const ENGINE_SECRETS = [
  'plainDashscopeApiKey',
  'plainGoogleApiKey',
  'plainKlingApiKey',
  'plainSeedanceApiKey',
] as const;

/**
 * Defaults of an empty form. storedEngine falls back on three of them where the stored name is
 * blank.
 */
const MODELS = {
  dashscopeModel: 'wan2.7-r2v',
  googleImageModel: 'gemini-3.1-flash-image',
  googleVideoModel: 'gemini-omni-1.2-flash',
  happyhorseModel: 'happyhorse-1.1-r2v',
  klingModel: 'kling/kling-v4-video-generation',
  seedanceModel: 'doubao-seedance-2-5-flash-261115',
};

/**
 * A function, so that each form gets an object of its own.
 */
export const emptyEngineForm = () => ({
  ...MODELS,
  autoFallbackToGoogle: false,
  plainDashscopeApiKey: '',
  plainGoogleApiKey: '',
  plainKlingApiKey: '',
  plainSeedanceApiKey: '',
  preferredChannel: 'ALI_BAILIAN_DOCUMENTARY' as VideoChannel,
  reason: '更新新媒体专用视频大模型通道配置',
});

export type VideoEngineForm = ReturnType<typeof emptyEngineForm>;

/** What the tenant has stored; keys are never among it. */
export function storedEngine(
  config: null | undefined | VideoEngineConfig,
): Partial<VideoEngineForm> {
  // Without a configuration nothing is laid over the defaults.
  if (!config) return {};
  // Dashscope, HappyHorse and Kling use ||, so even an empty stored name becomes the default. The
  // Google and Seedance models use ?? with an empty string, so an unset one shows as blank instead
  // of looking like a stored choice.
  return {
    autoFallbackToGoogle: config.autoFallbackToGoogle,
    dashscopeModel: config.dashscopeModel || MODELS.dashscopeModel,
    googleImageModel: config.googleImageModel ?? '',
    googleVideoModel: config.googleVideoModel ?? '',
    happyhorseModel: config.happyhorseModel || MODELS.happyhorseModel,
    klingModel: config.klingModel || MODELS.klingModel,
    preferredChannel: config.preferredChannel,
    seedanceModel: config.seedanceModel ?? '',
  };
}

export function engineWrite(form: VideoEngineForm): Omit<VideoEngineConfigWrite, 'requestId'> {
  // Once the switch and the channel are taken out, only strings remain, as filledTexts expects. It
  // trims them and drops blank ones: ' g ' is written as 'g', while ' ' is left out.
  const { autoFallbackToGoogle, preferredChannel, ...texts } = form;
  // The clear flags are fixed to false, so saving this form does not ask for a stored key to be
  // removed. An empty key field is simply absent from the request.
  return {
    autoFallbackToGoogle,
    clearTenantDashscopeKey: false,
    clearTenantGoogleKey: false,
    clearTenantKlingKey: false,
    clearTenantSeedanceKey: false,
    preferredChannel,
    ...filledTexts(texts),
  };
}

/**
 * One vendor's row; masked holds a dash where there is no masked key to show.
 */
interface KeyLine {
  label: string;
  masked: string;
  text: string;
  tone: SemanticTone;
}

/** Which vendors can be used, and with whose key */
export function keyLines(config: null | undefined | VideoEngineConfig): KeyLine[] {
  // Also serves the Kling row: with this key in place, a Kling key that is not configured is
  // worded as replaceable by the Bailian gateway, in the info tone.
  const bailian = config?.dashscopeKeyConfigured ?? false;
  const line = (
    label: string,
    key: { configured?: boolean; masked?: null | string; source?: null | string },
    wording: { none?: string; ready?: string; tone?: SemanticTone; without?: SemanticTone } = {},
  ): KeyLine => {
    // A wording passed as undefined counts as not given. The Kling row relies on this when Bailian
    // has no key either: none is undefined and becomes 未配置.
    const { none = '未配置', ready = '运行环境密钥已就绪', tone = 'success' } = wording;
    // The text looks at the source before the configured flag, while the tone looks at the flag
    // alone. A configured Seedance key from TENANT_VAULT thus reads 租户加密保险箱 in the info tone, and
    // one from elsewhere reads 运行环境密钥已就绪.
    return {
      label,
      masked: key.masked || '-',
      text: key.source === 'TENANT_VAULT' ? '租户加密保险箱' : key.configured ? ready : none,
      tone: key.configured ? tone : (wording.without ?? 'neutral'),
    };
  };
  return [
    line('Google 视频模型密钥', {
      configured: config?.googleKeyConfigured,
      masked: config?.googleKeyMasked,
      source: config?.googleKeySource,
    }),
    line('阿里百炼密钥（Wan 2.7 / HappyHorse 1.1）', {
      configured: bailian,
      masked: config?.dashscopeKeyMasked,
      source: config?.dashscopeKeySource,
    }),
    line(
      '快手可灵 Kling 密钥（评估替代商汤 Seko）',
      {
        configured: config?.klingKeyConfigured,
        masked: config?.klingKeyMasked,
        source: config?.klingKeySource,
      },
      {
        none: bailian ? '可复用百炼 Kling 网关' : undefined,
        ready: '官方可灵密钥已就绪',
        without: bailian ? 'info' : undefined,
      },
    ),
    line(
      '火山方舟 Seedance 密钥',
      {
        configured: config?.seedanceKeyConfigured,
        masked: config?.seedanceKeyMasked,
        source: config?.seedanceKeySource,
      },
      { tone: 'info' },
    ),
  ];
}

/** What the last test of the channels has shown, that of this visit before the stored one */
export function probeNotice(
  config: null | undefined | VideoEngineConfig,
  probe: undefined | VideoEngineProbe,
) {
  // A stored status without a summary is not enough for a notice.
  if (!probe && !config?.lastProbeSummary) return undefined;
  const summaries = [
    probe?.googleSummary,
    probe?.dashscopeSummary,
    probe?.klingSummary,
    probe?.seedanceSummary,
  ];
  // Blank summaries are dropped before joining, so no separator stands alone: '无法连接', undefined,
  // '余额不足' and '' become '无法连接 ｜ 余额不足'. The status is that of the probe, else the stored one, else
  // READY.
  return {
    description: probe
      ? summaries.filter(Boolean).join(' ｜ ')
      : (config?.lastProbeSummary ?? undefined),
    message: `最新连通性实测：${probe?.overallStatus || config?.lastProbeStatus || 'READY'}`,
    type: probe && !probe.googleReady ? ('warning' as const) : ('success' as const),
  };
}

export function probeText(probe: VideoEngineProbe): string {
  // A ready channel reads 已就绪 even if it has a summary; otherwise its summary is shown, or 待检查
  // where that is blank. Google is passed no summary and so reads 待检查 whenever it is not ready.
  const state = (ready: boolean, summary?: null | string) =>
    ready ? '已就绪' : summary || '待检查';
  return `视频引擎连通性实测完成：当前激活通道 ${probe.activePrimaryChannel}（Google：${state(probe.googleReady)}；阿里百炼：${state(probe.dashscopeReady, probe.dashscopeSummary)}；可灵：${state(probe.klingReady, probe.klingSummary)}）。`;
}
