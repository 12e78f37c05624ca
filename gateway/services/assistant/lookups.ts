/*
 * Finds records for the other scripts in two ways. search goes through the kinds of record whose
 * pages the user has, asks for a short list of each and concludes with links, falling back to the
 * figures when nothing was found. findOne narrows a name down to one record, asking the user when
 * several remain, and returns it to the calling script; the two descriptors at the end tell it
 * where customers and opportunities are listed and how they are named. Found is the common shape
 * that both ways and the links work with.
 */
import type { ContactRecordPage } from '../../../src/api/sales/contact-records';
import type { CustomerRecordPage } from '../../../src/api/sales/customer-records';
import type { LeadRecordPage } from '../../../src/api/sales/leads';
import type {
  OpportunityRecord,
  OpportunityRecordPage,
} from '../../../src/api/sales/opportunity-records';
import type { BusinessRecordPage } from '../../../src/api/sales/trade-records';
import { matchesKeyword, searchText } from '../../../src/shared/search-text';
import { formatShanghaiDate } from '../../../src/shared/shanghai-time';
import { groupedAmount } from '../../core/money';
import { answerFigures } from './figures';
import { ask, call, conclude, useTool } from './script';
import type { Desk, Script } from './script';

export interface Found {
  /** What tells it from others of the same name */
  detail?: string;
  id: string;
  name: string;
}

/**
 * The list function takes a finished query string and returns one page of records with the total
 * of all matches. The path serves twice: as the base of the links and, without its query, as the
 * key of the page right.
 */
interface Kind {
  label: string;
  list: (desk: Desk, query: string) => Script<{ found: Found[]; total: number }>;
  /** Looked for by number; by name only when it is asked for. */
  numbered?: boolean;
  path: string;
}

/**
 * Holds for each kind by itself, so a search over several kinds can show more than five lines.
 */
const most = 5;
const api = '/crm-api/v1';

/** Everything that can be looked for by name, as far as the user has its page. */
const kinds: readonly Kind[] = [
  {
    label: '客户',
    *list(desk, query) {
      const path = `${api}/customer-records?${query}`;
      const { items, total } = yield* call<CustomerRecordPage>(desk, 'GET', path);
      return { found: items.map(({ customer }) => customer), total };
    },
    path: '/sales/customers',
  },
  {
    label: '商机',
    *list(desk, query) {
      const path = `${api}/opportunity-records/page?${query}`;
      const { items, total } = yield* call<OpportunityRecordPage>(desk, 'GET', path);
      const found = items.map(({ expectedAmountText, opportunity: { currency, id, name } }) => ({
        detail: `${groupedAmount(expectedAmountText)} ${currency}`,
        id,
        name,
      }));
      return { found, total };
    },
    path: '/sales/opportunities',
  },
  {
    label: '联系人',
    *list(desk, query) {
      const path = `${api}/contact-records/page?${query}`;
      const { items, total } = yield* call<ContactRecordPage>(desk, 'GET', path);
      const found = items.map(({ contact: { displayName, id }, customerName }) => ({
        detail: customerName,
        id,
        name: displayName,
      }));
      return { found, total };
    },
    path: '/sales/contacts',
  },
  {
    label: '线索',
    *list(desk, query) {
      const path = `${api}/lead-records?${query}`;
      const { items, total } = yield* call<LeadRecordPage>(desk, 'GET', path);
      const found = items.map(({ lead: { createdAt, id, name } }) => ({
        detail: `${formatShanghaiDate(createdAt)}建立`,
        id,
        name,
      }));
      return { found, total };
    },
    path: '/sales/leads',
  },
  tradeKind('合同', 'contracts', '/sales/commercial?tab=contracts'),
  tradeKind('回款', 'payments', '/sales/commercial?tab=payments'),
  tradeKind('发票', 'invoices', '/sales/invoices'),
];

/**
 * Contracts, payments and invoices differ only in label, address segment and page. A missing
 * customer or amount is filtered out of the detail, so no separator is left hanging.
 */
