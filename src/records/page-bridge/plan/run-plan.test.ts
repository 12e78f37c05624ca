/*
 * Runs whole plans through runUiActionPlan on a memory router and a fake surface, and checks both
 * the result and which calls reached the page. The mocks change one shared state object, as a real
 * form would, and each finished route change bumps the epoch, as the user's own clicks do. Calling
 * run twice under the same gate number is the same plan called again: usually the first call stops
 * to wait and the second confirms it. Since the runner remembers plans beyond a single test, the
 * number goes up before each test, and also inside a test that needs a second plan.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createMemoryHistory, createRouter } from 'vue-router';
import type { Router } from 'vue-router';

import type { UiActionStep } from '@/api/agent/ui-actions';

import type { AgentSurface, AgentSurfaceState } from '..';
import { agentTouchedSurfaces, bumpUiEpoch, registerAgentSurface } from '..';
import { runUiActionPlan } from '.';
import type { PlanRunOptions } from '.';

/**
 * vi.mock factories are moved above the imports, so what they hand out has to be made by
 * vi.hoisted to exist by then.
 */
const { ask } = vi.hoisted(() => ({ ask: vi.fn<() => Promise<boolean>>() }));
vi.mock('@/components/desktop/confirm', () => ({ ask }));
vi.mock('../field-highlight', () => ({ highlightAgentFields: vi.fn() }));
/**
 * Plays the storage that tabs share. It is not cleared between tests; the new gate number keeps
 * old entries from being found.
 */
const { kept } = vi.hoisted(() => ({ kept: new Map<string, object>() }));
vi.mock('./kept-runs', () => ({
  findKeptRun: ({ gateId }: { gateId: string }) => kept.get(gateId),
  // Called without a result, as when a save begins, this stores an entry whose result is
  // undefined, and the runner reads that as a save with an unknown end.
  keepRun: ({ gateId }: { gateId: string }, result: unknown) => void kept.set(gateId, { result }),
}));

const leads = '/sales/leads';
const hr = '/hr/employees';

let router: Router;
let state: AgentSurfaceState;
let surface: AgentSurface;
let removals: (() => void)[];
/**
 * Not reset in beforeEach: the runner keeps plans that began to save for good, so a number used
 * twice would bring back the answer of an earlier test.
 */
let gate = 0;

const save = vi.fn<NonNullable<AgentSurface['saveNewDraftRecord']>>();
const submit = vi.fn<NonNullable<AgentSurface['submitConfirmedAction']>>();
const fill = vi.fn<NonNullable<AgentSurface['fillFormDraft']>>();
const toolbar = vi.fn<NonNullable<AgentSurface['triggerToolbar']>>();

function register(more: Partial<AgentSurface> & { surfaceId: string }): AgentSurface {
  const next: AgentSurface = {
    // Reads the variable at each call, so every surface registered in a test shows the same form,
    // including later changes to it.
    getState: () => state,
    module: 'sales',
    routePath: leads,
    ...more,
  };
  removals.push(registerAgentSurface(next));
  return next;
}

