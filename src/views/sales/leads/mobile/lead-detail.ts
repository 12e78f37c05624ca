/*
 * Turns a lead record into what the mobile detail page shows: rights, menu entries, tags, banners
 * and lists of fields. The functions only compute from their arguments. `leadMenu` builds on
 * `leadRights`, so an action offered in the bar is not repeated in the menu. Names and descriptive
 * texts of the customer come from `control`, while owner, status, source and times come from
 * `lead`.
 */
import type { LeadRecord } from '@/api/sales/leads';
import type {
  MobileDetailBanner,
  MobileDetailTag,
  MobileFieldItem,
} from '@/components/mobile/detail';
import { leadMenuActions, type OwnerName, timeField } from '@/records/sales';
import { lookupCrmEnum, recordLifecycleEntry } from '@/shared/crm-enum';
import { textOrDash } from '@/shared/display-format';

import { leadReadOnlyText } from '../lead-read-only';

/** What the signed-in user may reach from a lead. */
export interface LeadAbilities {
  customers: boolean;
  followUp: boolean;
}

/** What the user may do with a lead that is there. */
export function leadRights({ actions, control }: LeadRecord, abilities: LeadAbilities) {
  // A missing flag counts as not allowed. A deleted lead grants none of the three rights, even if
  // its flags still say otherwise, and following up needs the edit right besides the user's own
  // ability.
  const { convert = false, edit = false } = actions;
  const present = !control.deleted;
  return {
    convert: convert && present,
    edit: edit && present,
    follow: abilities.followUp && edit && present,
  };
}

/** Without what the action bar offers */
export function leadMenu(record: LeadRecord, abilities: LeadAbilities) {
  const rights = leadRights(record, abilities);
  // Converting is taken out only when the right to it exists, and restoring only for a deleted
  // lead; other entries pass unchanged.
  return leadMenuActions(record, abilities).filter(
    ({ key }) =>
      !(key === 'convert' && rights.convert) && !(key === 'restore' && record.control.deleted),
  );
}

/**
 * Shared by the key fields and the system fields, so that both show the same source label.
 */
const sourceLabel = ({ lead }: LeadRecord) => lookupCrmEnum('leadSource', lead.sourceType).label;

export function leadTags(record: LeadRecord, selfId: string): MobileDetailTag[] {
  const { deleted, enabled } = record.control;
  // An empty `selfId` must not match an empty owner id. Deletion hides the disabled tag: a lead
  // both deleted and disabled shows only the former of the two.
  return [
    ...(selfId && record.lead.ownerUserId === selfId ? [{ label: '本人负责' }] : []),
    ...(deleted ? [{ label: '已删除', tone: 'danger' } as const] : []),
    ...(!deleted && !enabled ? [{ label: '已停用' }] : []),
  ];
}

export function leadBanners(record: LeadRecord, deletedByName: string): MobileDetailBanner[] {
  const { readOnlyReason: reason } = record;
  // At most one banner is shown, and none when the record gives no reason for being read-only.
  if (!reason) return [];
  const text = leadReadOnlyText(record, deletedByName);
  return [{ key: `read-only-${reason}`, text, tone: reason === 'DELETED' ? 'danger' : 'info' }];
}

export function leadKeyFields(
  record: LeadRecord,
  name: OwnerName,
  { lastFollowUp, nextContact }: { lastFollowUp?: string; nextContact?: string },
): MobileFieldItem[] {
  const { control, lead } = record;
  // Trimming comes first, so a name made of spaces reaches `textOrDash` as an empty text. The two
  // follow-up times are left out entirely when absent, instead of showing a dash.
  return [
    { label: '企业名称', value: textOrDash(control.companyName?.trim()) },
    { label: '联系人', value: textOrDash(control.contactName?.trim()) },
    { label: '来源', value: sourceLabel(record) },
    { label: '负责人', value: name(lead.ownerUserId) },
    timeField('更新时间', lead.updatedAt),
    ...(lastFollowUp ? [timeField('最近跟进', lastFollowUp)] : []),
    ...(nextContact ? [timeField('下次联系', nextContact)] : []),
  ];
}

export function leadBasics({ control, lead }: LeadRecord): MobileFieldItem[] {
  return [
    { label: '线索名称', value: lead.name, wide: true },
    { label: '企业名称', value: textOrDash(control.companyName?.trim()) },
    { label: '联系人姓名', value: textOrDash(control.contactName?.trim()) },
  ];
}

/** Kept by the system, and changed by the lead's actions. */
export function leadSystemFields(record: LeadRecord, name: OwnerName): MobileFieldItem[] {
  // Business status and management status are separate: the first is looked up from the lead's
  // status, the second derived from the `control` part.
  const { control, lead } = record;
  return [
    { label: '来源', value: sourceLabel(record) },
    { label: '负责人', value: name(lead.ownerUserId) },
    { label: '业务状态', value: lookupCrmEnum('leadStatus', lead.status).label },
    { label: '管理状态', value: recordLifecycleEntry(control).label },
    timeField('建立时间', lead.createdAt),
  ];
}

export function leadBusiness({ control }: LeadRecord): MobileFieldItem[] {
  // Both texts can be long, hence the wide layout.
  return [
    { label: '需求摘要', value: textOrDash(control.intention?.trim()), wide: true },
    { label: '来源说明', value: textOrDash(control.sourceNote?.trim()), wide: true },
  ];
}
