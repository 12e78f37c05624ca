/*
 * Holds the state of the custom data form for one record at a time. A change of target drops the
 * work on the former record and loads the new one; fill turns an answer into the record and its
 * inputs, and setInput notes what departs from them. A save goes out as a pending write and ends
 * in a refill, in a renewal on a newer version, or unconfirmed until it is looked up. Reading and
 * writing report through the same message.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import { describeConfigurationError } from '@/api/configuration/configuration-error';
import {
  getConfiguredRecordApi,
  getConfiguredRecordReceiptApi,
  saveConfiguredRecordApi,
  type ConfiguredField,
  type ConfiguredRecord,
  type ConfiguredRecordWrite,
} from '@/api/configuration/configured-records';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { ask } from '@/components/desktop/confirm';
import { getSessionTenant } from '@/framework/session/palisk-session';
import type { ConfiguredEntity } from '@/shared/business-configuration';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { RENEWED_TEXT } from '../writes/keep-typed';
import { usePendingWrite } from '../writes/use-pending-write';
import { useStep } from '../use-step';
import {
  CUSTOM_FIELDS_FILENAME,
  CUSTOM_FIELDS_MAX_BYTES,
  exportCustomFields,
  parseCustomFieldsFile,
} from './custom-fields-file';
import { inputFault, lacksOption, startingInput, valuesToSend } from './field-input';

/** The custom data of the open record: read, filled in, saved with a reason, carried in a file. */
export function useConfiguredRecord(options: {
  readonly: () => boolean;
  target: () => { entity: ConfiguredEntity; recordId: string };
}) {
  // Undefined while a load runs and after one that failed; mayEdit is then false, and save, export
  // and import do nothing.
  const record = shallowRef<ConfiguredRecord>();
  /** What failed, or what came of the last write. */
  const message = ref('');
  const reason = ref('');
  const filename = ref('');
  /** By key; a key may be any word, so no plain object. */
  const inputs = reactive(new Map<string, string>());
  // Decides which inputs are checked for faults, and with the defaults and cleared keys which are
  // sent. It is emptied by fill.
  const changed = reactive(new Set<string>());
  /** Protected values that are to go, since a blank input keeps them. */
  const cleared = reactive(new Set<string>());

  const describeRead = (error: unknown) => describeConfigurationError(error, 'read');
  const reading = useStep({ describe: describeRead, failure: message });
  const loading = reading.busy;
  const step = useStep({
    describe: describeConfigurationError,
    failure: message,
    turns: reading.turns,
  });
  const saving = step.busy;
  const { check, discard, pending, receiptMissing, retry, submit, unconfirmed } = usePendingWrite({
    describe: describeConfigurationError,
    info: message,
    async lookUp({ requestId }) {
      const { entity, recordId } = options.target();
      const receipt = await getConfiguredRecordReceiptApi(entity, recordId, requestId);
      // A receipt for another request proves nothing about this write.
      if (receipt.requestId !== requestId) throw new Error('Other receipt');
      return receipt;
    },
    missingText: '未发现原请求回执，请核对后手动重试；不会自动提交。',
    async onFound({ revision }, isCurrent) {
      reason.value = '';
      await load();
      // Set after the load, since reading puts its failures in the same message.
      if (isCurrent()) message.value = `上次请求已保存，扩展版本 ${revision}。`;
    },
    // A 409 means that the write was based on outdated data, so the newer state is fetched. Other
    // refusals leave the record and the inputs alone.
    onRefused: (error) => (definiteFailureStatus(error) === 409 ? renew() : undefined),
    onSaved(answer) {
      // Takes over the new revision, which the next save must name as the expected one.
      fill(answer);
      reason.value = '';
    },
    send(write: ConfiguredRecordWrite) {
      const { entity, recordId } = options.target();
      return saveConfiguredRecordApi(entity, recordId, write);
    },
    step,
  });

  const mayEdit = computed(() => !options.readonly() && record.value?.writable === true);
  // An unconfirmed write locks the form too: until it is looked up, nobody knows which revision is
  // stored.
  const editable = computed(
    () => mayEdit.value && !unconfirmed.value && !loading.value && !saving.value,
  );

  // Compares text such as CUSTOMER:r-1, so a new target object with the same content does not
  // reopen the record and lose what was typed. The first run happens right here, so what open uses
  // must be declared above.
  watch(() => Object.values(options.target()).join(':'), open, { immediate: true });
  const unsaved = computed(
    () => mayEdit.value && (changed.size > 0 || pending.value !== undefined),
  );
  useUnsavedSection(() => unsaved.value);

  return {
    canRetry: receiptMissing,
    check,
    cleared,
    clearStored,
    editable,
    exportFile,
    faultOf,
    filename,
    importFile,
    inputs,
    load,
    loading,
    mayEdit,
    message,
    pending,
    reason,
    record,
    retry,
    save,
    saving,
    setInput,
    unsaved,
  };

  function open() {
    reading.stop();
    step.stop();
    // The pending write was meant for the former target, while a retry would be sent to the
    // present one.
    discard();
    reason.value = '';
    filename.value = '';
    void load();
  }

  function load() {
    const { entity, recordId } = options.target();
    record.value = undefined;
    return reading.run(async (isCurrent) => {
      const answer = await getConfiguredRecordApi(entity, recordId);
      if (!isCurrent()) return;
      // Another record's data must not reach fill, as a save would then write it to this target.
      if (answer.entity !== entity || answer.recordId !== recordId) throw new Error('Other record');
      fill(answer);
    });
  }

  /** Somebody else was faster: what was typed stays, on the newer version. */
  async function renew() {
    const isCurrent = reading.visit();
    const { entity, recordId } = options.target();
    // If this read fails, the record and everything typed stay as they were.
    const answer = await getConfiguredRecordApi(entity, recordId).catch(() => undefined);
    if (!answer || !isCurrent()) return;
    // Compared before fill replaces the record. The same revision after a conflict means that the
    // configuration changed and not the data.
    const isSame = answer.revision === record.value?.revision;
    // Copied, together with the cleared keys, because fill empties both collections.
    const typed = new Map([...changed].map((key) => [key, inputs.get(key) ?? '']));
    const going = [...cleared];
    // Only changed fields can be found here: for others the lookup gives undefined, which counts
    // as blank.
    const gone = answer.fields.filter((field) => lacksOption(field, typed.get(field.key)));
    for (const { key } of gone) typed.delete(key);
    fill(answer);
    for (const [key, value] of typed) setInput(key, value);
    // Has to follow the loop above, since setInput takes the cleared mark away again.
    for (const key of going) cleared.add(key);
    const again = gone.map(({ label }) => `所选“${label}”已停用，请重新选择。`).join('');
    const what = isSame ? '业务配置已更新。' : '自定义资料已被他人修改。';
    message.value = `${what}${RENEWED_TEXT}${again}`;
  }

  function fill(answer: ConfiguredRecord) {
    record.value = answer;
    filename.value = '';
    inputs.clear();
    changed.clear();
    cleared.clear();
    // Defaults land in the inputs without being marked as changed; valuesToSend picks them out by
    // their missing value.
    for (const field of answer.fields) inputs.set(field.key, startingInput(field));
  }

  function setInput(key: string, value: string) {
    // The next save carries more than the one that never arrived.
    if (receiptMissing.value) discard();
    inputs.set(key, value);
    changed.add(key);
    // A new value for a protected field takes back its removal.
    cleared.delete(key);
  }

  function clearStored(key: string) {
    // Asked before setInput, which deletes the mark. The first call marks the key as cleared and
    // changed, a second call undoes both.
    const keeps = cleared.has(key);
    setInput(key, '');
    if (keeps) changed.delete(key);
    else cleared.add(key);
  }

  /** Of what the user changed; a stored value may be older than the rules. */
  function faultOf(field: ConfiguredField): string {
    return changed.has(field.key) ? inputFault(field, inputs.get(field.key)) : '';
  }

  async function save() {
    if (!record.value || !editable.value || !reason.value.trim()) return;
    // Any non-empty fault text counts as true, so one faulty field holds back the whole save.
    if (record.value.fields.some(faultOf)) return;
    const { baseVersion, configurationVersion, fields, revision } = record.value;
    await submit({
      baseVersion,
      configurationVersion,
      expectedRevision: revision,
      reason: reason.value.trim(),
      values: valuesToSend(fields, inputs, changed, cleared),
    });
  }

  function exportFile() {
    const tenantId = getSessionTenant();
    if (!editable.value || !record.value || !tenantId) return;
    // Writes the record as last read; what was typed since is not in the file.
    const file = new Blob([exportCustomFields(tenantId, record.value)], {
      type: 'application/json',
    });
    saveDownloadedFile(file, CUSTOM_FIELDS_FILENAME);
  }

  async function importFile(file: File) {
    if (!editable.value) return;
    const isCurrent = reading.visit();
    try {
      if (!file.name.toLowerCase().endsWith('.json')) {
        throw new Error('字段资料请使用导出的 JSON 文件；业务附件请到业务附件区上传。');
      }
      // Tested before the content is read into memory; the parser measures the text again.
      if (file.size > CUSTOM_FIELDS_MAX_BYTES) throw new Error('文件超过 5 MiB。');
      const text = await file.text();
      const tenantId = getSessionTenant();
      // Reading the file takes time, in which the record may have been switched or a save begun,
      // so the conditions are tested again, as they are after the question below.
      if (!isCurrent() || !editable.value || !record.value || !tenantId) return;
      const values = parseCustomFieldsFile(text, tenantId, record.value);
      message.value = '';
      const wanted = await ask(
        '载入自定义字段资料？',
        `将载入 ${values.size} 个可维护字段；确认后仍需填写理由并保存。`,
      );
      if (!wanted || !isCurrent() || !editable.value) return;
      filename.value = file.name;
      // Loaded values count as typed, even those equal to the stored ones, and reach the service
      // only with the next save.
      for (const [key, value] of values) setInput(key, value);
    } catch (error) {
      if (isCurrent()) message.value = describeConfigurationError(error, 'file');
    }
  }
}
