/*
 * Holds the form of a campaign apart from any drawer, together with the values it is measured
 * against. `start`, `fill` and `clear` replace both at once through `take`, so the form counts as
 * untouched right after them. `renew` moves the baseline to a newer campaign while keeping what
 * was typed. The number reservation can fill a blank code without making the form dirty.
 */
import { computed, reactive, shallowRef } from 'vue';

import { reserveMarketingNumberApi } from '@/api/sales/marketing';
import type { Campaign } from '@/api/sales/marketing';
import { emptyCampaignForm, validateCampaignForm } from '@/api/sales/marketing-rules';
import type { CampaignForm } from '@/api/sales/marketing-rules';
import { keepTyped } from '@/records/keep-typed';
import type { AssignmentMembers } from '@/records/sales';
import { useNumberReservation } from '@/records/use-number-reservation';
import { toLocalInputValue } from '@/shared/device-time';

const NUMBER_MISSING = '暂未生成活动编号，请手工填写；管理员可检查编号规则。';
const NUMBER_HINTS = {
  disabled: NUMBER_MISSING,
  failed: NUMBER_MISSING,
  loading: '正在生成活动编号…',
  reserved: '已生成活动编号，可保留使用或按业务需要修改。',
};
/**
 * Handed to `keepTyped` as the names of fields; `Partial`, because only these four have one here.
 */
const LABELS: Partial<Record<keyof CampaignForm, string>> = {
  address: '地址',
  budget: '预算',
  name: '活动名称',
  summary: '简介',
};

/** The form of a campaign, for a new one or the one that the drawer shows. */
export function useCampaignForm(options: { creating: () => boolean; members: AssignmentMembers }) {
  const { creating, members } = options;
  const form = reactive(emptyCampaignForm());
  // The baseline of `dirty` and `renew`. A shallow ref reacts only to a new object, so it is
  // replaced and never changed in place.
  const saved = shallowRef(emptyCampaignForm());
  const number = useNumberReservation({
    hints: NUMBER_HINTS,
    reserve: reserveMarketingNumberApi,
    // Typed codes win over a late answer. Otherwise 'HD-1' goes into the form and the baseline
    // alike, and `dirty` stays false until someone edits it.
    take(code) {
      if (form.code.trim()) return;
      form.code = code;
      // A number that nobody typed is no input that could be lost.
      saved.value = { ...saved.value, code };
    },
  });

  // Compares field by field with `!==`, which works because the form holds plain values. Typing a
  // change and undoing it makes the form clean again.
  const dirty = computed(() =>
    Object.entries(saved.value).some(([key, value]) => form[key as keyof CampaignForm] !== value),
  );
  /** An owner who has left the company counts as none. */
  const fault = computed(() => {
    // Blanked in a copy for the check; the form itself keeps the id.
    const ownerUserId = isMember(form.ownerUserId) ? form.ownerUserId : '';
    return validateCampaignForm({ ...form, ownerUserId }, creating());
  });

  return { clear, dirty, fault, fill, form, number, renew, start };

  function isMember(userId: string): boolean {
    return members.members.value.some((member) => member.userId === userId);
  }

  // The values are copied into the reactive form, so later typing does not reach the object kept
  // as the baseline.
  function take(fields: CampaignForm) {
    Object.assign(form, fields);
    saved.value = fields;
  }

  function clear() {
    take(emptyCampaignForm());
    number.clear();
  }

  // The order matters: `take` empties the code, and the reservation fills only an empty one. The
  // preset owner is part of the baseline too, so a new form does not start out dirty.
  function start() {
    const ownerUserId = isMember(members.selfId.value) ? members.selfId.value : '';
    take({ ...emptyCampaignForm(), ownerUserId });
    void number.reserve();
  }

  function fill(campaign: Campaign) {
    take(fieldsOf(campaign));
  }

  /** The campaign as it is now, below what was typed. Answers what others changed there. */
  function renew(campaign: Campaign): string {
    const latest = fieldsOf(campaign);
    // Needs the old baseline to tell typed values from untouched ones, so `saved` may move on only
    // afterwards.
    const changed = keepTyped({ base: saved.value, form, labels: LABELS, latest });
    saved.value = latest;
    return changed;
  }
}

/**
 * Gives each value in the form that its input uses, so that `dirty` compares like with like: the
 * budget is '1200' on both sides, not a number on one.
 */
function fieldsOf(campaign: Campaign): CampaignForm {
  const { address, budget, channel, code, currency, endAt, name, ownerUserId } = campaign;
  return {
    ...{ channel, code, currency, name, ownerUserId },
    address: address || '',
    budget: String(budget),
    endAt: toLocalInputValue(endAt),
    startAt: toLocalInputValue(campaign.startAt),
    summary: campaign.summary || '',
    type: campaign.type,
  };
}