function tradeKind(label: string, kind: 'contracts' | 'invoices' | 'payments', path: string): Kind {
  return {
    label,
    *list(desk, query) {
      const address = `${api}/business-records/${kind}/page?${query}`;
      const { items, total } = yield* call<BusinessRecordPage>(desk, 'GET', address);
      const found = items.map(({ amountText, customerName, data, id }) => ({
        detail: [customerName, amountText && `${groupedAmount(amountText)} ${data.currency}`]
          .filter(Boolean)
          .join(' · '),
        id,
        name: String(data.number),
      }));
      return { found, total };
    },
    numbered: true,
    path,
  };
}

/** Brackets of a name would end the link. */
export const linkTo = (path: string, { id, name }: Found): string => {
  const label = name.replaceAll('[', '［').replaceAll(']', '］').replaceAll('\n', ' ');
  // A path that has a query already is continued with &: /sales/commercial?tab=contracts becomes
  // /sales/commercial?tab=contracts&entityId=… . The label is cut after the brackets are replaced,
  // so the cut cannot damage the link itself.
  return `[${label.slice(0, 120)}](${path}${path.includes('?') ? '&' : '?'}entityId=${id})`;
};

/**
 * Page rights are keyed by the bare path: both tabs of /sales/commercial depend on the same entry.
 */
const pageOf = ({ path }: Kind): string => path.split('?')[0] ?? '';

/** A kind may be named before or behind: 客户 云杉, 云杉的商机. */
function kindAsked(words: string): { asked: readonly Kind[]; keyword: string } {
  // “客户 云杉” gives before=客户 and after=云杉; “云杉的商机” gives name=云杉 and behind=商机. Where both forms
  // fit, the one in front wins: “客户 云杉的商机” looks among customers for 云杉的商机.
  const labels = kinds.map(({ label }) => label).join('|');
  const [, before, after] = new RegExp(`^(${labels})[：:\\s]+(.+)$`).exec(words) ?? [];
  const [, name, behind] = new RegExp(`^(.+?)的(${labels})$`).exec(words) ?? [];
  const named = kinds.filter(({ label }) => label === (before ?? behind));
  // Without a named kind, the numbered ones join in only when the words hold three digits in a
  // row, as HT-2027 does; a plain name leaves out contracts, payments and invoices.
  const usual = kinds.filter(({ numbered }) => !numbered || /\d{3}/.test(words));
  return { asked: named.length > 0 ? named : usual, keyword: after ?? name ?? words };
}

export function* search(desk: Desk, words: string): Script {
  const { asked, keyword } = kindAsked(words);
  const query = new URLSearchParams({ keyword, size: String(most) }).toString();
  const lines: string[] = [];
  const counts: string[] = [];
  const pages = desk.user.pages;
  // Kinds without a page right are skipped silently, and the closing text speaks of the user's
  // range of rights.
  for (const { label, list, path } of asked.filter((kind) => pageOf(kind) in pages)) {
    const { found, total } = yield* list(desk, query);
    if (total > 0) counts.push(`${label}${total}条`);
    const described = found.map((record) =>
      [`${label}：${linkTo(path, record)}`, record.detail].filter(Boolean).join(' · '),
    );
    lines.push(...described);
    // With 12 matches and 5 of them listed, the line says that 7 more exist.
    if (total > found.length) lines.push(`${label}还有${total - found.length}条未列出`);
  }
  // Gets the full words and not the keyword, since a question may have been split at 的. When it
  // returns true it has concluded the session, and a second conclusion must not follow.
  if (lines.length === 0 && (yield* answerFigures(desk, words))) return;
  yield* useTool(desk, 'crm_search_records', counts.join('，') || '没有匹配的记录');
  yield* conclude(
    desk,
    lines.length > 0
      ? `与“${keyword}”有关的记录：\n${lines.join('\n')}`
      : `您的权限范围内没有与“${keyword}”有关的记录。`,
  );
}

/**
 * Describes one list endpoint to findOne. T is the raw item of the list, which is what the caller
 * gets back; nameOf is used just for comparing and showing.
 */
