/*
 * Checks the wording of the build details when settings are blank or missing, and which notice
 * addresses are accepted.
 */
import { expect, it } from 'vitest';

import { buildVersionLine, readBuildInfo, thirdPartyNoticeUrl } from './build-info';

it('words the build, and what it does not know', () => {
  // The blank hash and the absent build time must read the same.
  const info = readBuildInfo({ APP_COMMIT_HASH: ' ', APP_VERSION: ' 2.0.10 ' });
  expect(info).toEqual({ buildTime: '暂不可用', commit: '暂不可用', version: '2.0.10' });
  expect(buildVersionLine({ ...info, commit: 'd397072cd' })).toBe(
    'CorvaneCRM 2.0.10 · 构建 d397072cd',
  );
});

// "//x" starts with a slash but would lead to another host, so it is refused like the foreign
// scheme.
it.each([
  [' /notices.html ', '/notices.html'],
  ['HTTPS://x.invalid/a', 'HTTPS://x.invalid/a'],
  ['//x', ''],
  ['ftp://x', ''],
  [undefined, ''],
])('takes the notice address %s as "%s"', (value, expected) => {
  expect(thirdPartyNoticeUrl(value)).toBe(expected);
});