beforeEach(async () => {
  // The plan's waits use setTimeout and performance.now, so both have to move with the fake clock
  // for a wait to end.
  vi.useFakeTimers();
  gate += 1;
  removals = [];
  state = {
    availableToolbarActions: [],
    dirtyDraft: false,
    drawerOpen: false,
    fieldMeta: [],
    filterFields: {},
    formFields: {},
    formMode: 'none',
    validationErrors: {},
  };
  // Opening the drawer really sets the form mode to create, because a save of a new draft checks
  // the mode. Other codes succeed and change nothing.
  toolbar.mockReset().mockImplementation((code) => {
    if (code === 'OPEN_CREATE_DRAWER')
      Object.assign(state, { drawerOpen: true, formMode: 'create' });
    return { ok: true };
  });
  fill.mockReset().mockReturnValue({ ok: true });
  // The current call is already counted when this runs, so the first save gives lead-1 and a
  // second one would give lead-2.
  save.mockReset().mockImplementation(() => ({
    domain: 'sales',
    entityType: 'lead',
    ok: true,
    recordId: `lead-${save.mock.calls.length}`,
  }));
  // Without a recordId the submission counts as executed but yields no receipt.
  submit.mockReset().mockReturnValue({ ok: true });
  ask.mockReset().mockResolvedValue(false);
  surface = register({
    applyQueryFilter: () => ({ ok: true }),
    fillFormDraft: fill,
    saveNewDraftRecord: save,
    submitConfirmedAction: submit,
    surfaceId: 'sales.leads',
    triggerToolbar: toolbar,
  });
  const component = { render: () => null };
  router = createRouter({
    history: createMemoryHistory(),
    routes: [leads, hr, '/overview', '/reports', '/settings/users'].map((path) => ({
      component,
      path,
    })),
  });
  // Bumps for the assistant's own navigations too, so the runner has to tell them from the user's.
  // A refused navigation or one to the same address leaves the epoch as it is.
  router.afterEach((to, from, failure) => {
    if (!failure && to.fullPath !== from.fullPath) bumpUiEpoch('manual_route');
  });
  await router.push(leads);
});

afterEach(() => {
  for (const remove of removals) remove();
  vi.useRealTimers();
});

/**
 * The step id defaults to the type, so two steps of one type in a plan share their id.
 */
const step = (actionType: string, more: Partial<UiActionStep> = {}): UiActionStep => ({
  actionType,
  stepId: actionType,
  ...more,
});
/**
 * Spaces and lower case are on purpose: the code has to arrive as OPEN_CREATE_DRAWER.
 */
const open = step('TRIGGER_TOOLBAR', { targetRef: ' open_create_drawer ' });
/**
 * ownerId is there to be dropped: the first test expects the form to be filled with the name
 * alone.
 */
const fillName = step('FILL_FORM_DRAFT', { params: { fields: { name: '云杉', ownerId: '7' } } });
const saveNew = step('SAVE_NEW_DRAFT_RECORD');
const submitForm = step('REQUEST_SUBMIT_CONFIRM');
const goTo = (routePath: string) => step('NAVIGATE_MENU', { routePath });

/**
 * Starts the plan, then runs the fake clock until no timer is left, so a wait of seconds takes no
 * real time.
 */
async function run(steps: UiActionStep[], more: Partial<PlanRunOptions> = {}) {
  const running = runUiActionPlan({
    approvalMode: 'AUTO_SAVE_DRAFTS',
    // Compares with the bare path, so '/overview?tab=1' is refused only if the query is cut off
    // before the grant is asked.
    canOpenRoute: (path) => path !== '/overview',
    confirmedByUser: false,
    currentRoutePath: () => router.currentRoute.value.path,
    navigateTo: (target) => router.push(target),
    plan: { actionToken: 'token', gateId: `gate-${gate}`, steps },
    ...more,
  });
  // A plan may fail while the clock is still being run, before anyone awaits it. The empty handler
  // keeps that from being reported as unhandled; the caller still gets the rejection from the
  // returned promise.
  running.catch(() => {});
  await vi.runAllTimersAsync();
  return running;
}
const confirmed = { confirmedByUser: true };

it('opens a form, fills it and saves it as a new record', async () => {
  const result = await run([open, fillName, saveNew]);
  expect(fill).toHaveBeenCalledWith({ name: '云杉' });
  // The save names no route and does not mention withdrawal, so the receipt falls back to the
  // page's own route and to withdrawable.
  expect(result).toMatchObject({
    createdDraftReceipt: {
      summary: '已在页面新建lead草稿',
      targetId: 'lead-1',
      targetRoute: leads,
      withdrawable: true,
    },
    overallStatus: 'EXECUTED',
    state: 'READY_FOR_RECEIPT',
    stepOutcomes: [
      { message: '已执行工具栏动作 OPEN_CREATE_DRAWER', routePath: leads },
      { message: '已填入并高亮字段：name' },
      { createdRecordId: 'lead-1' },
    ],
    summary: '已完成页面可视操控序列。',
  });
});

