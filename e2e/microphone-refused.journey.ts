/*
 * Starts the browser with a microphone that the page is refused, then checks that recording is
 * answered with an explanation and can be tried again.
 */
import { testLaunch } from '../scripts/find-browser.mjs';
import { expect, test } from './fixtures';
import { microphone, recordCall } from './microphone';
import { button } from './questions';

test.use({ launchOptions: testLaunch(microphone({ allowed: false })) });

test('without leave to use the microphone the page says what to do', async ({ page, signIn }) => {
  await signIn('sales');
  await recordCall(page, '长沙岳麓生物科技有限公司');
  await expect(page.getByText(/^麦克风访问未获允许。/)).toBeVisible();
  await expect(button(page, '录制沟通音频（最多10分钟）')).toBeEnabled();
});
