import { message } from '@/components/controls';
import type { MobileDetailBanner } from '@/components/mobile/detail';

import type { FollowUpFormResult } from '@/records/follow-up';
import { announceFollowUp } from '@/records/follow-up/announce-follow-up';
import { nextPanelKey } from '../use-panel-stack';
import { useListPanels, type ListPanel } from './use-list-panels';

interface PanelOf<Kind extends string> extends ListPanel {
  kind: Kind;
}

/** A record in full */
export interface DetailPanel<R> extends PanelOf<'detail'> {
  /** What to do once the record is there: the key of one of its actions */
  autoAction: string;
  /** What is left to do with a record that was just made */
  banner?: MobileDetailBanner;
  /** The follow-up that was just written */
  highlightFollowUp: string;
  id: string;
  /** To look at while the record is read */
  initial?: R;
  title: string;
  version: number;
}

/** A form that is opened from a record */
export interface WorkPanel<R, Kind extends string = 'edit' | 'follow'> extends PanelOf<Kind> {
  detailKey: string;
  record: R;
}

/** A form for a new record, with what the way to it has settled already */
interface CreatePanel extends PanelOf<'create'> {
  given: Readonly<Record<string, string>>;
}

/**
 * The panels that every phone list of records has: the record, its form, a follow-up on it and a new
 * one. A page adds kinds of its own as `Extra`.
 */
export function useRecordPanels<R, Extra extends PanelOf<string> = never>(options: {
  nameOf: (record: R) => string;
  replaceInList: (record: R) => void;
  /** Until the name of the record is known */
  title: string;
}) {
  const { nameOf, replaceInList, title: firstTitle } = options;
  const panels = useListPanels<CreatePanel | DetailPanel<R> | Extra | WorkPanel<R>>();

  return {
    ...panels,
    followed,
    openCreate: (given: CreatePanel['given'] = {}) =>
      panels.push({ given, key: nextPanelKey('create'), kind: 'create' }),
    openDetail: (id: string, title?: string, autoAction?: string, initial?: R) =>
      panels.push(detailPanel({ autoAction, id, initial, title })),
    openWork: (kind: WorkPanel<R>['kind'], detailKey: string, record: R) =>
      panels.push({ detailKey, key: nextPanelKey(kind), kind, record }),
    saved,
    /** The record that a form has just made takes the place of the form. */
    showCreated: (id: string, initial?: R, banner?: MobileDetailBanner) =>
      panels.replaceTop(detailPanel({ banner, id, initial, title: initial && nameOf(initial) })),
  };

  /** Without the saved record everything below the form reads it again. */
  function saved(panel: WorkPanel<R>, record?: R) {
    panels.finish(panel, record && { initial: record, title: nameOf(record) });
    if (record) replaceInList(record);
    void message.success('已保存');
  }

  function followed(panel: WorkPanel<R>, result: FollowUpFormResult) {
    panels.finish(panel, { highlightFollowUp: result.followUp.id });
    announceFollowUp(result);
  }

  function detailPanel({
    autoAction = '',
    banner,
    id,
    initial,
    title = firstTitle,
  }: Partial<DetailPanel<R>> & { id: string }): DetailPanel<R> {
    const key = nextPanelKey('detail');
    return {
      autoAction,
      banner,
      highlightFollowUp: '',
      id,
      initial,
      key,
      kind: 'detail',
      title,
      version: 0,
    };
  }
}
