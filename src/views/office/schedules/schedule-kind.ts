import type { SourceState } from '@/api/office/business-events';
import type { BusinessScheduleForm } from '@/api/office/business-schedule-rules';
import type { OfficeEvent } from '@/api/office/events';

/** Falls due at an instant, or on a day whose hour the user chooses. */
export interface DueSource {
  dueAt: null | string;
  dueDate: null | string;
}

interface ScheduleReview<S extends DueSource> {
  event: OfficeEvent;
  notice: string;
  /** Only where the event can follow it. */
  source?: S;
  state: SourceState;
}

/** How one kind of source gets its event in the calendar. */
export interface ScheduleKind<S extends DueSource = DueSource, Draft extends object = object> {
  create: (draft: Draft & { requestId: string }) => Promise<OfficeEvent>;
  describe: (error: unknown) => string;
  /** Rejects with what is wrong with the form. */
  draft: (source: S, form: BusinessScheduleForm) => Draft;
  /** Rejects with a 404 when the source has none. */
  findEvent: () => Promise<OfficeEvent>;
  firstTitle: () => Promise<string>;
  /** When the source was last compared; rejects with `mismatch` for an event of another one. */
  readLink: (event: OfficeEvent, mismatch: string) => Promise<string>;
  readSource: () => Promise<S>;
  review: (event: OfficeEvent) => Promise<ScheduleReview<S>>;
  /** Also where it cannot be changed */
  showsStart: boolean;
  sync: (
    eventId: string,
    draft: Draft & { expectedRevision: number; requestId: string },
  ) => Promise<OfficeEvent>;
  texts: ScheduleTexts<S>;
}

export interface ScheduleTexts<S extends DueSource = DueSource> {
  checkedAt: string;
  description: string;
  descriptionLabel: string;
  intro: string;
  loading: string;
  review: string;
  reviewing: string;
  /** When the source falls due, above the form */
  source: (source: S, zone: string) => string[];
  sync: string;
  title: string;
}
