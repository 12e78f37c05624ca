/*
 * Runs the work on monthly targets: a drawer to create or edit one, its history, and archiving.
 * `act` receives the chosen row and leads to one of these, remembering the row because the drawer
 * can reread a target only through the list of its month. Faults are computed all along but handed
 * out only after the first `save`. Writes carry the `updatedAt` last seen as the expected version,
 * and all of them go through the shared `work`.
 */
import { computed, ref } from 'vue';
import type { Ref } from 'vue';

import {
  archiveBiTargetApi,
  getBiTargetHistoryApi,
  listBiTargetsApi,
  saveBiTargetApi,
} from '@/api/bi/bi-analytics';
import type {
  BiMonthlyTarget,
  BiTargetHistoryEntry,
  BiTargetScope,
  BiTargetWrite,
} from '@/api/bi/bi-analytics';
import { formatBiMoney, isBiMoneyMetric } from '@/api/bi/bi-format';
import { isTargetFor, targetFaults } from '@/api/bi/target-rules';
import { ask } from '@/components/desktop/confirm';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useDataScope } from '@/records/data-scope';
import type { AssignmentMembers } from '@/records/sales';
import { KnownReason, TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';
import { useRecordLook } from '@/records/desktop/use-record-look';
import { sameDecimal } from '@/shared/display-format';

import type { BiConditions } from './cockpit-conditions';

export interface TargetForm {
  currency: string;
  metric: string;
  month: string;
  reason: string;
  scopeId: string;
  scopeType: BiTargetScope;
  value: string;
}

const FAULT = '目标需非负金额（最多两位小数）、合法对象；修改需说明原因。';

/**
 * Told both while a new target is being filled in and after a lost answer, when the one found has
 * another value.
 */
const toldAsTaken = ({ targetValue }: BiMonthlyTarget) =>
  `该对象当月已有目标 ${formatBiMoney(targetValue)}，请关闭后编辑原目标。`;

/** The monthly targets of the shown month: set, changed, archived, and what became of them. */
export function useMonthTargets(options: {
  conditions: Readonly<BiConditions>;
  /** The targets in the list */
  listed: () => readonly BiMonthlyTarget[];
  mayManage: Readonly<Ref<boolean>>;
  people: AssignmentMembers;
  work: PageWork;
}) {
  const { conditions, mayManage, people, work } = options;
  const { departments } = useDataScope();

  const drawer = useRecordDrawer<BiMonthlyTarget, TargetForm>({
    emptyForm: () => ({
      currency: 'CNY',
      metric: 'CONTRACT_AMOUNT',
      month: conditions.month,
      reason: '',
      scopeId: '',
      scopeType: 'COMPANY',
      value: '',
    }),
    findSame,
    // The reason starts blank on each edit, since it explains the coming change and is not part of
    // the stored target.
    formOf: ({ targetMonth: month, targetValue: value, ...target }) => ({
      currency: target.currency,
      metric: target.metric,
      month,
      reason: '',
      scopeId: target.scopeId,
      scopeType: target.scopeType,
      value,
    }),
    // A performance metric that is not about money cannot be a target here, so the contract amount
    // takes its place. The scope id is the tenant's, which fits the scope type COMPANY of the
    // empty form.
    given: () => ({
      currency: conditions.query.currency,
      metric: isBiMoneyMetric(conditions.performanceMetric)
        ? conditions.performanceMetric
        : 'CONTRACT_AMOUNT',
      scopeId: getSessionTenant() ?? '',
    }),
    idOf: ({ id }) => id,
    labels: { reason: '修改原因', value: '目标金额' },
    prepare: people.load,
    read: current,
    unstored: ['reason'],
    versionOf: ({ updatedAt }) => updatedAt,
    work,
  });
  /** Faults show once somebody has tried to save. */
  const tried = ref(false);
  // `taken` is declared further down, which works because a computed runs only when it is read. A
  // scope fault from `targetFaults` comes later in the spread and so replaces the text about a
  // taken scope.
  const faults = computed((): Partial<Record<keyof TargetForm, string>> => ({
    ...(taken.value && { scopeId: taken.value }),
    ...targetFaults(drawer.form, { editing: drawer.mode.value === 'edit' }),
  }));
  /** There is one already for what the new one is for. */
  const taken = computed(() => {
    // Asked only in create mode: while editing, the listed target itself would match the form and
    // block its own saving.
    const same =
      drawer.mode.value === 'create' &&
      options.listed().find((target) => isTargetFor(target, drawer.form));
    return same ? toldAsTaken(same) : '';
  });
  const history = useRecordLook<{ entries: BiTargetHistoryEntry[]; target: BiMonthlyTarget }>(work);

  /** Its month may no longer be the chosen one. */
  let chosen: BiMonthlyTarget | undefined;

  return {
    act,
    chooseScope,
    drawer: { ...drawer, clear },
    faults: computed(() => (tried.value ? faults.value : {})),
    history,
    locked: computed(() => work.blocked.value),
    nameOf,
    save,
    // Gives false, without opening the drawer, to a user who may not manage targets.
    startNew: () => mayManage.value && drawer.startNew(),
    taken,
  };

  function clear(): void {
    drawer.clear();
    tried.value = false;
  }

  /** Targets are only listed, by their month. */
  async function current(id: string): Promise<BiMonthlyTarget> {
    // The list is read for the month and currency of the remembered row, not for the conditions
    // shown now. Without a remembered row nothing is listed, and the search ends in the same known
    // reason as an archived target.
    const listed = chosen && (await listBiTargetsApi(chosen.targetMonth, chosen.currency));
    const found = listed?.find((target) => target.id === id);
    if (!found) throw new KnownReason('目标已归档或已不可访问，请刷新核对。');
    return found;
  }

  /** After a lost answer: whether the new target came about. */
  async function findSame(form: TargetForm): ReturnType<Reread> {
    // Only a blocked page has a write whose outcome is open; otherwise there is nothing to look
    // for.
    if (!work.blocked.value) return undefined;
    const listed = await listBiTargetsApi(form.month, form.currency);
    const same = listed.find((target) => isTargetFor(target, form));
    if (!same) return undefined;
    // A target for the same scope may be somebody else's. The value decides: the same amount
    // counts as this write having taken effect, another one is reported as already there.
    return sameDecimal(same.targetValue, form.value) ? TOOK_EFFECT : toldAsTaken(same);
  }

  function chooseScope(scopeType: BiTargetScope): void {
    // A company target takes the tenant's id and a department target the root department's. For
    // USER the id is left empty, so that a person has to be chosen.
    const scopeId = scopeType === 'COMPANY' ? getSessionTenant() : people.rootDepartmentId.value;
    Object.assign(drawer.form, {
      scopeId: scopeType === 'USER' ? '' : (scopeId ?? ''),
      scopeType,
    });
  }

  function nameOf({
    scopeId,
    scopeName,
    scopeType,
  }: Pick<BiMonthlyTarget, 'scopeId' | 'scopeName' | 'scopeType'>): string {
    if (scopeType === 'COMPANY') return '当前租户';
    if (scopeType === 'USER') return people.nameOf(scopeId);
    // The first department of the data scope lends its name only to the root department, and only
    // where the target brings no name itself.
    const own = scopeId === people.rootDepartmentId.value ? departments.value[0] : '';
    return scopeName || own || '部门名称暂不可用';
  }

  function act(target: BiMonthlyTarget, key: string): Promise<void> {
    // Must be set before the drawer opens, as `current` reads the month and currency from it.
    chosen = target;
    if (key === 'history') {
      return history.start(async () => ({
        entries: await getBiTargetHistoryApi(target.id),
        target,
      }));
    }
    // History is open to everyone; what follows needs the right to manage.
    if (!mayManage.value) return Promise.resolve();
    return key === 'edit' ? drawer.show(target.id, true) : archive(target);
  }

  async function save(): Promise<void> {
    const { form, record } = drawer;
    const editing = record.value;
    tried.value = true;
    // `tried` is already set, so the faults that stop the save here also appear at their fields.
    if (Object.keys(faults.value).length > 0) return work.report(FAULT);
    // Without a record this is undefined and spreads to nothing, so the request has neither id nor
    // version and stands for a new target.
    const existing = editing && { expectedVersion: editing.updatedAt, id: editing.id };
    await drawer.save(() => saveBiTargetApi({ ...form, ...existing }), '目标已保存。');
  }

  async function archive(target: BiMonthlyTarget): Promise<void> {
    // Checked before the question, so nobody confirms an archiving that could not start.
    if (work.busy.value || work.blocked.value) return;
    const { currency, id, metric, scopeId, scopeType, targetMonth, targetValue, updatedAt } =
      target;
    const agreed = await ask(
      `归档“${nameOf(target)}”${targetMonth} 的目标？`,
      '归档此目标后不再计入完成率；同一维度不能重新新增，保留历史。',
      { danger: true, okText: '归档' },
    );
    if (!agreed) return;
    const write: BiTargetWrite = {
      currency,
      expectedVersion: updatedAt,
      id,
      metric,
      month: targetMonth,
      reason: '用户确认归档目标',
      scopeId,
      scopeType,
      value: targetValue,
    };
    await work.complete(() => archiveBiTargetApi(id, write), '目标已归档。');
  }
}
