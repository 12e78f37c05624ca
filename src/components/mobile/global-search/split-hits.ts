import { searchText } from '@/shared/search-text';

export interface HitSegment {
  hit: boolean;
  text: string;
}

/** Cuts a text at the occurrences of a keyword, whichever way they are written. */
export function splitHits(text: string, keyword: string): HitSegment[] {
  const wanted = searchText(keyword);
  let searched = '';
  /** For each searched letter where the one it was made of begins and ends */
  const places: { end: number; start: number }[] = [];
  for (const { 0: letter, index: start } of text.matchAll(/./gsu)) {
    const plain = searchText(letter);
    searched += plain;
    for (let nth = 0; nth < plain.length; nth += 1)
      places.push({ end: start + letter.length, start });
  }
  const segments: HitSegment[] = [];
  let position = 0;
  let next = 0;
  for (;;) {
    const found = wanted ? searched.indexOf(wanted, next) : -1;
    if (found < 0) break;
    next = found + wanted.length;
    const start = places[found]?.start ?? 0;
    const end = places[next - 1]?.end ?? 0;
    if (start > position) segments.push({ hit: false, text: text.slice(position, start) });
    segments.push({ hit: true, text: text.slice(start, end) });
    position = end;
  }
  if (position < text.length || segments.length === 0) {
    segments.push({ hit: false, text: text.slice(position) });
  }
  return segments;
}
