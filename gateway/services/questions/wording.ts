import { normalizeQuestionText } from '../../../src/api/bi/question-suggestions';

/** "签了多少份合同" asks for "签合同". */
const howMany = /[了过]?(多少|几|哪些)[个条家笔份次位]?/g;

export type Wording = ReturnType<typeof wordingOf>;

/**
 * A question from which everything that is understood is taken out. What stays was not understood,
 * and nothing is answered as if it had not been there.
 */
export function wordingOf(question: string) {
  let rest = normalizeQuestionText(question).replace(howMany, '');

  return {
    /** What is left, in its pieces */
    left: () => rest.split(' ').filter(Boolean),
    take,
    takes: (words: RegExp) => take(words, () => true),
  };

  /** Takes out every place that `use` does not refuse; tells whether there was one. */
  function take(words: RegExp, use: (found: RegExpExecArray) => unknown): boolean {
    const every = new RegExp(words.source, 'gi');
    const before = rest;
    let kept = '';
    let from = 0;
    for (let found = every.exec(before); found; found = every.exec(before)) {
      if (found[0] === '') break;
      if (use(found) === false) continue;
      kept += `${before.slice(from, found.index)} `;
      from = found.index + found[0].length;
    }
    rest = kept + before.slice(from);
    return from > 0;
  }
}
