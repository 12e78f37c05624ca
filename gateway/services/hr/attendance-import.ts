/*
 * Reads a file of punches and turns its rows into attendance records in two calls. preview reports
 * each row without storing anything; confirm reads the file again, demands the same hash and no
 * faulty row, and then stores. Both share read, which refuses a faulty file as a whole but notes
 * the fault of a single row beside it. countedOf picks the first arrival and last departure of a
 * day, and store leaves times alone that are already recorded.
 */
import type { AttendanceImportPreview, AttendanceImportRow } from '../../../src/api/hr/attendance';
import { FILE_REFUSALS } from '../../../src/api/sales/acquisition-rules';
import { shanghaiToday } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import { hexOf } from '../../core/hex';
import { readTable, TableRefused } from '../../core/table-file';
import type { TableRow } from '../../core/table-file';
import type { Gateway, GatewayCall, GatewayUser } from '../../core/types';
import { attendanceBook } from './attendance-book';
import { hrBook } from './hr-book';
import type { StoredHrRecord } from './stored-record';
import { refused } from './stored-record';

type Call = GatewayCall<Record<string, string>>;

/**
 * A row that passed all checks: at is in milliseconds, day is the Shanghai day of that moment.
 */
interface PunchEvent {
  action: string;
  at: number;
  day: string;
  shift: StoredHrRecord;
  subjectUserId: string;
}

interface ReadRow extends AttendanceImportRow {
  /** None for a row with a fault */
  event?: PunchEvent;
}

const columns = ['eventId', 'employeeIdentifier', 'shiftId', 'action', 'occurredAt'];
/**
 * Counted without the header row.
 */
const mostEvents = 500;

