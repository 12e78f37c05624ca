/*
 * Backs the drawer for one opportunity by feeding the generic record drawer with the opportunity's
 * form, labels, duplicate search and version. One form serves three ways of saving: an edit goes
 * to `change`, a form raised from a follow-up goes to `convert`, and otherwise a new record is
 * created after a search for the same name. `refusal` gathers what still stands in the way, and
 * `save` does nothing while it has text or the form is read-only. Drawer, conversion and contacts
 * hold separate state, so they have to be cleared together.
 */
import { computed } from 'vue';

import { describeRecordReadFailure } from '@/api/failures/record-failure';
import {
  createOpportunityApi,
  getOpportunityRecordApi,
  updateOpportunityApi,
} from '@/api/sales/opportunity-records';
import type { Opportunity, OpportunityRecord } from '@/api/sales/opportunity-records';
import { validateOpportunityFields } from '@/api/sales/opportunity-rules';
import type { SubrecordList } from '@/records/sales/subrecords';
import { KnownReason } from '@/records/desktop/use-page-work';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';

import {
  emptyOpportunityForm,
  formOfOpportunity,
  OPPORTUNITY_FIELD_LABELS,
  opportunityFieldsOf,
} from './opportunity-form';
import type { OpportunityForm } from './opportunity-form';
import { findSameName, sameNameText } from './same-name';
import { useCustomerContacts } from './use-customer-contacts';
import { alreadyLinkedText, useFollowUpConversion } from './use-follow-up-conversion';

const SAVED_TEXT = '商机资料已保存。';

/** One opportunity: read, edited, made anew, or raised from a follow-up. */
export function useOpportunityDrawer(options: {
  list: SubrecordList<OpportunityRecord>;
  /** Opens the page on one opportunity. */
  locate: (id: string) => Promise<unknown>;
  work: PageWork;
}) {
  const { list, locate, work } = options;
  const conversion = useFollowUpConversion();
  const drawer = useRecordDrawer<OpportunityRecord, OpportunityForm>({
    allows: ({ canEdit }, edit) => canEdit || !edit,
    emptyForm: emptyOpportunityForm,
    findSame,
    formOf: formOfOpportunity,
    idOf: ({ opportunity }) => opportunity.id,
    labels: OPPORTUNITY_FIELD_LABELS,
    given: list.given,
    // `contacts` is declared further down and itself needs the drawer's form. The arrow puts off
    // the access until a drawer opens; handing over `contacts.load` directly would throw here.
    onOpened: () => contacts.load(),
    read: getOpportunityRecordApi,
    versionOf: ({ opportunity }) => opportunity.updatedAt,
    work,
  });
  const { editable, form, mode, record } = drawer;
  const contacts = useCustomerContacts({ customerId: () => form.customerId, work });

  // Once an existing opportunity is chosen as the link target, the typed fields are not checked.
  // The stored close date is handed to the rules for an edit only; a new opportunity passes
  // undefined.
  const fault = computed(() =>
    conversion.linkTo.value
      ? ''
      : validateOpportunityFields(
          form,
          mode.value === 'edit' ? record.value?.opportunity.expectedCloseDate : undefined,
        ),
  );
  /** Why the form cannot be saved yet. */
  const refusal = computed(() => {
    // Empty text here does not mean that the form may be saved, which is why `save` asks for
    // `editable` as well. Below, the first obstacle wins: confirmation, then customer, then
    // fields.
    if (!editable.value) return '';
    if (conversion.source.value && !conversion.confirmed.value)
      return '请先核对这条跟进并勾选确认。';
    if (mode.value === 'create' && !list.isCreatable(form.customerId)) return '请选择所属客户。';
    return fault.value;
  });

  // The spread comes first so that `clear` and `save` from here replace the drawer's own. Put
  // last, it would bring back a `clear` that leaves conversion and contacts filled.
  return {
    ...drawer,
    chooseCustomer,
    clear,
    contacts,
    conversion,
    create,
    fault,
    refusal,
    save,
  };

  function clear() {
    drawer.clear();
    conversion.clear();
    contacts.clear();
  }

  function chooseCustomer(customerId: string): Promise<void> {
    form.customerId = customerId;
    // The chosen contact belonged to the former customer. The new customer id must be in the form
    // before `load`, because the contacts look it up through a getter.
    form.primaryContactId = '';
    return contacts.load();
  }

  async function findSame({ customerId, name }: OpportunityForm): Promise<string | undefined> {
    // An opportunity already linked to the follow-up is reported ahead of one that merely has the
    // same name, and then the name is not looked up.
    const linked = await conversion.findLinked(customerId);
    if (linked) return alreadyLinkedText(linked.name);
    const same = await findSameName(customerId, name);
    return same && sameNameText(same);
  }

  async function save(): Promise<void> {
    if (!editable.value || refusal.value) return;
    if (mode.value === 'edit') return change();
    if (conversion.source.value) return convert();
    await drawer.save(async (isCurrent) => {
      // The name is searched again at the moment of saving. A search that fails stops the creation
      // with its own reason, rather than letting a possible duplicate through.
      const same = await findSameName(form.customerId, form.name).catch((error: unknown) => {
        throw new KnownReason(describeRecordReadFailure(error));
      });
      if (same) throw new KnownReason(sameNameText(same));
      // The drawer may have moved on during the search; then nothing is created.
      if (isCurrent()) await create();
    }, SAVED_TEXT);
  }

  async function create(): Promise<Opportunity> {
    // Taken before the request, so that the answer is compared with the customer that was sent,
    // even if the form changes meanwhile.
    const { customerId } = form;
    const created = await createOpportunityApi({
      ...opportunityFieldsOf(form),
      customerId,
      ownerUserId: list.members.selfId.value,
    });
    if (!created.id || created.customerId !== customerId) {
      throw new Error('Another opportunity was answered');
    }
    return created;
  }

  async function convert(): Promise<void> {
    const saved = await work.write(() =>
      conversion.convert(form.customerId, opportunityFieldsOf(form)),
    );
    // Without a saved result the drawer stays as it is. Otherwise the answer is the id on which
    // the page is opened.
    if (!saved) return;
    work.reset();
    work.tell(SAVED_TEXT);
    await locate(saved.answer);
  }

  async function change(): Promise<void> {
    const opportunity = record.value?.opportunity;
    if (!opportunity) return;
    await drawer.save(
      () =>
        updateOpportunityApi(opportunity.id, {
          ...opportunityFieldsOf(form),
          expectedUpdatedAt: opportunity.updatedAt,
        }),
      SAVED_TEXT,
    );
  }
}
