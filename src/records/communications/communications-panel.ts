import type { CommunicationRow } from '@/api/channels/communications';

/** A follow-up is being written from this communication. */
export interface CommunicationDraft {
  /** There is more of it than `text`. */
  cut?: boolean;
  id: string;
  /** There is a transcript to write it from. */
  ready: boolean;
  revision: number;
  /** As much of it as a follow-up holds */
  text: string;
}

/** The page of communications that is shown */
export interface CommunicationListing {
  customerId: string;
  rows: readonly CommunicationRow[];
}

/** What the page around `CustomerCommunications` can ask it for */
export interface CommunicationsPanel {
  /** Also the communication that a follow-up is written from */
  hasUnsaved: () => boolean;
  /** Waits for the service */
  isBusy: () => boolean;
  /** True when it is open afterwards. */
  openFromTimeline: (communicationId: string) => Promise<boolean>;
  /** The follow-up is written without its communication. */
  releaseDraft: () => void;
  /** What is typed, recorded or not answered yet */
  sectionsHoldInput: () => boolean;
}
