/*
 * Takes a sales record from a proposed plan to a started project. Showing it reads the preview,
 * the people and the record's existing projects together, and the proposal fills the plan unless
 * something was typed. Confirming sends the plan with the analysis id of the latest preview. Reads
 * and the write run in separate steps, so each has its own busy state and failure. While the
 * outcome of a start is open, confirming checks that request instead of sending another.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import type { ProjectDirectoryEntry } from '@/api/projects/projects';
import {
  getSalesOriginProgressApi,
  listSalesOriginDirectoryApi,
  previewSalesOriginProjectApi,
  startSalesOriginProjectApi,
} from '@/api/projects/sales-origin';
import type {
  LinkedProjectSource,
  SalesOriginPreview,
  SalesOriginStart,
} from '@/api/projects/sales-origin';
import { safeServerMessage } from '@/api/failures/request-error';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { copyContent, sameContent } from '@/shared/same-content';

import { keepInPage } from '../writes/request-keeper';
import { usePendingWrite } from '../writes/use-pending-write';
import type { Identified } from '../writes/use-pending-write';
import { useStep } from '../use-step';
import { carryDetails, emptyPlan, planContent, planFault, planOf, taskLines } from './project-plan';
import type { ProjectPlan } from './project-plan';

const OPEN_TEXT = '结果暂未确认。请使用原请求核对，避免重复建项目。';
const REFUSED_TEXT = '项目未完成，请关闭后重新预览并核对权限或原分析。';
/**
 * With the four characters of 跟进项目 behind it, a proposed name has at most 199.
 */
const LONGEST_NAME = 195;

/**
 * The request id is left out of the project because the pending write carries it beside the
 * content; the send function below puts it back where the service expects it.
 */
type Start = Omit<SalesOriginStart, 'project'> & {
  project: Omit<SalesOriginStart['project'], 'requestId'>;
};

export type LinkedProjectWork = ReturnType<typeof useLinkedProject>;

/**
 * Starts a project about one sales record. A start whose outcome is open waits for the record to be
 * opened again; what was typed stays until it is used.
 */
