/*
 * Holds the published intent rule beside an editable copy, and takes that copy through preview and
 * confirmation to a new version. `hold` sets both together, and `dirty` is the difference between
 * them. `compare` fills `preview`, any edit of rule or sample empties it, and `publish` refuses
 * without it. If a publication is refused because the version has moved on, `renew` merges the
 * newer rule under the edits. A publication without a known outcome stays in `pending` and has to
 * be settled before another one starts.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import {
  getIntentRuleApi,
  INTENT_PROFILE_FIELDS,
  listIntentRuleHistoryApi,
  previewIntentRuleApi,
  publishIntentRuleApi,
} from '@/api/agent/intelligence';
import type {
  IntentProfileField,
  IntentRule,
  IntentRulePreview,
  IntentRuleWrite,
} from '@/api/agent/intelligence';
import { intentRuleFaults } from '@/api/agent/intelligence-rules';
import { answered } from '@/api/failures/answered';
import type { CommunicationSourceKind } from '@/api/channels/communication-rules';
import { failingWith } from '@/api/failures/failure-text';
import { definiteFailureStatus, describeWriteFailure, openOr } from '@/api/failures/write-outcome';
import { leadToFault } from '@/components/desktop/drawer/first-field';
import { useScopedConfirmation } from '@/components/desktop/use-scoped-confirmation';
import { onReturn } from '@/framework/kept-page';
import { keepTyped } from '@/records/writes/keep-typed';
import { useDropGuard } from '@/records/desktop/use-drop-guard';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { sameContent } from '@/shared/same-content';
import { formatSalesDateTime, shanghaiLocalToIso } from '@/shared/shanghai-time';

import { ruleFormOf, ruleIn } from './intent-rule-form';
import type { IntentRuleForm } from './intent-rule-form';

export type IntentRuleWork = ReturnType<typeof useIntentRule>;

interface Sample {
  /** As it reads in Shanghai; empty for now */
  at: string;
  source: CommunicationSourceKind;
  values: Record<IntentProfileField, string>;
}

const QUESTION = '放弃尚未发布的规则修改';

/**
 * Each profile field starts with an empty string, so every input has a value from the beginning.
 */
const emptySample = (): Sample => ({
  at: '',
  source: 'MANUAL_TEXT',
  values: Object.fromEntries(
    INTENT_PROFILE_FIELDS.map(({ value }) => [value, '']),
  ) as Sample['values'],
});

const LABELS: Partial<Record<keyof IntentRuleForm, string>> = {
  aThreshold: 'A级至少',
  bThreshold: 'B级至少',
  minimumCoverage: '最低资料覆盖率',
  sThreshold: 'S级至少',
};

/**
 * The rule by which purchase intent is graded. A rule is published only after its effect on a
 * sample was looked at; what somebody edits stays when another one is published meanwhile.
 */
