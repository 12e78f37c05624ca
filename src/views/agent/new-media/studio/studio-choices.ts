import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

type Source = NewMediaWorkspace | undefined;

export const productLineChoices = (workspace: Source) =>
  (workspace?.productLines ?? []).map(({ code, name }) => ({ label: name, value: code }));

/** For whom content is written unless somebody says otherwise */
export const USUAL_AUDIENCE = '5~20人销售与客户管理团队';

/** The first product line, with whom it is for */
export function defaultLine(workspace: Source, current: string) {
  const [line] = workspace?.productLines ?? [];
  return {
    productLineCode: line?.code ?? current,
    targetAudience: line?.defaultAudience || USUAL_AUDIENCE,
  };
}
