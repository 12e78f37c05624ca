import type { UiActionStep } from '../../../src/api/agent/ui-actions';
import { ask, call, conclude, onPage, useTool } from './script';
import type { Desk, Script } from './script';
import type { CustomerRecordPage } from '../../../src/api/sales/customer-records';
import { customersByName, findOne, linkTo } from './lookups';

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
const save = (summary: string): Step => ({ actionType: 'SAVE_NEW_DRAFT_RECORD', summary });

export function* newLead(desk: Desk, name: string): Script {
  const summary = `新建线索：${name}`;
  const saved = yield* onPage(desk, summary, [
    goTo('/sales/leads'),
    openForm,
    fill({ name }),
    save(summary),
  ]);
  if (saved) yield* tellSaved(desk, '线索', '/sales/leads', name, saved);
}

export function* newCustomer(desk: Desk, name: string, contact = ''): Script {
  const known = yield* sameNamed(desk, name);
  if (known === 'stop') return;
  let customerId = known;
  if (!customerId) {
    const summary = `新建客户：${name}`;
    const saved = yield* onPage(desk, summary, [
      goTo('/sales/customers'),
      openForm,
      fill({ name, reason: '由智能体按指令建档' }),
      save(summary),
    ]);
    if (!saved) return;
    customerId = saved.createdDraftReceipt?.targetId ?? '';
    if (!contact) return yield* tellSaved(desk, '客户', '/sales/customers', name, saved);
  }
  const customer = linkTo('/sales/customers', { id: customerId, name });
  if (!contact) return yield* conclude(desk, `客户已存在：${customer}，未重复建档。`);

  const summary = `为${name}新建联系人：${contact}`;
  const added = yield* onPage(desk, summary, [
    goTo('/sales/contacts'),
    // The page may have been open since before the customer was filed.
    { actionType: 'TRIGGER_TOOLBAR', targetRef: 'REFRESH' },
    openForm,
    choose('customerId', customerId),
    fill({ name: contact, primary: true }),
    save(summary),
  ]);
  const person = added?.createdDraftReceipt;
  if (!person) return;
  const link = linkTo('/sales/contacts', { id: person.targetId, name: contact });
  yield* conclude(desk, `已为客户 ${customer} 保存联系人 ${link}，并设为主联系人。`);
}

/** The id of the customer to go on with, nothing for a new one. */
function* sameNamed(desk: Desk, name: string): Script<string> {
  const query = new URLSearchParams({ keyword: name });
  const path = `/crm-api/v1/customer-records?${query}`;
  const { items } = yield* call<CustomerRecordPage>(desk, 'GET', path);
  const known = items.find(({ customer }) => customer.name === name);
  yield* useTool(desk, 'crm_search_records', known ? '已有同名客户1条' : '没有同名客户');
  if (!known) return '';
  const { option } = yield* ask(desk, {
    allowFreeText: false,
    options: [
      { id: 'use', label: '使用已有客户' },
      { id: 'new', label: '另建一个同名客户' },
      { id: 'stop', label: '不再继续' },
    ],
    question: `已有名为“${name}”的客户，如何处理？`,
  });
  if (option === 'use') return known.customer.id;
  if (option === 'new') return '';
  yield* conclude(desk, '已停下，没有新建任何记录。');
  return 'stop';
}

export function* followUp(desk: Desk, customerName: string, content: string): Script {
  const record = yield* findOne(desk, customerName, customersByName);
  if (!record) return;
  const { id, name } = record.customer;
  const summary = `为${name}记录跟进`;
  const saved = yield* onPage(desk, summary, [
    goTo('/sales/follow-ups'),
    choose('subject', id),
    fill({ activityType: 'NOTE', content }),
    save(summary),
  ]);
  if (!saved) return;
  const link = `[${name}](/sales/follow-ups?subjectType=CUSTOMER&subjectId=${id})`;
  yield* conclude(desk, `已在客户 ${link} 下保存这条跟进。`);
}

/** For the conversation that is open on the desk; sending stays with the user. */
export function* draftReply(desk: Desk, content: string): Script {
  const summary = '保存渠道会话回复草稿';
  const saved = yield* onPage(desk, summary, [
    goTo('/channels/conversations'),
    fill({ content }),
    save(summary),
  ]);
  if (saved) yield* conclude(desk, '回复草稿已保存，尚未发送给客户，请核对后发送。');
}

function* tellSaved(
  desk: Desk,
  label: string,
  path: string,
  name: string,
  { createdDraftReceipt }: { createdDraftReceipt: null | { targetId: string } },
): Script {
  const record = createdDraftReceipt
    ? linkTo(path, { id: createdDraftReceipt.targetId, name })
    : name;
  yield* conclude(desk, `${label} ${record} 已保存。`);
}
