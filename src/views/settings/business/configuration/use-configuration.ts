/*
 * Reads the tenant's configuration and its departments, and saves or publishes changes to it.
 * Reading and writing share one error and one set of turns, while writes also go through a pending
 * write that can be looked up by request id. Each write names the revision it was based on, and a
 * refused one goes to the conflict handling, which is given `renew` to read the newer state.
 * Leaving out a `spec` is what makes a write a publication.
 */
import { computed, shallowRef } from 'vue';

import { describeConfigurationError } from '@/api/configuration/configuration-error';
import {
  getConfigurationDepartmentsApi,
  getConfigurationReceiptApi,
  getTenantConfigurationApi,
  publishConfigurationApi,
  saveConfigurationDraftApi,
  type ConfigurationDepartment,
  type ConfigurationWrite,
  type TenantConfiguration,
} from '@/api/configuration/tenant-configuration';
import { ask } from '@/components/desktop/confirm';
import { useDelayedBusy } from '@/components/state';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { renewAfterConflict } from '@/records/writes/keep-typed';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import type { BusinessConfiguration } from '@/shared/business-configuration';
import { sameContent } from '@/shared/same-content';

import { useSettingsRights } from '../settings-rights';

export type Configuration = ReturnType<typeof useConfiguration>;

interface ConfigurationRequest {
  publishes: boolean;
  write: Omit<ConfigurationWrite, 'requestId'>;
}

/**
 * The tenant's configuration and every write to it. While the outcome of one is open, all further
 * ones wait until its receipt was looked up.
 */
