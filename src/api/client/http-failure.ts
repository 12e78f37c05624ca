/** What came back, before anybody has looked whether it is an answer at all. */
export interface HttpAnswer {
  data: unknown;
  headers: Headers;
  status: number;
}

/** Gave up waiting, came but is of no use, was called off, or found no way to the service. */
export type HttpFailureCode = 'ECONNABORTED' | 'ERR_BAD_RESPONSE' | 'ERR_CANCELED' | 'ERR_NETWORK';

/** Holds nothing of what was sent: an uncaught failure ends up on the console, a token must not. */
export class HttpFailure extends Error {
  override readonly name = 'HttpFailure';

  constructor(
    readonly code: HttpFailureCode,
    readonly response?: HttpAnswer,
  ) {
    super(code);
  }
}
