export type Tone = 'error' | 'info' | 'success' | 'warning';

/** Words that pass by. */
export interface Notice {
  /** Below the words; it then stands in a corner of the page. */
  description?: string;
  key: string;
  seconds: number;
  text: string;
  tone: Tone;
}
