/*
 * Imports an attendance file in two passes through the same API call. `check` sends the file and
 * device to obtain a preview, and `confirm` sends them again with the hash from that preview.
 * Changing either one drops the preview, so a new check has to precede the import. After a write
 * of unknown outcome, `reread` repeats the check and compares it with the former one.
 */
import { ref, shallowRef } from 'vue';

import { importAttendanceFileApi } from '@/api/hr/attendance';
import type { AttendanceImportPreview, AttendanceImportRow } from '@/api/hr/attendance';
import { failingWith } from '@/api/failures/failure-text';
import { hrInputErrorMessage } from '@/api/hr/failures';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { useStep } from '@/records/use-step';

/** A file of punches: checked first, then taken as it was checked. */
export function useHrImport(work: PageWork) {
  const open = ref(false);
  const device = ref('manual-import');
  const file = shallowRef<File>();
  const preview = shallowRef<AttendanceImportPreview>();
  const describe = failingWith('考勤文件预检未完成，请核对格式、员工、班次和导入权限。');
  const step = useStep({ describe: (error) => hrInputErrorMessage(error) || describe(error) });

  return {
    check,
    chooseFile,
    clear,
    confirm,
    device,
    failure: step.failure,
    file,
    loading: step.busy,
    nameDevice,
    open,
    preview,
    reread,
    start,
  };

  // `device` keeps its value, so the next file starts with the same source.
  function clear() {
    step.stop();
    open.value = false;
    file.value = undefined;
    preview.value = undefined;
  }

  function start(): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      open.value = await work.panelsReady();
    });
  }

  /** What was checked was another file. */
  function chooseFile(chosen: File) {
    file.value = chosen;
    forget();
  }

  /** The rows were checked for the former source. */
  function nameDevice(code: string) {
    device.value = code;
    forget();
  }

  function forget() {
    // A check still running belongs to the former file or source, so it is stopped too.
    step.stop();
    preview.value = undefined;
  }

  async function check(): Promise<void> {
    const chosen = file.value;
    if (!chosen || work.busy.value) return;
    // Dropped before the call, so a failed check leaves no older preview to confirm.
    preview.value = undefined;
    await step.start(async (isCurrent) => {
      const found = await importAttendanceFileApi(chosen, device.value);
      if (isCurrent()) preview.value = found;
    });
  }

  async function confirm(): Promise<void> {
    // One invalid row holds back the whole file.
    if (!preview.value || preview.value.invalid > 0) return;
    await work.complete(send, '考勤事件已导入。');
  }

  function send(): Promise<unknown> {
    const chosen = file.value;
    const checked = preview.value;
    if (!chosen || !checked) throw new Error('No checked file to import');
    return importAttendanceFileApi(chosen, device.value, checked.fileHash);
  }

  /** Only looks: what has been taken since is told differently by the same check. */
  async function reread(): ReturnType<Reread> {
    const chosen = file.value;
    const checked = preview.value;
    if (!work.blocked.value || !chosen || !checked) return undefined;
    const found = await importAttendanceFileApi(chosen, device.value);
    // Rows are matched by position; a row missing from the new check counts as different.
    const isSame = ({ explanation }: AttendanceImportRow, nth: number) =>
      explanation === found.rows[nth]?.explanation;
    // Collects the old explanations of the rows that changed. If a, a, b became b, a, b, the set
    // is {a}, and the unchanged second row still says a, so the result is ''. If it became b, b,
    // b, no such row is left and the import took effect.
    const taken = new Set(
      checked.rows.filter((row, nth) => !isSame(row, nth)).map(({ explanation }) => explanation),
    );
    // Replaced even when nothing changed, so a later `confirm` uses the hash of the latest check.
    preview.value = found;
    if (taken.size === 0) return undefined;
    // A colleague may have entered one of these days meanwhile.
    const left = checked.rows.filter(isSame).some(({ explanation }) => taken.has(explanation));
    return left ? '' : TOOK_EFFECT;
  }
}
