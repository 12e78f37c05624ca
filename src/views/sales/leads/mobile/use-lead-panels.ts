/*
 * Adds two kinds of panel, contacts and conversion result, to the shared record panels of the lead
 * list. Contact values that were not saved with a new lead are kept in `unsaved`: `created` sets
 * it, `openContacts` hands it to the panel of that lead, and `contactsSaved` drops it.
 */
import type { LeadContactValues } from '@/api/sales/lead-files';
import type { LeadRecord } from '@/api/sales/leads';
import { message } from '@/components/controls';
import type { MobileDetailBanner } from '@/components/mobile/detail';
import { nextPanelKey } from '@/records/mobile/use-panel-stack';
import { useRecordPanels, type WorkPanel } from '@/records/mobile/list';
import { diagnosisLabel } from '@/shared/mobile-copy';

import type { ContactsOutcome, LeadCreated, TypedContacts } from './lead-write';
import type { LeadConvertOutcome } from './use-lead-convert';

interface LeadContactsPanel extends WorkPanel<LeadRecord, 'contacts'> {
  contacts: LeadContactValues;
  /** Not saved with the new lead: nobody types them twice. */
  typed?: TypedContacts;
}

interface LeadResultPanel extends WorkPanel<LeadRecord, 'result'> {
  outcome: LeadConvertOutcome;
}

export type LeadPanels = ReturnType<typeof useLeadPanels>;

/** The panels above the lead list, and what becomes of their outcomes. */
export function useLeadPanels(options: { replaceInList: (record: LeadRecord) => void }) {
  const panels = useRecordPanels<LeadRecord, LeadContactsPanel | LeadResultPanel>({
    ...options,
    nameOf: ({ lead }) => lead.name,
    title: '线索详情',
  });
  let unsaved: { leadId: string; typed: TypedContacts } | undefined;

  return {
    ...panels,
    contactsSaved,
    converted: (detailKey: string, record: LeadRecord, outcome: LeadConvertOutcome) =>
      panels.push({ detailKey, key: nextPanelKey('result'), kind: 'result', outcome, record }),
    created,
    openContacts,
  };

  function openContacts(detailKey: string, record: LeadRecord, contacts: LeadContactValues) {
    // With values kept for lead A, opening lead B passes none and keeps them, so they are still
    // there when A is opened.
    const typed = unsaved?.leadId === record.lead.id ? unsaved.typed : undefined;
    const key = nextPanelKey('contacts');
    panels.push({ contacts, detailKey, key, kind: 'contacts', record, typed });
  }

  function created({ contacts, record }: LeadCreated) {
    // Each new lead replaces what an earlier one left behind, even when there is nothing to keep
    // this time.
    unsaved = 'typed' in contacts ? { leadId: record.lead.id, typed: contacts.typed } : undefined;
    // The lead exists whatever became of its contact values, so success is told either way and the
    // banner carries the rest.
    panels.showCreated(record.lead.id, record, contactsBanner(contacts));
    void message.success('已新建线索');
  }

  function contactsSaved(panel: LeadContactsPanel) {
    unsaved = undefined;
    panels.finish(panel, { banner: undefined, initial: undefined });
    void message.success('联系方式已更新，列表仅显示掩码。');
  }
}

/** The lead is there; its contact values may not be. */
function contactsBanner(outcome: ContactsOutcome): MobileDetailBanner | undefined {
  if (!('message' in outcome)) return undefined;
  const { kind, message: why, traceId } = outcome;
  const diagnosis = traceId ? diagnosisLabel(traceId) : '';
  // Only `failed` is sure that nothing was stored and asks for the values again. Any other kind
  // asks for a refresh first, since they may have been saved already.
  const text =
    kind === 'failed'
      ? `线索已建立，联系方式未保存。${why}请在“联系方式”分组中重新填写。`
      : '线索已建立，联系方式保存结果未确认，请在“联系方式”分组中刷新核对后再填写。';
  return { key: `contacts-${kind}`, text: text + diagnosis, tone: 'warning' };
}