export function useConfiguration(options: {
  /** An entry is open, with what was typed into it. */
  isEditing: () => boolean;
  /** Earlier look-ups in it no longer count. */
  onForget: () => void;
  /** Others saved or published meanwhile: says what they changed in the open entry. */
  onRenewed: (before: TenantConfiguration, now: TenantConfiguration) => string;
  /** The open entry is saved or out of date. */
  onSettled: () => void;
}) {
  const configuration = shallowRef<TenantConfiguration>();
  const departments = shallowRef<readonly ConfigurationDepartment[]>([]);
  const describeRead = (failure: unknown) => describeConfigurationError(failure, 'read');
  const reads = useStep({ describe: describeRead });
  /** A load makes every answer still under way a late one. */
  const { busy: loading, failure: error, turns } = reads;
  // Built on the turns and failure of `reads`, so that a write and a load do not count as current
  // separately or show two errors.
  const step = useStep({ describe: describeConfigurationError, failure: error, turns });
  const { busy: saving } = step;
  const { check, info, pending, receiptMissing, retry, submit, unconfirmed } = usePendingWrite({
    describe: describeConfigurationError,
    lookUp: ({ requestId }) => getConfigurationReceiptApi(requestId),
    missingText: '未发现上次请求记录，可核对后手动重试相同请求。',
    // The receipt gives a revision but no configuration, so the text asks for a refresh; the one
    // on screen is still the older one.
    onFound({ revision }) {
      options.onSettled();
      info.value = `上次请求已保存，版本 ${revision}。请刷新查看最新配置。`;
    },
    // `typed` tells whether an entry is open, so that its input can be considered when the
    // configuration is renewed.
    onRefused: (failure) =>
      renewAfterConflict(failure, error, renew, { typed: options.isEditing() }),
    onSaved(answer, { publishes }) {
      // The answer replaces the configuration before the editor is settled, and its new revision
      // is the base of the next write.
      configuration.value = answer;
      options.onSettled();
      info.value = publishes
        ? '配置已发布为新版本，业务编号不会重新计数。'
        : '草稿已保存，发布后才影响业务录入。';
    },
    send({ publishes, requestId, write }: Identified<ConfigurationRequest>) {
      const save = publishes ? publishConfigurationApi : saveConfigurationDraftApi;
      return save({ ...write, requestId });
    },
    step,
  });

  const { mayManage, mayPublish } = useSettingsRights();
  const idle = computed(() => !loading.value && !saving.value);
  // Blocks actions at once, also before the first load and while an outcome is open. `saveDraft`
  // and `publish` check this one, because `locked` follows `slow` and may lag behind.
  const busy = computed(() => !idle.value || unconfirmed.value || !configuration.value);
  /** The same for the eye: work that is done at once turns no control grey. */
  const slow = useDelayedBusy(() => !idle.value);
  const locked = computed(() => slow.value || unconfirmed.value || !configuration.value);

  void load();

  return {
    busy,
    canRetry: computed(() => receiptMissing.value && !saving.value),
    check,
    configuration,
    current: reads.visit,
    departments,
    error,
    info,
    load,
    loading,
    locked,
    mayManage,
    mayPublish,
    pending,
    publish,
    report,
    retry,
    saveDraft,
    saving,
    unconfirmed,
  };

  async function load() {
    // A load during a save would turn the answer of that save into a late one.
    if (saving.value) return;
    options.onSettled();
    await reads.start(
      async (isCurrent) => {
        const answer = await readConfiguration();
        if (!isCurrent()) return;
        configuration.value = answer;
        // The configuration is already shown while the departments are still being read; each
        // answer is checked for itself, as a newer load may begin between them.
        const known = await getConfigurationDepartmentsApi();
        if (isCurrent()) departments.value = known;
      },
      (failure) => {
        // Nothing stale remains to be edited: without a configuration `busy` stays true until a
        // load succeeds.
        forget();
        report(failure);
      },
    );
  }

  async function readConfiguration(): Promise<TenantConfiguration> {
    const answer = await getTenantConfigurationApi();
    // Settings of another tenant must not reach the screen or become the base of a write, so they
    // end as a failure.
    if (answer.tenantId !== getSessionTenant()) throw new Error('Configuration of another tenant');
    return answer;
  }

  async function renew(): Promise<string | undefined> {
    const before = configuration.value;
    const answer = await readConfiguration();
    // If the configuration was replaced during the read, for instance by a load, this answer is
    // dropped and no changes are reported.
    if (!before || configuration.value !== before) return undefined;
    configuration.value = answer;
    return options.onRenewed(before, answer);
  }

  function forget() {
    configuration.value = undefined;
    departments.value = [];
    options.onForget();
  }

  function report(failure: unknown) {
    error.value = describeRead(failure);
  }

  // Returns undefined without sending anything while busy; otherwise the caller gets the result of
  // `submit`.
  function saveDraft(spec: BusinessConfiguration, reason: string) {
    if (busy.value || !configuration.value) return;
    const { revision } = configuration.value;
    return submit(newRequest(revision, reason.trim(), { spec }));
  }

  /** Publishes the draft, or an old version anew. */
  async function publish(restoreVersion: null | number = null) {
    if (busy.value || !mayPublish.value || !configuration.value) return;
    // Revision and contents are taken before the question, so the write is based on what the user
    // saw when confirming.
    const { draft, effective, revision } = configuration.value;
    const isCurrent = reads.visit();
    // Restoring replaces the draft, so it loses work only where draft and effective rules differ;
    // only then does the question warn of it.
    const drops = restoreVersion !== null && !sameContent(draft, effective);
    const effect = '字段、字典和编号规则将影响后续业务录入；历史记录和已生成编号保留。';
    const confirmed = await ask(
      restoreVersion === null
        ? '发布当前草稿？'
        : `恢复版本 ${restoreVersion} 的规格并发布新版本？`,
      drops ? `草稿中尚未发布的修改会丢失。${effect}` : effect,
      { danger: drops },
    );
    // The question may stay open for long; if the visit is over by the time it is answered,
    // nothing is published.
    if (!confirmed || !isCurrent()) return;
    const reason = restoreVersion === null ? '确认发布业务配置' : `恢复历史规格 ${restoreVersion}`;
    await submit(newRequest(revision, reason, { restoreVersion }));
  }
}

function newRequest(
  expectedRevision: number,
  reason: string,
  content: Partial<ConfigurationWrite>,
): ConfigurationRequest {
  // The defaults come first and `content` overrides them. Restoring version 3 gives
  // `restoreVersion` 3 with a null `spec`; saving a draft gives a `spec` and a null
  // `restoreVersion`.
  const write = {
    expectedRevision,
    reason,
    restoreVersion: null,
    spec: null,
    ...content,
  };
  // Derived from the content, so the choice of service in `send` cannot disagree with what is
  // sent.
  return { publishes: write.spec === null, write };
}
