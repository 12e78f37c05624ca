/*
 * Runs the dialog in which a tenant adds, changes, archives and revives its options, one category
 * at a time. The chosen category decides which options are listed and what a blank form contains.
 * Saving and switching are two separate workbench actions; after the reload both pass the changed
 * option on through spreadOption. A form is replaced only after mayDrop has agreed, except after a
 * successful save, which starts a blank one by itself.
 */
import { computed, ref } from 'vue';

import { saveDictOptionApi, setDictOptionStatusApi } from '@/api/agent/new-media/dict-options';
import type {
  DictCategory,
  DictOption,
  DictOptionStatus,
  DictOptionWrite,
} from '@/api/agent/new-media/dict-options';
import { isPreset } from '@/api/agent/new-media/dict-presets';
import { filledTexts } from '@/api/agent/new-media/media-request';

import { categoryLabel, optionsOf } from '../rules/dict-options';
import type { Workbench } from '../workbench/use-workbench';
import { useWorkbenchAction } from '../workbench/use-workbench-action';
import { useWorkbenchForm } from '../workbench/use-workbench-form';
import { emptyOptionForm, formOfOption } from './option-form';
import type { OptionForm } from './option-form';

/** `isNew`: forms that are open take it up at once. */
type Saved = DictOptionWrite & { isNew: boolean };

interface StatusChange {
  option: DictOption;
  status: DictOptionStatus;
}

/** The tenant's own words for questions, actions, kinds of content and roles of materials */
export function useOptionMaintenance(workbench: Workbench) {
  const { showPageError, workspace } = workbench;
  const category = ref<DictCategory>('PROBLEM_SOURCE');
  const fields = useWorkbenchForm(workbench, {
    empty: () => emptyOptionForm('PROBLEM_SOURCE'),
    labels: {
      defaultCtaKeyword: '引导暗号',
      description: '说明',
      landingPagePath: '承接落地页路径',
      optionLabel: '显示名称',
    },
    // Refers to `form`, which is declared only after this call, so it must not run before
    // useWorkbenchForm has returned. Gives undefined when no option has the id of the form.
    stored(read): OptionForm | undefined {
      const option = read.dictOptions?.find(({ id }) => id === form.id);
      return option && formOfOption(option);
    },
  });
  const { form } = fields;
  const options = computed(() =>
    optionsOf(workspace.value).filter(({ dictCategory }) => dictCategory === category.value),
  );

  const saving = useWorkbenchAction(workbench, {
    done: ({ landingPagePath, optionLabel }: DictOption, sent) =>
      sent.dictCategory === 'PRIMARY_ACTION'
        ? `承接动作《${optionLabel}》及联动落地页（${landingPagePath}）已保存，关联选题简报已同步更新。`
        : `${categoryLabel(sent.dictCategory)}《${optionLabel}》已保存生效。`,
    fallback: '保存选项配置失败',
    fields,
    // A blank form may have been numbered from the list as it was before the reload, so its place
    // is counted again: with five options now listed, it becomes 60. A form that is editing an
    // option keeps its own number.
    onReloaded(option, { isNew }) {
      workbench.spreadOption(option, isNew);
      // Behind the one that was just saved
      if (!form.editing) fields.renew({ sortOrder: newOption().sortOrder });
    },
    // If the dialog was closed while the request was under way, no new form is started.
    onSaved: () => fields.open.value && startNew(),
    // `isNew` is meant for onReloaded alone and is taken out before the request is sent.
    send: ({ isNew: _isNew, ...option }: Saved) => saveDictOptionApi(option),
  });
  const switching = useWorkbenchAction(workbench, {
    done: (_answer, { option: { optionLabel }, status }) =>
      status === 'ARCHIVED'
        ? `选项《${optionLabel}》已停用（历史记录仍正常显示）。`
        : `选项《${optionLabel}》已重新启用。`,
    fallback: '更新选项状态失败',
    // True if the list already shows the option in the wanted state; otherwise undefined rather
    // than false.
    found: ({ option, status }) =>
      options.value.some(({ id, status: now }) => id === option.id && now === status) || undefined,
    // `option` was taken before the change and still carries the old status, so the new one is
    // laid over it.
    onReloaded: (_answer, { option, status }) =>
      workbench.spreadOption({ ...option, status }, false),
    quiet: true,
    send: ({ option: { id }, ...change }: StatusChange & { requestId: string }) =>
      setDictOptionStatusApi(id, change),
  });

  return {
    category,
    close: fields.close,
    edit,
    form,
    open: fields.open,
    options,
    save,
    saving,
    show,
    startNew,
    switching,
    toggle,
  };

  /** Opens the dialog, or turns it to another category. */
  async function show(wanted: DictCategory): Promise<void> {
    // Asked before anything is touched: after a no, the category and the typed text stay as they
    // were.
    if (!(await fields.mayDrop())) return;
    workbench.tell('');
    // Must come before startNew, which reads both the category and the number of its options.
    category.value = wanted;
    startNew();
  }

  function startNew(): void {
    saving.restart();
    fields.start(newOption());
  }

  function newOption() {
    return emptyOptionForm(category.value, options.value.length);
  }

  async function edit(option: DictOption): Promise<void> {
    if (!(await fields.mayDrop())) return;
    saving.restart();
    // The list follows the option's own category, so the form and the options beside it belong
    // together.
    category.value = option.dictCategory;
    fields.start(formOfOption(option));
  }

  async function save(): Promise<void> {
    // A second click during a running save does nothing.
    if (saving.busy.value) return;
    const dictCategory = category.value;
    const leads = dictCategory === 'PRIMARY_ACTION';
    const behaves = ['CONTENT_ENGINE_TYPE', 'MATERIAL_USAGE_ROLE'].includes(dictCategory);
    const { baseBehavior, defaultCtaKeyword, description, id, landingPagePath } = form;
    if (!form.optionLabel.trim()) return showPageError('请填写选项显示名称');
    if (leads && !landingPagePath.trim()) {
      return showPageError('请填写唯一承接动作绑定的承接落地页路径（如 /start?intent=...）');
    }
    // `isNew` depends on `editing` and not on the id, because a built-in option is edited with an
    // empty id. Spreading `false` adds nothing, so a problem source is sent without keyword, path
    // or behaviour, even if the form holds some.
    await saving.submit({
      dictCategory,
      isNew: !form.editing,
      optionLabel: form.optionLabel.trim(),
      sortOrder: form.sortOrder,
      status: 'ACTIVE',
      ...filledTexts({ description, id, optionCode: form.optionCode }),
      ...(leads && filledTexts({ defaultCtaKeyword, landingPagePath })),
      ...(behaves && filledTexts({ baseBehavior })),
    });
  }

  /** Built-in ones always stay. */
  async function toggle(option: DictOption): Promise<void> {
    if (isPreset(option)) return;
    const status = option.status === 'ACTIVE' ? 'ARCHIVED' : 'ACTIVE';
    await switching.submit({ option, status });
  }
}
