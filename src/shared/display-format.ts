const DASH = '—';

/** Ids of the services look like this; nobody is ever shown one in place of a name. */
const rawId =
  /^(?:[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}|[0-9a-f]{24,}|\d{12,})$/i;

type NameSource =
  | ((userId: string) => null | string | undefined)
  | Readonly<Record<string, null | string | undefined>>
  | ReadonlyMap<string, string>
  | null
  | undefined;

interface UserNameOptions {
  emptyText?: string;
  loading?: boolean;
  /** The signed-in user, whose own name needs no look-up. */
  self?: null | { name?: null | string; userId?: null | string };
  unavailableText?: string;
}

/** For `<time :datetime="iso" :title="title">{{ text }}</time>`. */
export interface DateTimeCell {
  iso: string;
  text: string;
  title: string;
}

interface DecimalOptions {
  /** A prefix such as "¥". */
  currency?: string;
  emptyText?: string;
  minFractionDigits?: number;
}

export function textOrDash(value: unknown, dash = DASH): string {
  const text = value === null || value === undefined ? '' : String(value);
  return text.trim() === '' ? dash : text;
}

export function formatUserName(
  userId: null | string | undefined,
  source: NameSource,
  options: UserNameOptions = {},
): string {
  const id = userId?.trim();
  if (!id) return options.emptyText ?? DASH;
  const showable = (name: null | string | undefined) => {
    const text = name?.trim();
    return text && text !== id && !rawId.test(text) ? text : undefined;
  };
  const own = options.self?.userId === id ? showable(options.self.name) : undefined;
  const name = own ?? showable(findName(id, source));
  if (name) return name;
  return options.loading ? '姓名加载中…' : (options.unavailableText ?? '暂不可用');
}

/** A calendar date has no zone; an instant shows in the device's zone, its title in Shanghai time. */
export function formatDateTimeCell(value: Date | null | number | string | undefined): DateTimeCell {
  const date = typeof value === 'string' ? /^\d{4}-\d{2}-\d{2}$/.exec(value.trim())?.[0] : null;
  if (date) return isCalendarDate(date) ? { iso: date, text: date, title: date } : emptyCell();
  if (value === null || value === undefined || value === '') return emptyCell();
  const moment = new Date(value);
  if (Number.isNaN(moment.getTime())) return emptyCell();
  const year = writeYear(moment.getFullYear());
  return {
    iso: moment.toISOString(),
    text: `${year}-${pad(moment.getMonth() + 1)}-${pad(moment.getDate())} ${pad(moment.getHours())}:${pad(moment.getMinutes())}`,
    title: `${shanghaiClock(moment)} 上海时间（UTC+8）`,
  };
}

/** Groups the digits of a decimal text without rounding; a text that is no number comes back unchanged. */
export function formatDecimal(
  value: null | number | string | undefined,
  { currency = '', emptyText = DASH, minFractionDigits = 2 }: DecimalOptions = {},
): string {
  if (value === null || value === undefined) return emptyText;
  if (typeof value === 'number' && !Number.isFinite(value)) return emptyText;
  const text = String(value).trim();
  if (text === '') return emptyText;
  const parts = /^([+-]?)(\d*)(?:\.(\d*))?(?:e([+-]?\d+))?$/i.exec(text.replaceAll(',', ''));
  const [, sign = '', whole = '', fraction = '', exponent = '0'] = parts ?? [];
  // An exponent of any size would unfold into a text of that length.
  if (!(whole + fraction) || Math.abs(Number(exponent)) > 1000) return text;

  const { decimals, integer } = placePoint(whole + fraction, whole.length + Number(exponent));
  const cents = decimals.padEnd(Math.max(0, minFractionDigits), '0');
  const minus = sign === '-' && /[1-9]/.test(integer + decimals) ? '-' : '';
  const grouped = integer.replace(/\B(?=(?:\d{3})+$)/g, ',');
  return `${minus}${currency}${grouped}${cents && `.${cents}`}`;
}

/** Whether two decimal texts are the same number, however they are written. */
export function sameDecimal(one: string, other: string): boolean {
  const [plain, otherPlain] = [one, other].map((text) =>
    formatDecimal(text, { minFractionDigits: 0 })
      .replace(/(\.\d*?)0+$/, '$1')
      .replace(/\.$/, ''),
  );
  return plain === otherPlain;
}

function placePoint(digits: string, point: number): { decimals: string; integer: string } {
  const all = '0'.repeat(Math.max(0, -point)) + digits.padEnd(point, '0');
  const position = Math.max(0, point);
  return {
    decimals: all.slice(position),
    integer: all.slice(0, position).replace(/^0+/, '') || '0',
  };
}

function findName(id: string, source: NameSource): null | string | undefined {
  if (!source) return undefined;
  if (typeof source === 'function') return source(id);
  if (source instanceof Map) return source.get(id) as string | undefined;
  const record = source as Readonly<Record<string, null | string | undefined>>;
  return Object.hasOwn(record, id) ? record[id] : undefined;
}

function emptyCell(): DateTimeCell {
  return { iso: '', text: DASH, title: '' };
}

function isCalendarDate(date: string): boolean {
  const [year = 0, month = 0, day = 0] = date.split('-').map(Number);
  const leap = (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0;
  const length = [31, leap ? 29 : 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31][month - 1] ?? 0;
  return day >= 1 && day <= length;
}

function shanghaiClock(moment: Date): string {
  const wall = new Date(moment.getTime() + 8 * 3_600_000);
  const date = `${writeYear(wall.getUTCFullYear())}-${pad(wall.getUTCMonth() + 1)}-${pad(wall.getUTCDate())}`;
  return `${date} ${pad(wall.getUTCHours())}:${pad(wall.getUTCMinutes())}:${pad(wall.getUTCSeconds())}`;
}

/** Years outside 0 to 9999 as ISO 8601 writes them: a sign and six digits. */
function writeYear(year: number): string {
  if (year >= 0 && year <= 9999) return String(year).padStart(4, '0');
  return `${year < 0 ? '-' : '+'}${String(Math.abs(year)).padStart(6, '0')}`;
}

function pad(value: number): string {
  return String(value).padStart(2, '0');
}
