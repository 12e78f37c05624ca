import { computed, onScopeDispose, ref, shallowRef } from 'vue';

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
import type { BusinessConfiguration } from '@/shared/business-configuration';
import { createTurns } from '@/shared/late-answers';
import { createUuid } from '@/shared/random';

import { forEachUser } from '../for-each-user';
import { useSettingsRights } from '../settings-rights';

export type Configuration = ReturnType<typeof useConfiguration>;

interface PendingRequest {
  publishes: boolean;
  write: ConfigurationWrite;
}

/**
 * The tenant's configuration and every write to it. After any failed write, all further ones wait
 * until its receipt was looked up.
 */
export function useConfiguration(options: {
  /** What was looked up in it no longer counts. */
  onForget: () => void;
  /** The open entry is saved or out of date. */
  onSettled: () => void;
}) {
  const configuration = shallowRef<TenantConfiguration>();
  const departments = shallowRef<readonly ConfigurationDepartment[]>([]);
  const loading = ref(false);
  const saving = ref(false);
  const error = ref('');
  const info = ref('');

  const pending = shallowRef<PendingRequest>();
  const unconfirmed = ref(false);

  const { mayManage, mayPublish } = useSettingsRights();
  const idle = computed(() => !loading.value && !saving.value);
  const busy = computed(() => !idle.value || unconfirmed.value || !configuration.value);
  /** The same for the eye: work that is done at once turns no control grey. */
  const slow = useDelayedBusy(() => !idle.value);
  const locked = computed(() => slow.value || unconfirmed.value || !configuration.value);

  /** A load makes every answer still under way a late one. */
  const turns = createTurns();
  forEachUser(startAnew, load);
  onScopeDispose(turns.end);

  return {
    busy,
    canRetry: computed(() => Boolean(pending.value) && !unconfirmed.value && !saving.value),
    check,
    configuration,
    current: turns.current,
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
    retry: () => pending.value && !unconfirmed.value && submit(pending.value),
    saveDraft,
    saving,
    unconfirmed,
  };

  function startAnew() {
    turns.end();
    forget();
    pending.value = undefined;
    unconfirmed.value = false;
    saving.value = false;
  }

  async function load() {
    if (saving.value) return;
    const isCurrent = turns.begin();
    options.onSettled();
    loading.value = true;
    error.value = '';
    try {
      const answer = await getTenantConfigurationApi();
      if (!isCurrent()) return;
      if (answer.tenantId !== getSessionTenant())
        throw new Error('Configuration of another tenant');
      configuration.value = answer;
      const known = await getConfigurationDepartmentsApi();
      if (isCurrent()) departments.value = known;
    } catch (failure) {
      if (!isCurrent()) return;
      forget();
      report(failure);
    } finally {
      if (isCurrent()) loading.value = false;
    }
  }

  function forget() {
    configuration.value = undefined;
    departments.value = [];
    options.onForget();
  }

  function report(failure: unknown) {
    error.value = describeConfigurationError(failure, 'read');
  }

  function saveDraft(spec: BusinessConfiguration, reason: string) {
    if (busy.value || !configuration.value) return;
    const { revision } = configuration.value;
    return submit({ publishes: false, write: newWrite(revision, reason.trim(), { spec }) });
  }

  /** Publishes the draft, or an old version anew. */
  async function publish(restoreVersion: null | number = null) {
    if (busy.value || !mayPublish.value || !configuration.value) return;
    const { revision } = configuration.value;
    const isCurrent = turns.current();
    const confirmed = await ask(
      restoreVersion === null
        ? '发布当前草稿？'
        : `恢复版本 ${restoreVersion} 的规格并发布新版本？`,
      '字段、字典和编号规则将影响后续业务录入；历史记录和已生成编号保留。',
    );
    if (!confirmed || !isCurrent()) return;
    const reason = restoreVersion === null ? '确认发布业务配置' : `恢复历史规格 ${restoreVersion}`;
    await submit({ publishes: true, write: newWrite(revision, reason, { restoreVersion }) });
  }

  async function submit(request: PendingRequest) {
    const allowed = request.publishes ? mayPublish.value : mayManage.value;
    if (saving.value || !allowed) return;
    const isCurrent = turns.current();
    saving.value = true;
    error.value = '';
    pending.value = request;
    try {
      const send = request.publishes ? publishConfigurationApi : saveConfigurationDraftApi;
      const answer = await send(request.write);
      if (!isCurrent()) return;
      configuration.value = answer;
      settle(
        request.publishes
          ? '配置已发布为新版本，业务编号不会重新计数。'
          : '草稿已保存，发布后才影响业务录入。',
      );
    } catch (failure) {
      if (!isCurrent()) return;
      unconfirmed.value = true;
      error.value = describeConfigurationError(failure);
    } finally {
      if (isCurrent()) saving.value = false;
    }
  }

  /** Asks whether the last write arrived; nothing is sent again by itself. */
  async function check() {
    if (!pending.value || saving.value) return;
    const isCurrent = turns.current();
    saving.value = true;
    error.value = '';
    info.value = '';
    try {
      const receipt = await getConfigurationReceiptApi(pending.value.write.requestId);
      if (!isCurrent()) return;
      if (receipt.found) {
        settle(`上次请求已保存，版本 ${receipt.revision}。请刷新查看最新配置。`);
      } else {
        unconfirmed.value = false;
        info.value = '未发现上次请求记录，可核对后手动重试相同请求。';
      }
    } catch (failure) {
      if (isCurrent()) error.value = describeConfigurationError(failure);
    } finally {
      if (isCurrent()) saving.value = false;
    }
  }

  function settle(text: string) {
    unconfirmed.value = false;
    pending.value = undefined;
    options.onSettled();
    info.value = text;
  }
}

const newWrite = (
  expectedRevision: number,
  reason: string,
  content: Partial<ConfigurationWrite>,
): ConfigurationWrite => ({
  expectedRevision,
  reason,
  requestId: createUuid(),
  restoreVersion: null,
  spec: null,
  ...content,
});