describe('what the bridge refuses', () => {
  it.each([
    ['an unknown type', step('RUN_SCRIPT'), 'REDLINE_BLOCKED'],
    ['a page that was not granted', goTo('/overview?tab=1'), 'REDLINE_BLOCKED'],
    ['an address outside', goTo('https://example.com'), 'REDLINE_BLOCKED'],
    ['a high-risk action', step('TRIGGER_TOOLBAR', { targetRef: ' delete ' }), 'REDLINE_BLOCKED'],
    ['an action without a name', step('TRIGGER_TOOLBAR'), 'REDLINE_BLOCKED'],
    ['a save without a new form', step('SAVE_NEW_DRAFT_RECORD'), 'VALIDATION_FAILED'],
    ['what the page does not offer', step('SELECT_ENTITY_REF'), 'VALIDATION_FAILED'],
  ])('%s ends the plan', async (_case, refused, status) => {
    // The refused step stands between one that works and one that must not be reached. The save is
    // confirmed beforehand, since without a new form it would otherwise stop to ask and never get
    // to the check of the form mode.
    const result = await run([step('APPLY_QUERY_FILTER'), refused, open], {
      approvalMode: 'AUTO_SAVE_DRAFTS',
      ...(refused.actionType === 'SAVE_NEW_DRAFT_RECORD' && confirmed),
    });
    expect(result.overallStatus).toBe(status);
    expect(result.stepOutcomes.map((outcome) => outcome.status)).toEqual(['EXECUTED', status]);
    expect(toolbar).not.toHaveBeenCalled();
  });

  it('acts on no page of staff or settings, but leaves it', async () => {
    await router.push('/settings/users');
    // This surface could take the fill, so the refusal comes from the page's address and not from
    // a missing form.
    register({ fillFormDraft: fill, routePath: hr, surfaceId: 'hr' });
    const { overallStatus, stepOutcomes } = await run([goTo(hr), fillName]);
    expect(overallStatus).toBe('REDLINE_BLOCKED');
    expect(stepOutcomes.map(({ routePath }) => routePath)).toEqual([hr, hr]);
    expect(fill).not.toHaveBeenCalled();
  });

  it('an opened form that is not there', async () => {
    // The toolbar claims success but the state stays without a form, and the step is judged by the
    // state.
    toolbar.mockReturnValue({ message: '已打开', ok: true });
    const { overallStatus, summary } = await run([open, fillName]);
    expect([overallStatus, summary]).toEqual([
      'VALIDATION_FAILED',
      '工具栏动作 OPEN_CREATE_DRAWER 未能执行。',
    ]);
  });
});

