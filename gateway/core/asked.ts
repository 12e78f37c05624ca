import { shanghaiToday } from '../../src/shared/date-range';
import { matchesKeyword } from '../../src/shared/search-text';

type Text = null | string | undefined;

/** The conditions in the address of a list. One that it does not name holds for every record. */
export function asked(query: URLSearchParams) {
  return {
    /** Whether an instant falls on the days `from` to `to`, both of them included. */
    among(instant: Text): boolean {
      const [from, to] = [query.get('from'), query.get('to')];
      if (!from && !to) return true;
      const day = instant ? shanghaiToday(Date.parse(instant)) : '';
      return day !== '' && day >= (from ?? '') && day <= (to || '9');
    },
    is: (key: string, value: boolean | number | Text): boolean =>
      !query.get(key) || query.get(key) === String(value),
    /** Whether one of the texts holds the `keyword`, whichever way it is written. */
    names: (...texts: Text[]): boolean => matchesKeyword(texts, query.get('keyword') ?? ''),
  };
}