interface Kept<T> {
  /** Any other is meant only where none of these bears the name. */
  isInUse?: (record: T) => boolean;
  label: string;
  nameOf: (record: T) => Found;
  /** Whoever lacks it finds nothing. */
  page: string;
  path: string;
}

/** The one record that is meant; the user chooses when several bear the name. */
export function* findOne<T>(
  desk: Desk,
  keyword: string,
  { isInUse = () => true, label, nameOf, page, path }: Kept<T>,
): Script<T | undefined> {
  // The choice is made among at most the first 50 items that the server returns. Without the page
  // right no request is sent, and the user reads the same reply as for an unknown name.
  const query = new URLSearchParams({ keyword, size: '50' });
  const { items } =
    page in desk.user.pages
      ? yield* call<{ items: T[] }>(desk, 'GET', `${api}/${path}?${query}`)
      : { items: [] };
  // Only the name counts from here on, whatever else in a record the list may have matched.
  const named = items.filter((record) => matchesKeyword([nameOf(record).name], keyword));
  // An equal name beats one that merely contains the keyword: for 云杉, a record 云杉 is taken and
  // 云杉科技 is not offered. Both sides go through searchText, so the comparison is made on the
  // normalised form.
  const exact = named.filter((record) => searchText(nameOf(record).name) === searchText(keyword));
  const meant = exact.length > 0 ? exact : named;
  // Narrowed only when at least one is in use. Of two namesakes with one active, the active one is
  // taken without a question; if none is active, all of them stay.
  const found = meant.some(isInUse) ? meant.filter(isInUse) : meant;
  yield* useTool(desk, 'crm_search_records', `${label}${found.length}条`);
  if (found.length === 0) {
    yield* conclude(desk, `您的权限范围内没有名为“${keyword}”的${label}，本次未做任何操作。`);
    // Undefined comes back only after a conclusion, here and at the end, so callers simply return
    // and say nothing more.
    return undefined;
  }
  if (found.length === 1) return found[0];

  const names = found.map((record) => nameOf(record).name);
  const offered = found.map((record) => {
    const { detail, id, name } = nameOf(record);
    // The first and last position agree only for a name that occurs once. Namesakes get their
    // detail in brackets, as the user could not tell the options apart otherwise.
    const isAlone = names.indexOf(name) === names.lastIndexOf(name);
    return { id, label: isAlone ? name : `${name}（${detail}）`, record };
  });
  const { option, text } = yield* ask(desk, {
    options: offered.slice(0, 8).map(({ id, label }) => ({ id, label })),
    question: `有${found.length}个${label}的名称包含“${keyword}”，您指的是哪一个？`,
  });
  // Eight options are shown, but the answer is looked up among all that were found, so a further
  // one can be meant by typing its label exactly.
  const chosen = offered.find((one) => (option ? one.id === option : one.label === text))?.record;
  if (!chosen) yield* conclude(desk, `没有找到您所指的${label}，本次未做任何操作。`);
  return chosen;
}

export const customersByName = {
  // Customers in another status are offered only when no active one fits the name.
  isInUse: ({ customer }: CustomerRecordPage['items'][number]) => customer.status === 'ACTIVE',
  label: '客户',
  // The detail stands after the spread, so the customer number is what tells namesakes apart.
  nameOf: ({ customer }: CustomerRecordPage['items'][number]): Found => ({
    ...customer,
    detail: customer.customerNumber,
  }),
  page: '/sales/customers',
  path: 'customer-records',
};

/**
 * Has no isInUse, so by the default in findOne all opportunities count alike.
 */
export const opportunitiesByName = {
  label: '商机',
  nameOf: ({ customerName, expectedAmountText, opportunity }: OpportunityRecord): Found => ({
    ...opportunity,
    detail: `${customerName}，${groupedAmount(expectedAmountText)} ${opportunity.currency}`,
  }),
  page: '/sales/opportunities',
  path: 'opportunity-records/page',
};