describe('the user confirms', () => {
  it.each([
    ['a draft on a new form', [open, saveNew], {}, false],
    ['a draft that always asks', [open, { ...saveNew, draftModeEligible: false }], {}, true],
    ['a save on another form', [saveNew], {}, true],
    ['every write', [open, saveNew], { approvalMode: 'CONFIRM_ALL_WRITES' } as const, true],
    ['a submission', [submitForm], {}, true],
  ])('%s', async (_case, steps, mode, asks) => {
    const { pendingConfirmStep, state: ended } = await run(steps, mode);
    expect(ended).toBe(asks ? 'AWAITING_USER_CONFIRM' : 'READY_FOR_RECEIPT');
    // Each plan that asks does so at its last step, so that is the one handed back as pending.
    expect(pendingConfirmStep).toEqual(asks ? steps.at(-1) : undefined);
    expect(save).toHaveBeenCalledTimes(asks ? 0 : 1);
  });

  it('once for the rest of the plan, which goes on where it stopped', async () => {
    // The first call stops at the third step. The confirmed one carries out the last three without
    // asking again, though two of them are submissions, and does not repeat the fill.
    const steps = [open, fillName, submitForm, saveNew, submitForm];
    const waiting = await run(steps);
    expect(waiting.summary).toBe('草稿已在当前页面就绪，请核对后确认提交。');
    expect(submit).not.toHaveBeenCalled();
    const done = await run(steps, confirmed);
    // All five outcomes are there: the two from before the stop are carried over into the final
    // result.
    expect(done.stepOutcomes.map(({ stepId }) => stepId)).toEqual(steps.map((one) => one.stepId));
    expect([fill, submit, save].map((called) => called.mock.calls.length)).toEqual([1, 2, 1]);
  });

  it('too late after closing the form: one outcome, no receipt, nothing submitted', async () => {
    const steps = [open, saveNew, submitForm];
    expect((await run(steps)).createdDraftReceipt?.targetId).toBe('lead-1');
    // The epoch no longer matches the one noted at the stop, so the confirmation is answered
    // without carrying out any step.
    bumpUiEpoch('manual_drawer_close');
    const result = await run(steps, confirmed);
    expect(result).toMatchObject({
      createdDraftReceipt: null,
      overallStatus: 'CANCELLED_EPOCH_CHANGED',
      stepOutcomes: [{ stepId: 'epoch-guard' }],
    });
    expect(submit).not.toHaveBeenCalled();
  });
});

describe('a record is saved once', () => {
  it('when a second view runs the plan again, at the same time or later', async () => {
    const steps = [open, saveNew];
    // The second call finds the plan running and awaits the same answer. Later calls get it from
    // the finished run, which is kept because it began to save.
    const [first, second] = await Promise.all([run(steps), run(steps)]);
    expect(second).toEqual(first);
    expect(await run(steps)).toEqual(first);
    expect(await run(steps, confirmed)).toEqual(first);
    expect(save).toHaveBeenCalledTimes(1);
  });

  it('when the plan still waits after it, and another one has had the page since', async () => {
    const steps = [open, saveNew, submitForm];
    const waiting = await run(steps);
    // Unconfirmed, the plan neither starts over nor goes on; it just repeats that it waits.
    expect(await run(steps)).toEqual(waiting);
    gate += 1;
    // Only one plan can wait for the user, so this one takes the place of the first, whose
    // confirmation then comes too late while its own still works.
    await run([submitForm]);
    gate -= 1;
    expect((await run(steps, confirmed)).overallStatus).toBe('CANCELLED_EPOCH_CHANGED');
    gate += 1;
    expect((await run([submitForm], confirmed)).overallStatus).toBe('EXECUTED');
    expect([save, submit].map((called) => called.mock.calls.length)).toEqual([1, 1]);
  });

  it('when nobody knows how the save ended', async () => {
    // The error leaves open whether anything was written, so the failed run is kept and later
    // calls get the same error instead of a new try.
    submit.mockRejectedValue(new Error('lost'));
    await run([submitForm]);
    await expect(run([submitForm], confirmed)).rejects.toThrow('lost');
    await expect(run([submitForm], confirmed)).rejects.toThrow('lost');
    await expect(run([submitForm])).rejects.toThrow('lost');
    expect(submit).toHaveBeenCalledTimes(1);
  });

  it('when another tab began to do so, whether it is known how that ended or not', async () => {
    const steps = [open, saveNew];
    // Begun elsewhere, end unknown: the plan is cancelled. With a result, as below, that result is
    // returned as it is.
    kept.set(`gate-${gate}`, {});
    expect((await run(steps)).overallStatus).toBe('CANCELLED_EPOCH_CHANGED');
    kept.set(`gate-${gate}`, { result: { overallStatus: 'EXECUTED' } });
    expect((await run(steps)).overallStatus).toBe('EXECUTED');
    expect(save).not.toHaveBeenCalled();
  });

  it('when another browser has carried out the plan meanwhile, confirmed or not', async () => {
    // Says no both before a save that needs no question and after the user's confirmation, so
    // neither may write.
    const isStillWanted = () => Promise.resolve(false);
    const unasked = await run([open, fillName, saveNew], { isStillWanted });
    expect(unasked.overallStatus).toBe('CANCELLED_EPOCH_CHANGED');
    gate += 1;
    await run([open, fillName, submitForm]);
    await run([open, fillName, submitForm], { ...confirmed, isStillWanted });
    expect(save).not.toHaveBeenCalled();
    expect(submit).not.toHaveBeenCalled();
  });

  it('while a plan that saved nothing starts over', async () => {
    const steps = [open, fillName, submitForm];
    await run(steps);
    // A run that never began to save is forgotten when it ends, so an unconfirmed call begins at
    // the first step again.
    await run(steps);
    expect(fill).toHaveBeenCalledTimes(2);
  });
});

