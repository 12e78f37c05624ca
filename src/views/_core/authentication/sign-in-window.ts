const WIDTH = 480;
const HEIGHT = 680;

/** A window of its own for the sign-in platform; none where the browser does not let it open. */
export function openSignInWindow(): undefined | Window {
  const left = Math.round(window.screenX + (window.outerWidth - WIDTH) / 2);
  const top = Math.round(window.screenY + (window.outerHeight - HEIGHT) / 2);
  const size = `popup,width=${WIDTH},height=${HEIGHT},left=${left},top=${top}`;
  const opened = window.open('', 'corvane-crm-sign-in', size);
  // A web view without further windows answers with the page itself.
  if (!opened || opened === window) return undefined;
  try {
    opened.document.title = '登录';
    opened.document.body.textContent = '正在前往统一认证平台…';
  } catch {
    // Still open from before, at the platform.
  }
  opened.focus();
  return opened;
}
