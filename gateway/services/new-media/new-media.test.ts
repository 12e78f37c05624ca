/*
 * Exercises the new-media endpoints through the registered services, as different members of
 * staff, and judges the outcome by status codes and by reading the workspace again. The expected
 * names and counts come from the seeded data, so a change to the seeds can break these tests
 * without any change in behaviour. Tests that write take `post` and `read` from the same `open`
 * call, so that both act on the same services.
 */
import { expect, it } from 'vitest';

import type { MediaAccount } from '../../../src/api/agent/new-media/accounts';
import type { NewMediaWorkspace } from '../../../src/api/agent/new-media/workspace';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { registerNewMedia } from '.';

const root = '/crm-agent/v1/assistant/new-media';

function open(who: keyof typeof staff) {
  const { as } = openServices([registerNewMedia]);
  const call = as(staff[who]);
  return {
    // `read` fetches anew at each call, which lets a test compare the workspace before and after a
    // write.
    post: (path: string, body: object = {}) => call('POST', `${root}/${path}`, body),
    read: async () => (await call('GET', `${root}/workspace`)).answer as NewMediaWorkspace,
  };
}

it('shows each user the same figures, and only what waits for them', async () => {
  // `Promise.all` keeps the order of the names, so reader, writer and approver are colleague,
  // sales and manager.
  const [reader, writer, approver] = await Promise.all(
    (['colleague', 'sales', 'manager'] as const).map((who) => open(who).read()),
  );
  expect(reader?.permissions).toEqual({
    canApprovePublish: false,
    canRevealSecrets: false,
    canWrite: false,
  });
  expect(reader?.unifiedTodos).toEqual([]);
  // Collected in a set because one category may have several to-dos; the writer's check is exact,
  // the approver's asks for one category among possibly more.
  const categories = (workspace?: NewMediaWorkspace) =>
    new Set(workspace?.unifiedTodos?.map(({ category }) => category));
  expect(categories(writer)).toEqual(new Set(['EXPLICIT_BOOKING_FOLLOWUP', 'PLAN_ATTENTION']));
  expect(categories(approver).has('CONTENT_REVIEW')).toBe(true);
  // Cards, plans and funnels add up.
  const { cohortFunnels = [], distributionPlans = [], roiSummary } = approver ?? {};
  // The last funnel is held against the sum over all plans, so it has to be the one that covers
  // everything. Were both lists missing, the sum would be 0 and the funnel's figure undefined, and
  // the check would fail rather than pass on nothing.
  const visits = distributionPlans.reduce((sum, plan) => sum + plan.validVisitsCount, 0);
  expect(cohortFunnels.at(-1)?.validVisits).toBe(visits);
  expect(cohortFunnels.at(-1)?.knownCostYuan).toBe(roiSummary?.totalSpent);
  // Searching the whole serialised answer catches these clear values in whichever field they turn
  // up.
  expect(JSON.stringify(approver)).not.toMatch(/13812346021|Ch-notes-2026/);
});

// The stranger's desk starts without options, engine or accounts, unlike the seeded one that the
// other tests rely on.
it('gives a tenant all built-in options with its first own one', async () => {
  const { post, read } = open('stranger');
  const before = await read();
  expect([before.dictOptions, before.videoEngineConfig, before.platformAccounts]).toEqual([
    [],
    undefined,
    [],
  ]);
  const option = {
    dictCategory: 'PRIMARY_ACTION',
    landingPagePath: '/start?intent=trial',
    optionLabel: '试用设备',
    sortOrder: 40,
    status: 'ACTIVE',
  };
  expect((await post('dict-options', { ...option, requestId: '1' })).status).toBe(200);
  // One write to an empty list gives 14 entries: the tenant's own option and the 13 built-in ones
  // that came with it.
  expect((await read()).dictOptions).toHaveLength(14);
  // The first write named no code, yet this one is refused for claiming CUSTOM_4, so that code
  // must be taken by then.
  const taken = { ...option, optionCode: 'CUSTOM_4', requestId: '2' };
  expect((await post('dict-options', taken)).status).toBe(409);
});

it('keeps nothing that a form has left out again', async () => {
  const { post, read } = open('manager');
  const { dictOptions = [], distributionPlans } = await read();
  // Option and plan are picked because they have a value to lose; with ones that were empty
  // already, the checks after the writes would prove nothing.
  const option = dictOptions.find(({ defaultCtaKeyword }) => defaultCtaKeyword);
  // The id stays in `rest`, so the write reaches the existing option, with just the description
  // and keyword missing.
  const { description: _description, defaultCtaKeyword: _keyword, ...rest } = option ?? {};
  await post('dict-options', { ...rest, requestId: '1' });
  const plan = distributionPlans.find(({ externalPostUrl }) => externalPostUrl);
  await post(`distribution-plans/${plan?.id}/release-stage`, {
    attendedDemosDelta: 0,
    closedDealsDelta: 0,
    manualReviewMinutes: 5,
    releaseStage: 'SUBMITTED',
    requestId: '2',
    validVisitsDelta: 0,
  });
  const after = await read();
  expect(after.dictOptions?.find(({ id }) => id === option?.id)).toMatchObject({
    defaultCtaKeyword: null,
  });
  // A cleared keyword reads as null, whereas the links of the plan are gone altogether, hence
  // undefined here.
  const receipt = after.distributionPlans.find(({ id }) => id === plan?.id);
  expect([receipt?.externalPostUrl, receipt?.externalDraftOrPostId]).toEqual([
    undefined,
    undefined,
  ]);
});

it('moves everything of a merged account, and fills the gaps of the kept one', async () => {
  const { post, read } = open('manager');
  // Looks the account up by name in a fresh workspace each time, so it shows whether an account is
  // still there after a merge.
  const named = async (name: string) =>
    (await read()).platformAccounts.find(({ accountName }) => accountName === name);
  const source = await named('质检笔记');
  const target = await named('质检笔记（旧）');
  const elsewhere = await named('老周讲检测');
  // The request id is built from the target, which gives the refused merge and the accepted one
  // different ids.
  const merge = (targetAccountId?: string) =>
    post(`accounts/${source?.id}/merge`, { requestId: `${targetAccountId}`, targetAccountId });
  // The refusal must leave the source as it was, since the next merge starts from the same account
  // and has to succeed.
  expect((await merge(elsewhere?.id)).status).toBe(409);
  const { answer } = await merge(target?.id);
  expect(answer).toMatchObject({ deletedSourceAccountId: source?.id, migratedPlansCount: 1 });
  expect(await named('质检笔记')).toBeUndefined();
  // Its own number stays, what it lacked is taken over.
  expect(await named('质检笔记（旧）')).toMatchObject({
    boundEmailMasked: 'x***@ch.example',
    boundMobileMasked: '186****4477',
    platformUid: 'zhijian_notes',
  } satisfies Partial<MediaAccount>);
  const kept = await named('厂长今天也在救火');
  const merged = { requestId: 'authorised', targetAccountId: kept?.id };
  // The expected grant comes from the read made before any merge, and the kept account must now
  // carry it.
  expect((await post(`accounts/${elsewhere?.id}/merge`, merged)).answer).toMatchObject({
    targetAccount: { oauthGrant: elsewhere?.oauthGrant },
  });
});