export function useIntentRule(configures: () => boolean) {
  /** In force, as far as this page knows; a new one takes its place. */
  const published = shallowRef<IntentRule>();
  const form = ref<IntentRuleForm>();
  const history = shallowRef<readonly IntentRule[]>([]);
  const sample = reactive(emptySample());
  const preview = shallowRef<IntentRulePreview>();
  const success = ref('');
  // Reading has a step of its own: `locked` follows only the other one, so a renewal in the
  // background does not block the form.
  const reads = useStep({ describe: failingWith('智能销售资料未能读取，请核对当前菜单权限。') });
  const step = useStep({ describe: String });
  const { busy, failure } = step;
  const { confirm } = useScopedConfirmation();

  const write = usePendingWrite<Omit<IntentRuleWrite, 'requestId'>, IntentRule>({
    describe: openOr('规则发布结果待核对；冲突时请比较当前版本，不覆盖他人更改。', '规则未发布。'),
    // Only a 409 says that the version has moved on. After any other refusal there is nothing to
    // merge, and the form stays as it is.
    onRefused: (error) => definiteFailureStatus(error) === 409 && renew(),
    onSaved(next) {
      // Makes the form equal to the published rule again, so `dirty` falls back to false.
      hold(next);
      // Without a start time `Date.parse` gives NaN, the comparison is false and no sentence about
      // a later start is added.
      const begins = Date.parse(next.effectiveFrom ?? '') > Date.now();
      const since = begins ? `此版本自${formatSalesDateTime(next.effectiveFrom)}起生效。` : '';
      success.value = `规则已发布，重新读取客户画像时按此版本计算。${since}`;
      void reads.renew(readHistory);
    },
    send: ({ expectedVersion, requestId, rule }) =>
      answered(publishIntentRuleApi(rule, requestId, expectedVersion), isRule),
    step,
  });
  const { pending } = write;

  // The published rule goes through `ruleFormOf` as well, so both sides carry their times in the
  // same notation. Until both exist nothing is dirty.
  const dirty = computed(
    () =>
      form.value !== undefined &&
      published.value !== undefined &&
      !sameContent({ ...form.value }, ruleFormOf(published.value)),
  );
  useDropGuard({
    busy: () => busy.value,
    // An unsettled publication is guarded too: leaving would lose the request by which its outcome
    // can be checked.
    dirty: () => dirty.value || pending.value !== undefined,
    open: () => true,
    questions: { drop: [`${QUESTION}？`], leave: [`${QUESTION}并离开？`] },
    recordKeys: [],
    reset: () => published.value && hold(published.value),
  });
  /** Somebody has tried it: what is wrong is marked until it is right. */
  const tried = ref(false);
  const faults = computed(() =>
    tried.value && form.value ? intentRuleFaults(ruleIn(form.value)) : {},
  );
  // A plain variable, since nothing is drawn from it; `compare` uses it to lead to the first
  // fault.
  let fields: HTMLElement | null = null;

  // What it showed belongs to the rule and the sample as they were.
  watch([form, sample], () => (preview.value = undefined), { deep: true });

  onReturn(() => void reads.renew(read));
  void load();

  return {
    busy,
    compare,
    failure,
    faults,
    form,
    history,
    /** Takes the element with the rule's fields. */
    holdFields: (element: unknown) => {
      fields = element instanceof HTMLElement ? element : null;
    },
    load,
    locked: computed(() => busy.value || pending.value !== undefined),
    pending,
    preview,
    publish,
    /** While nobody knows what became of it, the same button finds out. */
    publishLabel: computed(() => (pending.value ? '核对发布结果' : '确认发布规则')),
    readFailure: reads.failure,
    reading: reads.busy,
    reuse,
    sample,
    success,
  };

  function load(): Promise<boolean> {
    return reads.start(read);
  }

  async function read(isCurrent: () => boolean): Promise<void> {
    // Rule and history are read together, and a failure of either rejects the reading before
    // `hold` is reached.
    const [next] = await Promise.all([
      answered(getIntentRuleApi(), isRule),
      readHistory(isCurrent),
    ]);
    // A half-edited one stays, with the version that it began from.
    if (isCurrent() && !dirty.value && !pending.value) hold(next);
  }

  async function readHistory(isCurrent: () => boolean): Promise<void> {
    // Whoever may not configure does not ask for the history, so the rule can still be read
    // without it.
    if (!configures()) return;
    const answer = await answered(listIntentRuleHistoryApi(), Array.isArray);
    if (isCurrent()) history.value = answer;
  }

  function hold(next: IntentRule): void {
    published.value = next;
    form.value = ruleFormOf(next);
    // The rule in the form is a fresh one, so earlier marks no longer apply.
    tried.value = false;
  }

  /** Somebody else has published: their rule now lies below what was edited here. */
  async function renew(): Promise<void> {
    // Taken before the wait, so that the merge starts from the rule and the form as they were at
    // the refusal.
    const [before, edited] = [published.value, form.value];
    // If this reading fails, rule and edits stay untouched and the refusal's own message stands.
    const next = await answered(getIntentRuleApi(), isRule).catch(() => undefined);
    if (!next || !before || !edited) return;
    // The newer rule is given the edited version number, so that the number itself does not count
    // as a change. If the edit began from 3 and 4 is now in force, the merge sees 3 on both sides;
    // the form moves to 4 afterwards.
    const changed = keepTyped({
      base: ruleFormOf(before),
      form: edited,
      labels: LABELS,
      latest: { ...ruleFormOf(next), version: edited.version },
    });
    published.value = next;
    edited.version = next.version;
    // Emptied at once, because the watcher does so only in a later flush.
    preview.value = undefined;
    // Added to the text of the refusal, which still has to be read.
    failure.value += `您的修改仍在，请与当前版本比较并重新预览后再发布。${changed}`;
    void reads.renew(readHistory);
  }

  async function compare(): Promise<void> {
    const { value: edited } = form;
    if (!edited || busy.value || pending.value || !configures()) return;
    tried.value = true;
    if (Object.keys(faults.value).length > 0) return leadToFault(fields);
    // Only filled fields are sent: " A " becomes "A", and a field of mere spaces is left out.
    const confirmed = Object.fromEntries(
      Object.entries(sample.values)
        .map(([field, value]) => [field, value.trim()])
        .filter(([, value]) => value),
    );
    const at = shanghaiLocalToIso(sample.at) ?? undefined;
    // A snapshot of rule and sample as asked. If either is edited during the wait, the watcher has
    // already emptied the preview, and the late answer must not fill it again.
    const asked = JSON.stringify([edited, sample]);
    success.value = '';
    await step.run(
      async (isCurrent) => {
        const answer = await previewIntentRuleApi(ruleIn(edited), confirmed, sample.source, at);
        if (isCurrent() && asked === JSON.stringify([form.value, sample])) preview.value = answer;
      },
      (error) => {
        failure.value = describeWriteFailure(
          error,
          '规则或手工样本未通过预览，请核对来源、生效时间、字段和权重。',
        );
      },
    );
  }

  async function publish(): Promise<void> {
    const { value: edited } = form;
    if (!edited || !published.value || busy.value || !configures()) return;
    success.value = '';
    // Comes before the preview check: an open request is looked up as it was sent, whatever the
    // form shows now.
    if (pending.value) return write.check();
    // Since every edit empties the preview, one that is present belongs to the current rule and
    // sample.
    if (!preview.value) {
      failure.value = '请先用手工样本预览当前规则，再确认发布。';
      return;
    }
    const question = '确认发布此规则？后续评分采用新版本，历史发布记录将保留。';
    const agreed = await confirm(question);
    // Looked at again, as another action may have started while the question was open.
    if (!agreed || busy.value) return;
    // The service is told which version this one replaces, which lets it refuse when another has
    // been published meanwhile.
    const { version: expectedVersion } = published.value;
    await write.submit({ expectedVersion, rule: ruleIn(edited) });
  }

  /** An earlier rule is edited like any other one, and becomes a new version. */
  async function reuse(position: number): Promise<void> {
    // A position outside the history gives undefined, and nothing happens.
    const earlier = history.value[position];
    if (!earlier || !published.value || pending.value) return;
    if (dirty.value && !(await confirm(`${QUESTION}？`, { autoFocusButton: 'cancel' }))) return;
    // Takes the content of the earlier rule but the number of the current one. Reusing version 2
    // while 5 is in force gives a form with version 5, so the number alone does not make it dirty.
    form.value = { ...ruleFormOf(earlier), version: published.value.version };
  }
}

const isRule = ({ conditions }: IntentRule): boolean => Array.isArray(conditions);
