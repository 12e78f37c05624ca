/*
 * Creates records by operating the pages on the user's screen instead of posting them. A script
 * checks what was said, looks up or asks for what is missing, and hands onPage a list of steps
 * that open a page, fill its form and save. The result carries the receipt with the id of the new
 * record, from which the closing link is built; without a result the scripts end and add nothing.
 * Customers are resolved before a contact, an opportunity or a follow-up is entered, since those
 * forms need an id and not a name.
 */
import type { UiActionStep } from '../../../src/api/agent/ui-actions';
import { ask, call, conclude, onPage, useTool } from './script';
import type { Desk, Script } from './script';
import type { CustomerRecordPage } from '../../../src/api/sales/customer-records';
import type { FollowUpSubjectPage } from '../../../src/api/sales/follow-up-operations';
import { customersByName, findOne, linkTo } from './lookups';
import type { Found } from './lookups';
import { amountIn } from './opportunities';

/**
 * The steps are written here without a stepId.
 */
type Step = Omit<UiActionStep, 'stepId'>;

const goTo = (routePath: string): Step => ({ actionType: 'NAVIGATE_MENU', routePath });
const openForm: Step = { actionType: 'TRIGGER_TOOLBAR', targetRef: 'OPEN_CREATE_DRAWER' };
const fill = (fields: Record<string, boolean | string>): Step => ({
  actionType: 'FILL_FORM_DRAFT',
  params: { fields },
});
const choose = (selector: string, targetId: string): Step => ({
  actionType: 'SELECT_ENTITY_REF',
  params: { selector, targetId },
});
/**
 * Used for leads, tasks and reply drafts. Customers, contacts, opportunities and follow-ups take
 * saveForGood.
 */
const save = (summary: string): Step => ({ actionType: 'SAVE_NEW_DRAFT_RECORD', summary });
/** What cannot be withdrawn afterwards is asked about before, in either mode. */
const saveForGood = (summary: string): Step => ({ ...save(summary), draftModeEligible: false });
/**
 * The order is that of a person at the screen: the drawer can be filled only once it is open on
 * the right page. The last step is passed in, so that the caller decides between the two ways of
 * saving.
 */
const create = (path: string, fields: Record<string, string>, last: Step): Step[] => [
  goTo(path),
  openForm,
  fill(fields),
  last,
];

/** What was said; the rest keeps what the form begins with. */
const given = (fields: Record<string, string>) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value));

export function* newLead(desk: Desk, name: string, ...told: string[]): Script {
  // The told values come in the order of the labels in the pattern for this script; the same holds
  // for the other scripts that take told. Changing one side alone would put values into the wrong
  // fields.
  const [companyName = '', contactName = '', intention = '', sourceNote = ''] = told;
  const fields = given({ companyName, contactName, intention, name, sourceNote });
  const summary = `新建线索：${name}`;
  const saved = yield* onPage(desk, summary, create('/sales/leads', fields, save(summary)));
  if (saved) yield* tellSaved(desk, '线索', '/sales/leads', name, saved);
}

export function* newCustomer(desk: Desk, name: string, ...told: string[]): Script {
  const [contact = '', customerNumber = '', reason = ''] = told;
  // Three outcomes share one string: stop for an end that has been concluded already, empty for a
  // new customer, and otherwise the id of the existing one.
  const known = yield* sameNamed(desk, name);
  if (known === 'stop') return;
  let customerId = known;
  if (!customerId) {
    const summary = `新建客户：${name}`;
    const fields = given({ customerNumber, name, reason: reason || '由智能体按指令建档' });
    const saved = yield* onPage(
      desk,
      summary,
      create('/sales/customers', fields, saveForGood(summary)),
    );
    if (!saved) return;
    // With a contact to add, the reply is left to addContact, so the user gets one closing message
    // for both records.
    customerId = saved.createdDraftReceipt?.targetId ?? '';
    if (!contact) return yield* tellSaved(desk, '客户', '/sales/customers', name, saved);
  }
  const customer = { id: customerId, name };
  // An earlier customer keeps the main contact that it has.
  if (contact) return yield* addContact(desk, customer, contact, !known);
  // Reached only for an existing customer and no contact, because a new one without a contact has
  // returned above.
  yield* conclude(desk, `客户已存在：${linkTo('/sales/customers', customer)}，未重复建档。`);
}

