/** Hidden flags by which one step after a failure tells the later ones what it did. */
const MARKS = {
  /** The loss of the sign-in behind this failure is being dealt with; nobody repeats the news. */
  sessionHandled: Symbol.for('corvane.crm.session-handled'),
  /** The caller shows it in words of its own. */
  takenOver: Symbol.for('corvane.crm.taken-over'),
  /** A user-centre 424 that ended the sign-in. */
  userCentreAuth: Symbol.for('corvane.crm.user-centre-auth-failure'),
};

/** Of a call that never went out: too early to make it. */
export const NOT_SENT_STATUS = 425;

type FailureMark = keyof typeof MARKS;

export function markFailure(failure: unknown, mark: FailureMark): void {
  if (typeof failure !== 'object' || failure === null) return;
  Reflect.defineProperty(failure, MARKS[mark], {
    configurable: true,
    enumerable: false,
    value: true,
  });
}

/** Whoever words a failure for the screen says so, and the client's own notice stays away. */
export function takeOver(failure: unknown): void {
  markFailure(failure, 'takenOver');
}

export function isMarked(failure: unknown, mark: FailureMark): boolean {
  return (
    typeof failure === 'object' && failure !== null && Reflect.get(failure, MARKS[mark]) === true
  );
}
