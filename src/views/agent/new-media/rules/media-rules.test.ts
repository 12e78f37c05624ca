/*
 * Checks the rules of the workbench as plain functions, without a page or a gateway. Most cases
 * sit at an edge: empty and null input, a size just below a unit, an archived option, a name that
 * is really an id. The small builders inside the tests fill in valid defaults, so that each case
 * states only the fields it is about.
 */
import { expect, it } from 'vitest';

import { presetDictOptions } from '@/api/agent/new-media/dict-presets';
import type { DictOption } from '@/api/agent/new-media/dict-options';

import {
  activeOptions,
  findOption,
  isPaidAdEngine,
  landingPathOf,
  optionDetail,
} from './dict-options';
import { formatFileSize, materialOptionLabel } from './materials';
import { accountHealth, planStatus } from './media-labels';
import { outsideAddress } from './outside-address';
import { displayPersonName, ownerDisplayName } from './person-name';
import { formatPlatformNames, targetPlatformOptions } from './platforms';

const uuid = '0f1e2d3c-4b5a-6978-8796-a5b4c3d2e1f0';

/**
 * An active action of the tenant; `own` is spread last and therefore overrides any default.
 */
const option = (own: Partial<DictOption>): DictOption => ({
  dictCategory: 'PRIMARY_ACTION',
  id: '1',
  optionCode: 'TRIAL',
  optionLabel: '寄样检测',
  sortOrder: 10,
  status: 'ACTIVE',
  systemPreset: false,
  updatedAt: '',
  ...own,
});

// The part before the slash and surrounding blanks are dropped. An id is no name, whether it has
// dashes or not and in either case, so nothing is shown for it.
it.each([
  ['sales@/运营主管', '运营主管'],
  [' 林若溪 ', '林若溪'],
  [uuid, ''],
  [`sales@/${uuid.replaceAll('-', '').toUpperCase()}`, ''],
  [null, ''],
])('a person called %s is shown as %s', (name, shown) => {
  expect(displayPersonName(name)).toBe(shown);
});

it('names who is responsible, never by an id', () => {
  // The real name is an id here, which forces the fallback to the username.
  const user = { realName: uuid, userId: '2001', username: 'linruoxi' };
  const owner = (name?: string, id?: string) => ownerDisplayName(user, { id, name });
  expect(owner('周明哲', '2004')).toBe('周明哲');
  // With no name given, the user is responsible; an id in place of the name is resolved if it
  // comes with the user's own id.
  expect([owner(), owner(uuid, '2001')]).toEqual(['linruoxi', 'linruoxi']);
  // An id that is not the user's cannot be resolved, and an empty name means that nobody is
  // assigned, unlike no name at all.
  expect([owner(uuid, uuid), owner('')]).toEqual(['待指定负责人', '待指定负责人']);
});

it('uses the built-in options until the tenant has one of its own', () => {
  expect(activeOptions({ dictOptions: [] }, 'PRIMARY_ACTION')).toHaveLength(3);
  expect(presetDictOptions).toHaveLength(13);
  const own = { dictOptions: [option({ status: 'ARCHIVED' })] };
  // The tenant's one option is an archived action, yet it already replaces the built-in options of
  // this category, too.
  expect(activeOptions(own, 'PROBLEM_SOURCE')).toEqual([]);
  expect(activeOptions(own, 'PRIMARY_ACTION')).toEqual([]);
  // A record that uses an archived one goes on showing it.
  expect(activeOptions(own, 'PRIMARY_ACTION', 'TRIAL')).toEqual(own.dictOptions);
  expect(findOption(own, 'PRIMARY_ACTION', '')).toBeUndefined();
});

// In turn: the option's own path, an empty path that ends at the general default, and a null path
// for which the code has a fixed one.
it.each([
  ['TRIAL', '/start?intent=trial', '/start?intent=trial'],
  ['TRIAL', '', '/start?intent=book_10min_demo'],
  ['WATCH_DEMO', null, '/start?intent=watch_demo'],
])('the action %s with the path %s leads to %s', (optionCode, landingPagePath, path) => {
  const dictOptions = [option({ landingPagePath, optionCode })];
  expect(landingPathOf({ dictOptions }, optionCode)).toBe(path);
});