export function* newContact(
  desk: Desk,
  contact: string,
  customerName = '',
  businessRole = '',
): Script {
  const record = yield* customerOf(desk, customerName);
  // Passes false for primary: a contact added by itself does not become the main contact through
  // this step.
  if (record) yield* addContact(desk, record.customer, contact, false, businessRole);
}

function* customerOf(desk: Desk, named: string) {
  // Asks only when the instruction names no customer. When findOne returns undefined it has told
  // the user why, so the callers just stop.
  const { text } = named ? { text: named } : yield* ask(desk, { question: '属于哪个客户？' });
  return yield* findOne(desk, text, customersByName);
}

/**
 * Shared by newCustomer and newContact; primary is true only for a customer that was created in
 * the same run. The flag is set outside given, which would drop a false value and leave the form
 * at its own default.
 */
function* addContact(
  desk: Desk,
  customer: Found,
  contact: string,
  primary: boolean,
  businessRole = '',
): Script {
  const summary = `为${customer.name}新建联系人：${contact}`;
  const added = yield* onPage(desk, summary, [
    goTo('/sales/contacts'),
    // The page may have been open since before the customer was filed.
    { actionType: 'TRIGGER_TOOLBAR', targetRef: 'REFRESH' },
    openForm,
    choose('customerId', customer.id),
    fill({ ...given({ businessRole }), name: contact, primary }),
    saveForGood(summary),
  ]);
  const person = added?.createdDraftReceipt;
  // Without a receipt there is no id to link to, so no success is reported.
  if (!person) return;
  const link = linkTo('/sales/contacts', { id: person.targetId, name: contact });
  const at = linkTo('/sales/customers', customer);
  yield* conclude(desk, `已为客户 ${at} 保存联系人 ${link}${primary ? '，并设为主联系人' : ''}。`);
}

/** The id of the customer to go on with, nothing for a new one. */
function* sameNamed(desk: Desk, name: string): Script<string> {
  const query = new URLSearchParams({ keyword: name, size: '50' });
  const path = `/crm-api/v1/customer-records?${query}`;
  const { items } = yield* call<CustomerRecordPage>(desk, 'GET', path);
  // The keyword search can return more than namesakes, so names are compared for strict equality:
  // 云杉科技 does not stop a new 云杉.
  const known = items.filter(({ customer }) => customer.name === name);
  const found = known.length > 0 ? `已有同名客户${known.length}条` : '没有同名客户';
  yield* useTool(desk, 'crm_search_records', found);
  if (known.length === 0) return '';
  // Free text is off because the answer must be an id: that of a customer, new or stop. Customer
  // numbers are shown only when several namesakes have to be told apart.
  const { option } = yield* ask(desk, {
    allowFreeText: false,
    options: [
      ...known.slice(0, 8).map(({ customer: { customerNumber, id } }) => ({
        id,
        label: known.length > 1 ? `使用已有客户（${customerNumber}）` : '使用已有客户',
      })),
      { id: 'new', label: '另建一个同名客户' },
      { id: 'stop', label: '不再继续' },
    ],
    question: `已有名为“${name}”的客户，如何处理？`,
  });
  if (option === 'new') return '';
  // An empty answer is treated like stop, so a new customer is created beside a namesake only on
  // the explicit choice of new.
  if (option && option !== 'stop') return option;
  yield* conclude(desk, '已停下，没有新建任何记录。');
  return 'stop';
}

const PRIORITIES: Readonly<Record<string, string>> = { 低: 'LOW', 普通: 'NORMAL', 高: 'HIGH' };

export function* newTask(desk: Desk, title: string, ...told: string[]): Script {
  const [description = '', wanted = '', due = ''] = told;
  const priority = PRIORITIES[wanted] ?? '';
  // A day without a time means its end: 2027-01-15 becomes 2027-01-15T23:59, while 2027-01-15
  // 18:00 becomes 2027-01-15T18:00.
  const [, day, time = '23:59'] = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d))?$/.exec(due) ?? [];
  // What was said but not understood stops the task; what was left out passes, and given then
  // drops the empty field.
  if ((wanted && !priority) || (due && !day)) {
    return yield* conclude(
      desk,
      '没有看懂优先级或截止时间，本次未新建任务。例如：优先级 高，截止 2027-01-15 18:00。',
    );
  }
  const fields = given({ description, dueAt: day ? `${day}T${time}` : '', priority, title });
  const summary = `新建任务：${title}`;
  const saved = yield* onPage(desk, summary, create('/office/tasks', fields, save(summary)));
  if (saved) yield* conclude(desk, `任务“${title}”已保存在 [我的任务](/office/tasks) 中。`);
}

