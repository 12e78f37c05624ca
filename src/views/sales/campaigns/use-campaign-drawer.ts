import { ref, shallowRef } from 'vue';

import {
  createMarketingRecordApi,
  getCampaignHistoryApi,
  updateMarketingRecordApi,
} from '@/api/sales/marketing';
import type {
  CampaignHistoryEntry,
  CampaignRecord,
  CampaignWriteReceipt,
} from '@/api/sales/marketing';
import { toCampaignPayload } from '@/api/sales/marketing-rules';
import type { AssignmentMembers } from '@/records/sales';
import type { MarketingWork } from '@/records/sales/use-marketing-work';

import { readCampaign, readCampaigns } from './campaign-answers';
import { useCampaignForm } from './use-campaign-form';

/** The open campaign, to look at, to change or to create. */
export function useCampaignDrawer(options: {
  members: AssignmentMembers;
  /** A receipt is given where the write must answer a link. */
  onSaved: (done: string, receipt?: { answer: CampaignWriteReceipt | undefined }) => unknown;
  work: () => MarketingWork;
}) {
  const { members, onSaved, work } = options;
  const task = ref<'create' | 'edit' | 'view'>();
  const record = shallowRef<CampaignRecord>();
  /** None when it could not be read */
  const history = shallowRef<readonly CampaignHistoryEntry[]>();
  const fields = useCampaignForm({ creating: () => task.value === 'create', members });

  return {
    clear,
    create,
    dirty: () => task.value !== 'view' && fields.dirty.value,
    fields,
    history,
    record,
    reread,
    save,
    show,
    task,
  };

  function clear() {
    task.value = undefined;
    record.value = undefined;
    history.value = undefined;
    fields.clear();
  }

  async function create(): Promise<void> {
    work().reset();
    work().failure.value = '';
    if (!(await work().panelsReady())) return;
    task.value = 'create';
    fields.start();
  }

  async function show(id: string, wanted: 'edit' | 'view'): Promise<void> {
    work().reset();
    await work().read(async (isCurrent) => {
      const [fresh, entries, ready] = await Promise.all([
        readCampaign(id),
        getCampaignHistoryApi(id).catch(() => undefined),
        work().panelsReady(),
      ]);
      if (!isCurrent() || !ready) return;
      record.value = fresh;
      history.value = entries;
      fields.fill(fresh.campaign);
      task.value = wanted === 'edit' && fresh.edit ? 'edit' : 'view';
    });
  }

  async function save(): Promise<void> {
    if (fields.fault.value || members.unavailable.value) return;
    const payload = toCampaignPayload(fields.form);
    const campaign = record.value?.campaign;
    if (!campaign) {
      const numberReservationId = fields.number.reservationId.value;
      const body = { ...payload, ...(numberReservationId && { numberReservationId }) };
      await work().write(
        () => createMarketingRecordApi(body),
        (answer) => onSaved('活动已创建。', { answer }),
      );
      return;
    }
    const { coverStorageKey, id, singleSubmission, updatedAt: expectedUpdatedAt } = campaign;
    const kept = { coverStorageKey, expectedUpdatedAt, singleSubmission };
    await work().write(
      () => updateMarketingRecordApi(id, { ...payload, ...kept }),
      () => onSaved('活动已保存。'),
    );
  }

  /** After an open outcome: what is stored now, below what was typed. */
  async function reread(): Promise<string | undefined> {
    const isCurrent = work().isCurrent();
    const before = record.value;
    if (!before) return task.value === 'create' ? lookUpCreated() : undefined;
    const fresh = await readCampaign(before.campaign.id);
    if (!isCurrent() || fresh.campaign.updatedAt === before.campaign.updatedAt) return undefined;
    record.value = fresh;
    return fields.renew(fresh.campaign);
  }

  async function lookUpCreated(): Promise<string | undefined> {
    const code = fields.form.code.trim();
    const { items } = await readCampaigns({ keyword: code, page: 1, size: 100 });
    return items.some(({ campaign }) => campaign.code === code)
      ? `已有编号为“${code}”的活动，请先核对是否已经建立。`
      : undefined;
  }
}
