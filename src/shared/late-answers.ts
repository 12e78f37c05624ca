export interface Turns {
  /** Makes every answer still under way a late one; the result tells whether its own is. */
  begin: () => () => boolean;
  /** The same test for the turn that runs, without a new one. */
  current: () => () => boolean;
  end: () => void;
}

/**
 * Tells an answer that still counts from a late one. End the turn when what it is for goes away:
 * the record, the user, the page.
 */
export function createTurns(): Turns {
  let turn = 0;
  const current = () => {
    const own = turn;
    return () => own === turn;
  };
  const end = () => {
    turn += 1;
  };
  return {
    begin: () => {
      end();
      return current();
    },
    current,
    end,
  };
}