/** Files of punches: checked first, then taken as they were checked. */
export function attendanceImport(gateway: Gateway) {
  const attendance = gateway.part(attendanceBook);
  const book = gateway.part(hrBook);
  const people = gateway.part(directory);
  /** By device and event */
  const taken = new Set<string>();

  return { confirm, preview };

  async function preview(call: Call): Promise<AttendanceImportPreview> {
    const { fileHash, rows } = await read(call);
    // Rows that are fine but neither first in nor last out remain valid; only their explanation
    // changes to say so. The event itself is taken out of the answer.
    const counted = countedOf(rows);
    const valid = rows.filter(({ event }) => event).length;
    return {
      fileHash,
      invalid: rows.length - valid,
      rows: rows.map(({ event, ...row }) => ({
        ...row,
        ...(event && !counted.has(event) && { explanation: '当天以最早上班、最晚下班打卡为准' }),
      })),
      valid,
    };
  }

  // Works from the file as sent now, not from anything remembered of the preview, which is why the
  // hash has to be compared.
  async function confirm(call: Call): Promise<undefined> {
    const { fileHash, rows } = await read(call);
    if (fileHash !== call.body.fileHash) throw refused('文件或来源已更换，请重新预检。');
    // One faulty row stops the whole import before the first record is stored, so no file is taken
    // in part.
    if (rows.some(({ event }) => !event)) throw refused('有错误行，请修正文件后重新预检。');
    const counted = countedOf(rows);
    for (const { event, eventId } of rows) {
      // Event ids are told apart by device, as two devices may use the same number. A file
      // confirmed twice stores nothing the second time. Rows that did not count are remembered as
      // well.
      const key = `${call.body.device} ${eventId}`;
      if (event && counted.has(event) && !taken.has(key)) store(event, call.user);
      taken.add(key);
    }
  }

  async function read({ body, files, tenantId }: Call) {
    const file = files.get('file');
    const device = String(body.device ?? '').trim();
    if (!file) throw refused('请选择CSV或XLSX文件。');
    if (!device || device.length > 64) throw refused('请填写不超过64字的设备 / 来源编号。');
    const [head, ...lines] = await tableOf(file, String(body.format));
    // Blanks or a byte order mark around a header do not keep it from matching. Columns are found
    // by name, so their order is free and further ones are ignored.
    const names = (head?.cells ?? []).map((header) => header.replace(/^\uFEFF/, '').trim());
    const missing = columns.filter((column) => !names.includes(column));
    if (missing.length > 0) throw refused(`文件缺少列：${missing.join('、')}。`);
    if (lines.length === 0 || lines.length > mostEvents) {
      throw refused(`文件须有1至${mostEvents}条事件。`);
    }
    const seen = new Set<string>();
    const rows = lines.map(({ cells, line }): ReadRow => {
      // A row shorter than the header gives empty texts for the missing cells, which eventOf then
      // reports.
      const row = Object.fromEntries(
        columns.map((column) => [column, cells[names.indexOf(column)]?.trim() ?? '']),
      );
      const { eventId = '' } = row;
      // The first row with an id stands and later ones are faulty, even if the first had a fault
      // itself.
      const repeated = seen.has(eventId);
      seen.add(eventId);
      const found = repeated ? '文件内事件编号重复' : eventOf(row, tenantId);
      const place = { eventId, line };
      // eventOf returns a text for a fault and an object for a punch, so the type alone decides
      // the status.
      if (typeof found === 'string') return { ...place, explanation: found, status: '错误' };
      return { ...place, event: found, explanation: noteOn(found, tenantId), status: '通过' };
    });
    // Covers the device and the cells of the data rows, not the bytes of the file or its header.
    // Changing the device or any cell after the preview gives another hash; JSON keeps the borders
    // between cells, so moving text from one cell to the next shows too.
    const digest = await crypto.subtle.digest(
      'SHA-256',
      new TextEncoder().encode(`${device}\n${JSON.stringify(lines.map(({ cells }) => cells))}`),
    );
    return { fileHash: hexOf(new Uint8Array(digest)), rows };
  }

  /** The punch of a row, or what is wrong with it. */
  function eventOf(row: Record<string, string>, tenantId: string): PunchEvent | string {
    // The first check that fails names the fault, and later ones build on earlier ones: the shift
    // can be sought only once the employee is known.
    const { action = '', employeeIdentifier = '', eventId, occurredAt = '', shiftId } = row;
    if (!eventId) return '缺少事件编号';
    // The profile holds the number of the day on which it was made.
    const profile = book.ofKind(tenantId, 'EMPLOYEE').find(({ data, id }) => {
      const { staffNo } = people.staffMember(String(data.staffId)) ?? {};
      return [staffNo, `id:${id}`].includes(employeeIdentifier);
    });
    if (!profile) return '没有这个工号或任职档案';
    const { subjectUserId } = profile;
    // Seeks by id or title among the shifts in force for this employee, so an inactive or foreign
    // shift counts as not found.
    const shift = attendance
      .shiftsOf(tenantId, subjectUserId)
      .find(({ id, title }) => [id, title].includes(shiftId ?? ''));
    if (!shift) return '班次未启用或不适用该员工';
    if (action !== 'IN' && action !== 'OUT') return '动作须为IN或OUT';
    // A time without a zone would be read in the server's own, so Z or an offset such as +08:00 is
    // required. A text of the right shape that is no real time also ends as NaN.
    const at = /T.*(?:Z|[+-]\d{2}:\d{2})$/.test(occurredAt) ? Date.parse(occurredAt) : Number.NaN;
    if (Number.isNaN(at)) return '时刻须带时区，例如2026-10-04T09:00:00+08:00';
    if (at > gateway.clock.now()) return '时刻还没有到';
    // The day is that of Shanghai, whatever offset the file used: 17:00Z is already 01:00 of the
    // next day there.
    const day = shanghaiToday(at);
    if (!attendance.appliesOn(shift, day)) return '该班次当天不上班';
    return { action, at, day, shift, subjectUserId };
  }

  // Tells in the preview what store will do, by the same test: a time already recorded for that
  // action is kept.
  function noteOn({ action, day, subjectUserId }: PunchEvent, tenantId: string): string {
    const ofDay = attendance.ofDay(tenantId, subjectUserId, day);
    const known = action === 'IN' ? ofDay?.data.effectiveIn : ofDay?.data.effectiveOut;
    return known ? '当天已有记录，导入时保留原记录' : '可以导入';
  }

  /** What is there already stays. */
  function store({ action, at, day, shift, subjectUserId }: PunchEvent, user: GatewayUser): void {
    const moment = new Date(at).toISOString();
    // Original and effective time start out equal.
    const own =
      action === 'IN'
        ? { effectiveIn: moment, originalIn: moment }
        : { effectiveOut: moment, originalOut: moment };
    const ofDay = attendance.ofDay(user.tenantId ?? '', subjectUserId, day);
    if (!ofDay) {
      // The day's first punch creates the record, with marks from this one time; the missing side
      // counts as neither late nor early.
      const data = { ...own, ...attendance.marksOf(shift, own) };
      attendance.add(user, { data, day, shift, subjectUserId }, `PUNCH_${action}`);
      return;
    }
    const known = action === 'IN' ? ofDay.data.effectiveIn : ofDay.data.effectiveOut;
    if (known) return;
    // The new time joins those already there before the marks are worked out, so a departure added
    // later does not wipe the mark of a late arrival.
    const data = { ...ofDay.data, ...own };
    const changed = { data: { ...data, ...attendance.marksOf(shift, data) } };
    book.change(ofDay, user, `PUNCH_${action}`, changed);
  }
}

/** Whoever comes and goes several times a day came with the first punch and went with the last. */
function countedOf(rows: readonly ReadRow[]): Set<PunchEvent> {
  // Arrivals at 08:55 and 13:00 with departures at 12:00 and 18:00 leave 08:55 and 18:00. Of two
  // equal times the earlier row stays.
  const counted = new Map<string, PunchEvent>();
  for (const { event } of rows) {
    if (!event) continue;
    const { action, at, day, subjectUserId } = event;
    const key = `${subjectUserId} ${day} ${action}`;
    const other = counted.get(key);
    if (!other || (action === 'IN' ? at < other.at : at > other.at)) counted.set(key, event);
  }
  // Holds the event objects themselves, so has() works only with rows from the same read.
  return new Set(counted.values());
}

async function tableOf(file: File, format: string): Promise<TableRow[]> {
  try {
    // Awaited inside the try, since otherwise a rejected read would pass the catch by.
    return await readTable(file, format);
  } catch (error) {
    // Only a refused table becomes an answer for the user; other errors go on unchanged.
    if (!(error instanceof TableRefused)) throw error;
    const { line, message } = error;
    // The line is named when there is one, as in "第3行：". A message without an entry in
    // FILE_REFUSALS is shown as it is.
    throw refused(`${line ? `第${line}行：` : ''}${FILE_REFUSALS[message] ?? message}`);
  }
}