/** Amount and date are the user's to say. */
export function* newOpportunity(desk: Desk, name: string, ...told: string[]): Script {
  const [customerName = '', amount = '', closes = ''] = told;
  const record = yield* customerOf(desk, customerName);
  if (!record) return;
  // If either value is missing, both are asked for again and the answer replaces the one that was
  // given. Joining given values into one text lets the same parsing serve both ways.
  const { text } =
    amount && closes
      ? { text: `${amount}，${closes}` }
      : yield* ask(desk, {
          question: `商机“${name}”预计金额多少、何时成交？`,
          reason: '例如：86万，2027-03-31',
        });
  const [expectedCloseDate = ''] = /\d{4}-\d{2}-\d{2}/.exec(text) ?? [];
  // The date is taken out first, so that its digits cannot be read as the amount: “86万，2027-03-31”
  // leaves “86万，” for amountIn.
  const rest = text.replace(expectedCloseDate, '');
  const expectedAmount = amountIn(rest);
  if (!expectedCloseDate || !expectedAmount) {
    return yield* conclude(
      desk,
      '没有看懂金额或日期，本次未新建商机。金额按人民币填写，例如：86万，2027-03-31。',
    );
  }
  const summary = `为${record.customer.name}新建商机：${name}`;
  // Refreshes before the form opens for the same reason as with contacts: the customer may be
  // newer than the open page.
  const saved = yield* onPage(desk, summary, [
    goTo('/sales/opportunities'),
    { actionType: 'TRIGGER_TOOLBAR', targetRef: 'REFRESH' },
    openForm,
    choose('customerId', record.customer.id),
    fill({ currency: 'CNY', expectedAmount, expectedCloseDate, name }),
    saveForGood(summary),
  ]);
  if (saved) yield* tellSaved(desk, '商机', '/sales/opportunities', name, saved);
}

export function* followUp(desk: Desk, customerName: string, content: string): Script {
  const record = yield* findOne(desk, customerName, customersByName);
  if (!record) return;
  const { id, name } = record.customer;
  const link = `[${name}](/sales/follow-ups?subjectType=CUSTOMER&subjectId=${id})`;
  // One item is enough, as only total is read. The filter canWrite=true turns the request into a
  // check of whether this user may record a follow-up for the customer.
  const query = `subjectType=CUSTOMER&subjectId=${id}&canWrite=true&size=1`;
  const { total } = yield* call<FollowUpSubjectPage>(
    desk,
    'GET',
    `/crm-api/v1/follow-up-subjects/page?${query}`,
  );
  // Being able to find a customer does not include the right to write, so this is settled before
  // the page is touched.
  if (total === 0) {
    return yield* conclude(desk, `您可以查看客户 ${link}，但不能为其记录跟进，本次没有保存。`);
  }
  const summary = `为${name}记录跟进`;
  // No drawer is opened here, unlike for the other records: the subject is chosen and the note
  // filled in on the page itself.
  const saved = yield* onPage(desk, summary, [
    goTo('/sales/follow-ups'),
    choose('subject', id),
    fill({ activityType: 'NOTE', content }),
    saveForGood(summary),
  ]);
  if (saved) yield* conclude(desk, `已在客户 ${link} 下保存这条跟进。`);
}

/** For the conversation that is open on the desk; sending stays with the user. */
export function* draftReply(desk: Desk, content: string): Script {
  const summary = '保存渠道会话回复草稿';
  // No step selects a conversation, so the draft depends on the one that the user has open; the
  // last argument words the advice for when there is none.
  const saved = yield* onPage(
    desk,
    summary,
    [goTo('/channels/conversations'), fill({ content }), save(summary)],
    '请先在渠道沟通台打开要回复的会话，再重新下达指令。',
  );
  if (saved) yield* conclude(desk, '回复草稿已保存，尚未发送给客户，请核对后发送。');
}

function* tellSaved(
  desk: Desk,
  label: string,
  path: string,
  name: string,
  { createdDraftReceipt }: { createdDraftReceipt: null | { targetId: string } },
): Script {
  // Falls back to the bare name when the save came without a receipt, since a link needs the id.
  const record = createdDraftReceipt
    ? linkTo(path, { id: createdDraftReceipt.targetId, name })
    : name;
  yield* conclude(desk, `${label} ${record} 已保存。`);
}