describe('what the user typed', () => {
  // Runs after the outer beforeEach and so changes the fresh state: an open form with input in it.
  beforeEach(() => Object.assign(state, { dirtyDraft: true, formMode: 'edit' }));

  it('stays unless the user lets the assistant write over it', async () => {
    expect(await run([fillName])).toMatchObject({
      overallStatus: 'BLOCKED_DIRTY_DRAFT',
      stepOutcomes: [{ message: '用户选择保留当前手工草稿，未覆盖字段。' }],
    });
    expect(fill).not.toHaveBeenCalled();
    ask.mockResolvedValue(true);
    await run([fillName, fillName]);
    // The second fill finds the assistant's own draft.
    expect([fill, ask].map((called) => called.mock.calls.length)).toEqual([2, 2]);
    // Without this mark the same input counts as the user's again, which brings the third
    // question.
    agentTouchedSurfaces.delete(surface.surfaceId);
    await run([fillName]);
    expect(ask).toHaveBeenCalledTimes(3);
  });

  it('is not what the assistant itself has chosen in the form', async () => {
    // The form starts untouched; it is the selection below that makes it dirty, and the fill after
    // it must not ask about that.
    state.dirtyDraft = false;
    surface.selectEntityRef = () => {
      state.dirtyDraft = true;
      return { status: 'SELECTED' };
    };
    expect((await run([step('SELECT_ENTITY_REF'), fillName])).overallStatus).toBe('EXECUTED');
    expect(ask).not.toHaveBeenCalled();
  });

  it('keeps the page open when the router refused to leave it', async () => {
    // Lets the router go to the leads page only. The refused step reports the page that is still
    // open, and the step after it does not run.
    router.beforeEach((to) => to.path === leads);
    expect(await run([goTo('/settings/users'), open])).toMatchObject({
      overallStatus: 'BLOCKED_DIRTY_DRAFT',
      stepOutcomes: [{ routePath: leads }],
    });
    // The router also answers a push to the address already open with a failure, but that must not
    // count as a refusal.
    expect((await run([goTo(leads)])).overallStatus).toBe('EXECUTED');
  });
});

