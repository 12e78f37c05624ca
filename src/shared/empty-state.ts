export type EmptyStateKind = 'no-data' | 'no-match' | 'no-permission' | 'out-of-scope';

export interface EmptyStateModel {
  description: string;
  kind: EmptyStateKind;
  /** Conditions or the data scope narrowed the result, so a total belongs beside it. */
  showsTotal: boolean;
  title: string;
}

/** One message of a desktop record page. */
export interface PageFeedback {
  /** The way on, for one that also shows above the page */
  action?: { label: string; run: () => unknown };
  key: string;
  message: string;
  /** Also shown above the page; errors always are. */
  top?: boolean;
  type: 'error' | 'info' | 'success' | 'warning';
}

export const LOADING_TEXT = '正在加载…';
export const LOAD_INCOMPLETE_TEXT = '加载未完成';
export const RETRY_TEXT = '重试';
export const NO_PERMISSION_TITLE = '您没有查看该内容的权限';

const DEFAULT_SUBJECT = '记录';

/** Why a list shows nothing. Any unknown kind reads as `no-data`. */
export function describeEmptyState(
  kind: unknown,
  subject = DEFAULT_SUBJECT,
  options: { description?: string } = {},
): EmptyStateModel {
  const description = options.description?.trim() ?? '';
  switch (kind) {
    case 'no-match':
      return {
        description,
        kind,
        showsTotal: true,
        title: `没有符合条件的${subject}，请调整查询条件`,
      };
    case 'no-permission':
      return {
        description: description || '如需开通请联系租户管理员。',
        kind,
        showsTotal: false,
        title: NO_PERMISSION_TITLE,
      };
    case 'out-of-scope':
      return {
        description:
          description || '数据范围由您的角色决定：本人、本部门（部门经理）或本租户（租户管理员）。',
        kind,
        showsTotal: true,
        title: `当前数据范围内没有${subject}`,
      };
    default:
      return { description, kind: 'no-data', showsTotal: false, title: `还没有${subject}` };
  }
}

/** The same in one line, for tables and small panels. */
export function emptyStateText(kind: unknown = 'no-data', subject = DEFAULT_SUBJECT): string {
  switch (kind) {
    case 'no-match':
      return `暂无匹配${subject}，请调整查询条件`;
    case 'no-permission':
      return `您无权查看${subject}，或不在已授权的数据范围内；如需访问请联系管理员`;
    case 'out-of-scope':
      return `当前数据范围内没有${subject}`;
    default:
      return `暂无${subject}`;
  }
}

export function isTopFeedback(entry: Pick<PageFeedback, 'top' | 'type'>): boolean {
  return entry.type === 'error' || entry.top === true;
}
