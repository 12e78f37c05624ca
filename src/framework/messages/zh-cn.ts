/**
 * The Chinese texts; `Messages` takes its keys from them, with plain strings as values, so
 * translations differ only in wording.
 */
export const zhCn = {
  authentication: {
    loginAgainSubTitle: '您的登录状态已过期，请重新登录以继续。',
    loginAgainTitle: '重新登录',
    signedOutElsewhere: '您已在其他标签页退出登录，请重新登录以继续。',
    loginSuccess: '登录成功',
    loginSuccessDesc: '欢迎回来',
  },
  page: {
    auth: { login: '登录', profile: '我的设置' },
    dashboard: { analytics: '分析页', title: '概览', workspace: '工作台' },
  },
};

export type Messages = typeof zhCn;