describe('a change made by hand', () => {
  it('cancels the step after it', async () => {
    // The fill itself still succeeds; the change is noticed before the save, whose place the third
    // outcome takes.
    fill.mockImplementation(() => {
      bumpUiEpoch('manual_drawer_close');
      return { ok: true };
    });
    const { overallStatus, stepOutcomes } = await run([open, fillName, saveNew]);
    expect([overallStatus, stepOutcomes.length]).toEqual(['CANCELLED_EPOCH_CHANGED', 3]);
    expect(save).not.toHaveBeenCalled();
  });

  // In the first case the user's navigation starts while the assistant's is under way, in the
  // second right after it has arrived. Either way the next step must not pull the user back.
  it.each([
    ['overtakes', async (go: () => Promise<unknown>) => Promise.all([go(), router.push(hr)])],
    ['follows', async (go: () => Promise<unknown>) => [await go(), void router.push(hr)]],
  ])('%s the page that the assistant opens', async (_case, both) => {
    const { overallStatus } = await run([goTo('/reports'), goTo(leads)], {
      // The first element is the outcome of the assistant's own push, which is what navigateTo has
      // to return.
      navigateTo: async (target) => (await both(() => router.push(target)))[0],
    });
    expect(overallStatus).toBe('CANCELLED_EPOCH_CHANGED');
    expect(router.currentRoute.value.path).toBe(hr);
  });

  it('is not what the steps of the plan change themselves', async () => {
    // Both route changes bump the epoch, so the plan has to take its own changes into account or
    // it would cancel itself.
    const { overallStatus } = await run([goTo('/settings/users?tab=1'), goTo(leads), open]);
    expect(overallStatus).toBe('EXECUTED');
  });
});

it('waits for a busy page, but not for ever', async () => {
  const start = performance.now();
  register({
    isBusy: () => performance.now() - start < 1000,
    surfaceId: 'reading',
    triggerToolbar: toolbar,
  });
  await run([step('TRIGGER_TOOLBAR', { targetRef: 'REFRESH', targetSurface: 'reading' })]);
  // The page is busy for 1000 ms and looked at every 40 ms, so the wait ends within one pause of
  // that.
  expect(performance.now() - start).toBeLessThan(1100);
  // Never gets ready: the wait gives up after 4500 ms and the step is tried all the same, which
  // makes the second toolbar call.
  register({ isBusy: () => true, surfaceId: 'stuck', triggerToolbar: toolbar });
  await run([step('TRIGGER_TOOLBAR', { targetRef: 'REFRESH', targetSurface: 'stuck' })]);
  expect(toolbar).toHaveBeenCalledTimes(2);
});

it.each([
  [
    'several',
    {
      candidates: Array.from({ length: 10 }, (_, id) => ({ id: `${id}`, label: '陈' })),
      status: 'AMBIGUOUS',
    },
    'AMBIGUOUS_ENTITY_CANDIDATES',
  ],
  ['none', { status: 'NOT_FOUND' }, 'VALIDATION_FAILED'],
  ['one', { selected: { id: '1', label: '陈' }, status: 'SELECTED' }, 'EXECUTED'],
] as const)('picks a related record among %s', async (_case, answer, status) => {
  const select = vi.fn(() => ({
    ...answer,
    candidates: 'candidates' in answer ? [...answer.candidates] : [],
  }));
  register({ selectEntityRef: select, surfaceId: 'picker' });
  const { overallStatus, stepOutcomes } = await run([
    step('SELECT_ENTITY_REF', {
      params: { field: 'owner', query: '陈', targetId: 7 },
      targetSurface: 'picker',
    }),
  ]);
  // The numeric id 7 reaches the surface as text.
  expect(select).toHaveBeenCalledWith('owner', '陈', '7');
  expect(overallStatus).toBe(status);
  if (status === 'AMBIGUOUS_ENTITY_CANDIDATES') {
    // Of the ten candidates only eight are listed. The ids 0 to 9 have one digit, so the pattern
    // would count each of them.
    expect(stepOutcomes[0]?.validationErrors?.owner?.match(/陈\(\d\)/g)).toHaveLength(8);
  }
});

it('takes a fill with an error text for a failed one', async () => {
  // The error text outweighs ok: true. The blank reason does not count as an error, so the summary
  // names only the name field.
  fill.mockReturnValue({ ok: true, validationErrors: { name: '客户名称必填。', reason: ' ' } });
  expect(await run([open, fillName])).toMatchObject({
    overallStatus: 'VALIDATION_FAILED',
    stepOutcomes: [{}, { validationErrors: { name: '客户名称必填。' } }],
    summary: '表单校验未通过：name(客户名称必填。)',
  });
});
