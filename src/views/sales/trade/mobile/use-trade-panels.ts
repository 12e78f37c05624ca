/*
 * Manages the stack of panels that open over the mobile trade lists: details, forms, visit plans
 * and payment plans. Opening a detail or a contract's plans first looks for a panel that already
 * shows them and uncovers it instead of pushing a second one. After a form is saved, a new
 * record's detail replaces the form, whereas an edit finishes its panel and updates the list. The
 * stack itself belongs to useListPanels; the functions here decide what goes on it.
 */
import type { BusinessRecord } from '@/api/sales/trade-records';
import { message } from '@/components/controls';
import { nextPanelKey } from '@/records/mobile/use-panel-stack';
import { useListPanels } from '@/records/mobile/list';

import { TRADE_MOBILE_KIND_LABELS, tradeRecordTitle, type TradeMobileKind } from './trade-texts';

/** Visits are planned with a form of their own, and not edited on the phone. */
export type TradeFormKind = Exclude<TradeMobileKind, 'visits'>;

interface PanelOf<Kind extends string> {
  /**
   * Set when an edit opens, to the key that the caller passes for the detail.
   */
  detailKey?: string;
  key: string;
  kind: Kind;
  version?: number;
}
interface DetailPanel extends PanelOf<'detail'> {
  autoAction?: string;
  id: string;
  /**
   * The record as a creation or an edit has just returned it.
   */
  initial?: BusinessRecord;
  mode: TradeMobileKind;
  title: string;
}
interface FormPanel extends PanelOf<'form'> {
  /**
   * Empty for an edit; a new form gets the customer it was opened with.
   */
  customerId: string;
  mode: TradeFormKind;
  /** The one to edit */
  record?: BusinessRecord;
}
interface VisitPanel extends PanelOf<'visit'> {
  customerId: string;
}
/** All instalments of a contract; a link may know only one of them. */
interface PlansPanel extends PanelOf<'plans'> {
  /**
   * Set when the plans are opened from a contract; a panel opened from a single instalment has
   * only instalmentId.
   */
  contract?: BusinessRecord;
  instalmentId?: string;
}

export type TradePanels = ReturnType<typeof useTradePanels>;

/** Records, forms and payment plans over the lists; one leads to the other. */
export function useTradePanels(options: {
  /**
   * Called after an edit only; a creation does not go through it.
   */
  replaceInList: (kind: TradeMobileKind, record: BusinessRecord) => void;
}) {
  const panels = useListPanels<DetailPanel | FormPanel | PlansPanel | VisitPanel>();
  const { push, stack } = panels;

  return {
    ...panels,
    created,
    openCreate,
    openDetail,
    openEdit: (mode: TradeFormKind, record: BusinessRecord, detailKey: string) =>
      push({ customerId: '', detailKey, key: nextPanelKey('edit'), kind: 'form', mode, record }),
    // Pushes without a search, as only the instalment is known here and not the contract by which
    // openPlans compares.
    openInstalment: (instalmentId: string) =>
      push({ instalmentId, key: nextPanelKey('plans'), kind: 'plans' }),
    openPlans,
    saved,
  };

  function openCreate(mode: TradeMobileKind, customerId: string) {
    const key = nextPanelKey('create');
    if (mode === 'visits') push({ customerId, key, kind: 'visit' });
    else push({ customerId, key, kind: 'form', mode });
  }

  function openDetail(
    mode: TradeMobileKind,
    id: string,
    { autoAction, title }: { autoAction?: string; title?: string } = {},
  ) {
    // Kind and id must both match, so the same id under another kind opens a panel of its own.
    const shown = stack.value.findIndex(
      (panel) => panel.kind === 'detail' && panel.mode === mode && panel.id === id,
    );
    if (shown >= 0) uncover(shown);
    else push(detailOf(mode, id, { autoAction, title }));
  }

  function openPlans(contract: BusinessRecord) {
    // A plans panel without a contract does not match, as its contract id is undefined.
    const shown = stack.value.findIndex(
      (panel) => panel.kind === 'plans' && panel.contract?.id === contract.id,
    );
    if (shown >= 0) uncover(shown);
    else push({ contract, key: nextPanelKey('plans'), kind: 'plans' });
  }

  /** What is open already comes back to the top. */
  function uncover(index: number) {
    // With detail A, plans and detail B stacked, uncovering A closes the plans. A is on top again
    // only if closing a panel takes those above it along, so this relies on close doing that. If A
    // is uppermost already, nothing is above it and nothing happens.
    const above = stack.value[index + 1];
    if (above) void panels.close(above.key);
  }

  function detailOf(mode: TradeMobileKind, id: string, more: Partial<DetailPanel>): DetailPanel {
    // An empty title falls back to the label of the kind, too. Below, the spread comes first, so
    // that it cannot replace the id, key or mode.
    const title = more.title || TRADE_MOBILE_KIND_LABELS[mode];
    return { ...more, id, key: nextPanelKey('detail'), kind: 'detail', mode, title };
  }

  /** The new record takes the place of its form. */
  function created(mode: TradeMobileKind, record: BusinessRecord) {
    const title = tradeRecordTitle(mode, record);
    // Replaces whatever is uppermost, so the form must still be on top when this is called.
    panels.replaceTop(detailOf(mode, record.id, { initial: record, title }));
    const text =
      mode === 'visits' ? '已建立客户回访计划' : `已新增${TRADE_MOBILE_KIND_LABELS[mode]}`;
    void message.success(text);
  }

  function saved(panel: FormPanel, record: BusinessRecord) {
    // A form without a record was a creation. Visits do not come this way, since the mode of a
    // form panel excludes them.
    if (!panel.record) {
      created(panel.mode, record);
      return;
    }
    panels.finish(panel, { initial: record });
    options.replaceInList(panel.mode, record);
    void message.success(`已保存${TRADE_MOBILE_KIND_LABELS[panel.mode]}`);
  }
}