it('knows paid content by its behaviour, whatever it is called', () => {
  const dictOptions = [
    option({ baseBehavior: 'PAID_AD', dictCategory: 'CONTENT_ENGINE_TYPE', optionCode: 'FEED' }),
  ];
  // FEED is paid through its behaviour, PAID_AD through the code alone though no option has it;
  // the other two match nothing.
  const paid = ['FEED', 'PAID_AD', 'ORGANIC', ''].map((code) =>
    isPaidAdEngine({ dictOptions }, code),
  );
  expect(paid).toEqual([true, true, false, false]);
  expect(optionDetail(option({ defaultCtaKeyword: '打样', landingPagePath: '/a' }))).toBe(
    '落地页：/a · 暗号「打样」',
  );
});

// One byte below 1 MB still counts in KB and rounds up to 1024, since 1,048,575 / 1024 is just
// under that.
it.each([
  [0, '0 KB'],
  [10, '1 KB'],
  [1_048_575, '1024 KB'],
  [1_048_576, '1.0 MB'],
  [Number.NaN, '0 KB'],
])('%d bytes are %s', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text);
});

it('names a material by its role without the explanation', () => {
  const material = { fileSizeBytes: 2_097_152, materialType: 'VIDEO' as const, title: '录屏' };
  // Without a source the built-in options apply. The role comes from the option's label, cut at
  // its bracket, and not from the shorter fixed text; 2,097,152 bytes are exactly two MB.
  expect(materialOptionLabel(undefined, { ...material, usageRole: 'B_ROLL_FOOTAGE' })).toBe(
    '录屏/视频 · 录屏（办公实拍空镜，2.0 MB）',
  );
});

it('offers each platform once, the advertising ones last', () => {
  // The advertising platform comes first on purpose, so that its last place in the result is due
  // to sorting. The entry with a blank code must disappear.
  const catalogue = [
    { category: 'AD', code: 'OCEAN_ENGINE', name: '巨量引擎' },
    { category: 'CONTENT', code: 'BAIJIAHAO', name: '百家号' },
    { category: 'CONTENT', code: ' ', name: '空' },
  ];
  // The two in the middle are not in the catalogue: the function adds them behind the content
  // platforms.
  expect(targetPlatformOptions(catalogue).map(({ value }) => value)).toEqual([
    'BAIJIAHAO',
    'TAOBAO_GUANG',
    'OFFICIAL_WEBSITE',
    'OCEAN_ENGINE',
  ]);
  // DOUYIN gets its name without being in the catalogue, while a code that nobody knows is shown
  // as it is.
  expect(formatPlatformNames(catalogue, ['BAIJIAHAO', 'DOUYIN', 'NEW'])).toBe('百家号、抖音、NEW');
  expect(formatPlatformNames(catalogue, [])).toBe('通用多平台');
});

it('tells the state that counts first', () => {
  const health = (
    lifecycleStatus: 'ACTIVE' | 'SUSPENDED' | 'WARNING',
    ...healthWarnings: string[]
  ) => accountHealth({ healthWarnings, lifecycleStatus }).label;
  // The first two carry the same warning, so only the suspension makes the difference between
  // them.
  expect([health('SUSPENDED', '重复'), health('ACTIVE', '重复'), health('ACTIVE')]).toEqual([
    '暂停使用',
    '需关注提醒',
    '正常在用',
  ]);
  const plan = {
    circuitBreakerTriggered: false,
    releaseStage: 'PUBLIC_VISIBLE',
    spentAmount: '300.00',
    status: 'ACTIVE',
    totalBudget: '3000.00',
  } as const;
  // Paused by status alone, with the circuit breaker still off: either sign is enough to show the
  // plan as stopped.
  const paused = { ...plan, status: 'PAUSED_OVER_BUDGET' } as const;
  expect(planStatus(plan).label).toBe('公开可见');
  expect(planStatus({ ...plan, circuitBreakerTriggered: true }).label).toBe('超日限已暂停');
  expect(planStatus(paused).label).toBe('超日限已暂停');
  // The same pause is worded differently once the spending reaches the total.
  expect(planStatus({ ...paused, spentAmount: '3000.00' }).label).toBe('总预算已用完');
});

// Only a complete web address is passed on; another scheme, a bare host name and an empty text all
// give undefined.
it.each([
  ['https://www.douyin.com/user/1', 'https://www.douyin.com/user/1'],
  ['javascript:alert(1)', undefined],
  ['www.douyin.com', undefined],
  ['', undefined],
])('the typed address %s leads to %s', (typed, address) => {
  expect(outsideAddress(typed)).toBe(address);
});
