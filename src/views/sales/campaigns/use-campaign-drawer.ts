/*
 * Runs the campaign drawer of the desktop page: reading a campaign with its history, filling the
 * form, and saving it as a new or changed campaign. The shared record drawer holds form, mode and
 * record, while the number reservation puts a proposed code into the form. `save` sends the form
 * through `work.write`, and success is passed to `onSaved`. After a create with an open outcome,
 * `findSame` looks for a campaign that already has the typed code.
 */
import { computed } from 'vue';

import {
  createMarketingRecordApi,
  getCampaignHistoryApi,
  reserveMarketingNumberApi,
  updateMarketingRecordApi,
} from '@/api/sales/marketing';
import type {
  CampaignHistoryEntry,
  CampaignRecord,
  CampaignWriteReceipt,
} from '@/api/sales/marketing';
import {
  emptyCampaignForm,
  toCampaignPayload,
  validateCampaignForm,
} from '@/api/sales/marketing-rules';
import type { CampaignForm } from '@/api/sales/marketing-rules';
import type { AssignmentMembers } from '@/records/sales';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { useNumberReservation } from '@/records/desktop/use-number-reservation';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';
import { toLocalDateTimeInput } from '@/shared/date-time-input';

import { readCampaign, readCampaigns } from './campaign-answers';

const NUMBER_MISSING = '暂未生成活动编号，请手工填写；管理员可检查编号规则。';
const NUMBER_HINTS = {
  disabled: NUMBER_MISSING,
  failed: NUMBER_MISSING,
  loading: '正在生成活动编号…',
  reserved: '已生成活动编号，可保留使用或按业务需要修改。',
};

export type CampaignDrawer = ReturnType<typeof useCampaignDrawer>;

interface ShownCampaign extends CampaignRecord {
  /** None when it could not be read */
  history?: readonly CampaignHistoryEntry[];
}

/** The open campaign, to look at, to change or to create. */
export function useCampaignDrawer(options: {
  members: AssignmentMembers;
  /** A receipt is given where the write must answer a link. */
  onSaved: (done: string, receipt?: { answer: CampaignWriteReceipt | undefined }) => unknown;
  work: PageWork;
}) {
  const { members, onSaved, work } = options;
  const drawer = useRecordDrawer<ShownCampaign, CampaignForm>({
    // A falsy `wanted` passes whatever the record says; anything else needs its `edit` flag.
    allows: ({ edit }, wanted) => edit || !wanted,
    emptyForm: emptyCampaignForm,
    findSame,
    formOf,
    // The user becomes the owner of a new campaign only if found in the member list; otherwise the
    // owner from the empty form stands.
    given: () => (isMember(members.selfId.value) ? { ownerUserId: members.selfId.value } : {}),
    idOf: ({ campaign }) => campaign.id,
    labels: { address: '地址', budget: '预算', name: '活动名称', summary: '简介' },
    // `number` is declared further down, so this callback may run only after the set-up is
    // through.
    onOpened: (opened) => opened === 'create' && number.reserve(),
    async read(id) {
      // Started before the campaign is read, so both requests run side by side. Its failure is
      // caught at once and leaves `history` undefined, while a failed campaign read still fails
      // the whole reading.
      const history = getCampaignHistoryApi(id).catch(() => undefined);
      return { ...(await readCampaign(id)), history: await history };
    },
    versionOf: ({ campaign }) => campaign.updatedAt,
    work,
  });
  const { form, mode, record } = drawer;
  const number = useNumberReservation({
    hints: NUMBER_HINTS,
    reserve: reserveMarketingNumberApi,
    // The reservation may answer after the user has typed a code; a code that is not blank is
    // kept.
    take: (code) => form.code.trim() || drawer.fill({ code }),
  });

  /** An owner who has left the company counts as none. */
  const fault = computed(() => {
    // The id is blanked for the check only. The form keeps it, so the field still holds what was
    // chosen.
    const ownerUserId = isMember(form.ownerUserId) ? form.ownerUserId : '';
    return validateCampaignForm({ ...form, ownerUserId }, mode.value === 'create');
  });

  // `clear` must come after the spread, or the drawer's own one would win and leave the number
  // reservation standing.
  return { ...drawer, clear, fault, number, save };

  function isMember(userId: string): boolean {
    return members.members.value.some((member) => member.userId === userId);
  }

  function clear() {
    drawer.clear();
    number.clear();
  }

  // Does nothing while the form has a fault or the members could not be loaded, since the owner
  // cannot be checked then. The presence of a record, not the mode, decides between change and
  // create.
  async function save(): Promise<void> {
    if (fault.value || members.unavailable.value) return;
    const payload = toCampaignPayload(form);
    const campaign = record.value?.campaign;
    if (!campaign) {
      // The reservation goes along only if there is one; an empty id is left out of the body.
      const numberReservationId = number.reservationId.value;
      const body = { ...payload, ...(numberReservationId && { numberReservationId }) };
      await work.write(
        () => createMarketingRecordApi(body),
        (answer) => onSaved('活动已创建。', { answer }),
      );
      return;
    }
    // These fields are not on the form and are carried over from the record that was read. Its
    // `updatedAt` names the version on which the change is based.
    const { coverStorageKey, id, singleSubmission, updatedAt: expectedUpdatedAt } = campaign;
    const kept = { coverStorageKey, expectedUpdatedAt, singleSubmission };
    await work.write(
      () => updateMarketingRecordApi(id, { ...payload, ...kept }),
      () => onSaved('活动已保存。'),
    );
  }

  // The keyword search may also bring codes that merely contain the typed one, HD-10 for HD-1, so
  // only an equal code counts. No match answers undefined. A match with the reserved number means
  // that the create took effect; any other match becomes a message to check first.
  async function findSame(typed: CampaignForm): ReturnType<Reread> {
    const code = typed.code.trim();
    const { items } = await readCampaigns({ keyword: code, page: 1, size: 100 });
    if (!items.some(({ campaign }) => campaign.code === code)) return undefined;
    // Held back for this very campaign
    return code === number.reserved.value
      ? TOOK_EFFECT
      : `已有编号为“${code}”的活动，请先核对是否已经建立。`;
  }
}

/**
 * Inputs work with strings: the budget 1200 becomes '1200', and an absent address or summary
 * becomes ''.
 */
function formOf({ campaign }: CampaignRecord): CampaignForm {
  const { address, budget, channel, code, currency, endAt, name, ownerUserId } = campaign;
  return {
    ...{ channel, code, currency, name, ownerUserId },
    address: address || '',
    budget: String(budget),
    endAt: toLocalDateTimeInput(endAt),
    startAt: toLocalDateTimeInput(campaign.startAt),
    summary: campaign.summary || '',
    type: campaign.type,
  };
}