export function useLinkedProject(options: {
  onStarted: () => void;
  source: LinkedProjectSource;
  sourceName: () => string;
}) {
  const { source } = options;
  const open = ref(false);
  const ready = ref(false);
  const success = ref('');
  const analysisId = ref('');
  const people = shallowRef<readonly ProjectDirectoryEntry[]>([]);
  /** Names of the projects that the record has already */
  const started = shallowRef<readonly string[]>([]);
  const plan = reactive(emptyPlan());
  /** As the service proposed it */
  const proposed = shallowRef(emptyPlan());

  const reads = useStep({
    describe: (error) => safeServerMessage(error, '暂不能预览项目，请稍后重试。'),
  });
  const step = useStep({ describe: describeStart });
  const start = usePendingWrite<Identified<Start>, unknown>({
    describe: describeStart,
    kept: keepInPage(`linked-project ${source.type} ${source.id}`),
    onRefused: keepTyped,
    onSaved: finish,
    send: ({ project, requestId, ...write }) =>
      startSalesOriginProjectApi({ ...write, project: { ...project, requestId } }),
    step,
  });
  const { pending, unconfirmed } = start;

  // A request kept from before is shown as it was sent. It counts as the proposal too, so it does
  // not pass for something typed.
  if (pending.value) fill(planOf(pending.value));
  // Has to run synchronously: fill sets the lines and then the details, and a later run would
  // carry the new details over by the old lines and empty some of them.
  watch(
    () => taskLines(plan.tasks),
    (lines, before) => {
      // The lines are a new array on each run, so they are compared by content; an added blank
      // line moves no details.
      if (!sameContent(lines, before)) plan.details = carryDetails(lines, before, plan.details);
    },
    { flush: 'sync' },
  );
  useUnsavedSection(() => !unconfirmed.value && isTyped());

  return {
    analysisId,
    busy: computed(() => reads.busy.value || step.busy.value),
    check: start.check,
    close,
    confirm,
    fault: computed(() => planFault(plan)),
    look,
    open,
    people,
    plan,
    previewFailure: reads.failure,
    ready,
    saving: step.busy,
    show,
    started,
    success,
    unconfirmed,
    warning: computed(() => step.failure.value || (unconfirmed.value ? OPEN_TEXT : '')),
  };

  function fill(next: ProjectPlan) {
    // The lines first, which would else give their details away.
    plan.tasks = next.tasks;
    // Copied separately for the plan and the proposal, so that typing into a task's details cannot
    // change what isTyped compares with.
    Object.assign(plan, copyContent(next));
    proposed.value = copyContent(next);
  }

  function isTyped(): boolean {
    return !sameContent(copyContent({ ...plan }), proposed.value);
  }

  function close() {
    // Only a running write holds it open; a read does not.
    if (!step.busy.value) open.value = false;
  }

  function show(): void {
    if (reads.busy.value || step.busy.value) return;
    open.value = true;
    success.value = '';
    // While a request is open, the plan has to go on showing what was sent, so no new proposal is
    // read.
    if (!unconfirmed.value) void look();
  }

  /** Reads what the service proposes now; it takes the place of nothing that was typed. */
  async function look(): Promise<void> {
    ready.value = false;
    await reads.start(async (isCurrent) => {
      // The existing projects only serve to warn of a name used twice, so failing to read them
      // gives an empty list. If one of the other two fails, ready stays false and nothing can be
      // confirmed.
      const [preview, found, progress] = await Promise.all([
        previewSalesOriginProjectApi(source),
        listSalesOriginDirectoryApi(),
        getSalesOriginProgressApi(source).catch(() => []),
      ]);
      if (!isCurrent()) return;
      analysisId.value = preview.analysisId || '';
      people.value = found;
      started.value = progress.map(({ projectName }) => projectName);
      // The analysis id above is renewed even where the typed plan stays, so the same words go out
      // on the newest analysis.
      if (!isTyped()) fill(proposedPlan(preview));
      ready.value = true;
    });
  }

  /** What was refused can be sent again, on the newest analysis. */
  function keepTyped() {
    // Measured against an empty proposal, the refused plan counts as typed, and so look leaves it
    // in place.
    proposed.value = emptyPlan();
    void look();
  }

  function proposedPlan({
    projectDescription,
    taskTitles,
    tasks,
  }: SalesOriginPreview): ProjectPlan {
    // Goals are matched to titles by index, which only holds for lists of equal length: with three
    // titles and two tasks, all goals stay empty.
    const goals = tasks?.length === taskTitles.length ? tasks : [];
    return {
      description: projectDescription || '',
      details: taskTitles.map((_, index) => ({ due: '', goal: goals[index]?.goal ?? '' })),
      name: `${options.sourceName().slice(0, LONGEST_NAME)}跟进项目`,
      ownerUserId: '',
      tasks: taskTitles.join('\n'),
    };
  }

  async function confirm(): Promise<void> {
    if (unconfirmed.value) return start.check();
    if (!ready.value || planFault(plan)) return;
    await start.submit({
      ...planContent(plan),
      analysisId: analysisId.value,
      confirmed: true,
      source,
    });
  }

  function finish() {
    open.value = false;
    // Plan and proposal become equal again, so nothing counts as unsaved and the next preview may
    // fill the plan.
    fill(emptyPlan());
    success.value = '已建立项目和初始跟进任务，可前往项目列表查看。';
    options.onStarted();
  }
}

function describeStart(error: unknown): string {
  // Without a definite status the start may have gone through, so the user is told to check the
  // request rather than that it failed.
  return definiteFailureStatus(error) === undefined
    ? OPEN_TEXT
    : safeServerMessage(error, REFUSED_TEXT);
}
