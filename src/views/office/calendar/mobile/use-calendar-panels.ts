/*
 * Keeps the panels that lie over the mobile calendar, each either the detail of one event or a
 * form. Opening pushes a panel with a new key; a saved form is finished through the shared panel
 * list, while a cancellation touches no panel here. Both outcomes show a message and then call
 * onChanged, through which the owner learns that its events are out of date.
 */
import type { OfficeEvent } from '@/api/office/events';
import { message } from '@/components/controls';
import { nextPanelKey } from '@/records/mobile/use-panel-stack';
import { useListPanels } from '@/records/mobile/list';

import type { EventSlot } from './calendar-mobile';

interface PanelOf<Kind extends string> {
  detailKey?: string;
  key: string;
  kind: Kind;
  version?: number;
}
/** Whose event it is tells how it is read. */
export type OwnerHint = 'self' | 'shared';
interface DetailPanel extends PanelOf<'detail'> {
  eventId: string;
  ownerHint: OwnerHint;
  title: string;
}
interface FormPanel extends PanelOf<'form'> {
  event?: OfficeEvent;
  slot?: EventSlot;
}

export type CalendarPanels = ReturnType<typeof useCalendarPanels>;

/** An event, and the form of a new or changed one, over the calendar. */
export function useCalendarPanels(options: { onChanged: () => void }) {
  const panels = useListPanels<DetailPanel | FormPanel>();

  return { ...panels, cancelled, openDetail, openForm, saved };

  function openDetail(eventId: string, ownerHint: OwnerHint, title = '日程详情') {
    const key = nextPanelKey('event-detail');
    panels.push({ eventId, key, kind: 'detail', ownerHint, title });
  }

  function openForm(about: Pick<FormPanel, 'detailKey' | 'event' | 'slot'>) {
    // Key and kind stand after the spread, so nothing handed over in `about` can replace them.
    panels.push({ ...about, key: nextPanelKey('event-form'), kind: 'form' });
  }

  function saved(panel: FormPanel) {
    panels.finish(panel);
    void message.success('日程已保存');
    options.onChanged();
  }

  function cancelled() {
    void message.success('日程已取消');
    options.onChanged();
  }
}
