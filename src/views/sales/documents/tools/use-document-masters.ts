/*
 * Keeps the list of masters and the upload form for one category at a time. Reads and writes are
 * two kinds of the same ordered steps: each has its own busy flag, while failure and success are
 * shared. Writes go through `change`, which reports the answer and then lists the masters again.
 * Opening, closing and switching category empty the list, so undefined `masters` means that no
 * list has arrived since.
 */
import { reactive, ref, shallowRef, watch } from 'vue';

import {
  disableDocumentTemplateApi,
  listDocumentTemplatesApi,
  publishDocumentTemplateApi,
  uploadDocumentTemplateApi,
} from '@/api/sales/contract-documents';
import type { DocumentCategory, DocumentTemplate } from '@/api/sales/contract-documents';

import { useOrderedSteps } from '../ordered-steps';
import { MASTER_KINDS } from './master-kinds';

/** The tenant's own masters of one category: listed, uploaded, published and disabled. */
export function useDocumentMasters(open: () => boolean) {
  const steps = useOrderedSteps();
  const { failure, success } = steps;
  const { busy: loading, run: read } = steps.kind();
  const { busy, run: write } = steps.kind();
  const category = ref<DocumentCategory>('PURCHASE_CONTRACT');
  const masters = shallowRef<readonly DocumentTemplate[]>();
  const file = shallowRef<File>();
  const form = reactive({ templateCode: '', templateName: '' });
  /** The user wanted to upload, and sees what is missing; the service decides on it. */
  const checked = ref(false);

  // Runs at once as well, so a dialog that starts open is loaded. The category outlasts closing;
  // the typed texts and the file do not.
  watch(
    open,
    () => {
      steps.stop();
      masters.value = undefined;
      clearForm();
      if (open()) void load();
    },
    { immediate: true },
  );

  return {
    busy,
    category,
    choose,
    disable,
    failure,
    file,
    form,
    load,
    loading,
    masters,
    // Silent until an upload was tried; from then on it follows the typing.
    missing: (key: keyof typeof form, label: string) =>
      checked.value && !form[key].trim() ? `请填写${label}。` : '',
    publish,
    success,
    upload,
  };

  function clearForm() {
    checked.value = false;
    file.value = undefined;
    Object.assign(form, { templateCode: '', templateName: '' });
  }

  function load(): Promise<boolean> {
    return read('读取企业办公文档母版列表失败。', async (isCurrent) => {
      const listed = await listDocumentTemplatesApi(category.value);
      // A failed or outdated read leaves `masters` as it is.
      if (isCurrent()) masters.value = listed;
    });
  }

  // Choosing the same category again keeps the file. A real switch drops it but keeps the typed
  // code and name.
  function choose(wanted: DocumentCategory) {
    if (wanted === category.value) return;
    category.value = wanted;
    file.value = undefined;
    masters.value = undefined;
    success.value = '';
    void load();
  }

  async function change<T>(
    fallback: string,
    send: () => Promise<T>,
    done: (answer: T) => string,
  ): Promise<void> {
    if (busy.value) return;
    success.value = '';
    const make = async (isCurrent: () => boolean) => {
      const answer = await send();
      // An outdated answer must not run `done`, which may clear the form.
      if (!isCurrent()) return;
      success.value = done(answer);
      await load();
    };
    await write(fallback, make, load);
  }

  async function upload(): Promise<void> {
    // `change` asks this too, but by then the messages below would already be overwritten.
    if (busy.value) return;
    const kind = MASTER_KINDS[category.value];
    checked.value = true;
    success.value = '';
    // Only a missing file stops the upload here; an empty code or name is sent, and `missing`
    // points it out.
    failure.value = file.value ? '' : `请选择需上传的标准 ${kind.program} ${kind.noun}母版文件。`;
    if (!file.value) return;
    const sent = new FormData();
    sent.append('file', file.value);
    sent.append('templateCode', form.templateCode.trim());
    sent.append('templateName', form.templateName.trim());
    sent.append('docCategory', category.value);
    await change(
      '上传母版失败，请确认文件格式及必需占位槽位完整。',
      () => uploadDocumentTemplateApi(sent),
      ({ revision, templateCode, templateName }) => {
        // Reached only with an answer, so a failed upload keeps the file and the texts for another
        // try.
        clearForm();
        return `已上传${kind.noun}母版草稿 ${templateName} (${templateCode}) v${revision}。`;
      },
    );
  }

  function publish(id: string): Promise<void> {
    return change(
      '发布合同母版失败。',
      () => publishDocumentTemplateApi(id),
      ({ templateName }) => `已发布并设为企业默认母版：${templateName}。`,
    );
  }

  function disable(id: string): Promise<void> {
    return change(
      '停用合同母版失败。',
      () => disableDocumentTemplateApi(id),
      () => '已停用该企业自定义母版，系统自动回退使用标准默认母版。',
    );
  }
}
