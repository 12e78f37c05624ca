export interface HitSegment {
  hit: boolean;
  text: string;
}

/** Cuts a text at the occurrences of a keyword, whatever their case. */
export function splitHits(text: string, keyword: string): HitSegment[] {
  const wanted = keyword.trim().toLowerCase();
  const searched = text.toLowerCase();
  const segments: HitSegment[] = [];
  let position = 0;
  for (;;) {
    const found = wanted ? searched.indexOf(wanted, position) : -1;
    if (found < 0) break;
    if (found > position) segments.push({ hit: false, text: text.slice(position, found) });
    position = found + wanted.length;
    segments.push({ hit: true, text: text.slice(found, position) });
  }
  if (position < text.length || segments.length === 0) {
    segments.push({ hit: false, text: text.slice(position) });
  }
  return segments;
}
