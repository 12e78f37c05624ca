import type { DataScope } from '../../src/framework/types';

/** A sample account with everything that its rights are worked out from. */
export interface GatewayUser {
  dataScopes: DataScope[];
  department: string;
  id: string;
  /** Name shown on records. */
  name: string;
  /** Page paths of the navigation grant with the button codes granted on each. */
  pages: Record<string, string[]>;
  roles: { code: string; name: string }[];
  /** None for the platform administrator. */
  tenantId: null | string;
  username: string;
}

interface TokenAnswer {
  access_token: string;
  expires_in: number;
  refresh_token: string;
  scope: string;
  token_type: string;
}

/** The sign-in sessions; every call with a bearer token is checked against them. */
export interface GatewayTokens {
  /** Ends the access tokens of a user; their refresh tokens still work. */
  expire(userId: string): void;
  issue(userId: string): TokenAnswer;
  refresh(refreshToken: string): TokenAnswer | undefined;
  /** Ends the whole session of an access token; tells whose it was. */
  revoke(accessToken: string): string | undefined;
  userOf(accessToken: string): string | undefined;
}

/** One authenticated call, as a service sees it. Rights and receipts were looked at before. */
export interface GatewayCall<Body = Record<string, unknown>> {
  /** The JSON body, or the text fields of a form. */
  body: Body;
  /** Uploaded files of a multipart call by field name; further ones of a field are numbered. */
  files: Map<string, File>;
  params: Record<string, string>;
  query: URLSearchParams;
  request: Request;
  /** Tenant of the caller, empty without one; records of another one do not exist for the call. */
  tenantId: string;
  /** On anonymous routes a user with an empty id and no rights. */
  user: GatewayUser;
}

/** A service answers with a plain value (sent as JSON), a Response, or nothing (204). */
export type GatewayHandler<Body, Answer> = (call: GatewayCall<Body>) => Answer | Promise<Answer>;

export interface RouteOptions {
  /** Open without a sign-in. */
  anonymous?: boolean;
  /** One of these button codes must be granted, on any page, else 403 `FORBIDDEN`. */
  buttons?: readonly string[];
  /** The caller's grant must hold one of these pages, else 403 `MENU_ACCESS_DENIED`. */
  pages?: readonly string[];
  /** Where the body holds the request id, unless at its top */
  requestId?: (body: Record<string, unknown>) => unknown;
  /** Words the answer to a repeated request; the first answer as it was unless given. */
  repeated?: (answer: unknown) => unknown;
}

export interface GatewayReceipt {
  answer: unknown;
  at: number;
  fingerprint: string;
  path: string;
  requestId: string;
  status: number;
  userId: string;
}

/** What a test asks to go wrong: counted, per route, in the order given. */
export interface GatewayFault {
  /** Milliseconds to wait before anything else happens. */
  delay?: number;
  /** Extra headers of a fault answer, `Retry-After` for one. */
  headers?: Record<string, string>;
  /**
   * `drop-before`: the connection ends and nothing was done;
   * `lose-answer`: the write is done, then the connection ends;
   * `cut-off`: the write is done, and half of its answer arrives;
   * `empty`: the write is done, and its answer is an object without a single field;
   * `html`: an HTML page in place of JSON;
   * `status`: the given error status and body, nothing done;
   * `status-after`: the write is done, then the error status and body are answered;
   * `delay`: only the wait.
   */
  kind:
    | 'cut-off'
    | 'delay'
    | 'drop-before'
    | 'empty'
    | 'html'
    | 'lose-answer'
    | 'status'
    | 'status-after';
  method?: string;
  /** Path or pattern of paths. */
  path: RegExp | string;
  body?: Record<string, unknown>;
  status?: number;
  /** How many calls it hits; 1 unless given. */
  times?: number;
}

type Route = <Body = Record<string, unknown>, Answer = unknown>(
  path: string,
  handler: GatewayHandler<Body, Answer>,
  options?: RouteOptions,
) => void;

/**
 * What a service file gets. Paths are whole (`/crm-api/v1/accounts/:id`) and match in the order
 * of their registration, so `/accounts/page` goes before `/accounts/:id`; a route that an earlier
 * one hides is refused at the start. A write that carries a `requestId` is
 * answered from its receipt when the same user repeats it; services need no code for that.
 */
export interface Gateway {
  /**
   * For a service that works in a user's name: calls another one with this user's rights. Rejects
   * with the `GatewayError` of a refusal.
   */
  actFor(
    user: GatewayUser,
  ): <Answer>(method: string, path: string, body?: object) => Promise<Answer>;
  /** Settable by tests; every time stamp and expiry comes from here. */
  clock: {
    advance(milliseconds: number): void;
    iso(): string;
    now(): number;
    set(at: Date | number): void;
  };
  delete: Route;
  /** Runs a job whenever this much time has gone by on the clock, before the next call is answered. */
  every(milliseconds: number, job: () => void): void;
  fail(fault: GatewayFault): void;
  get: Route;
  /**
   * The one instance of a shared piece of state, made at first use: `gateway.part(customerBook)`.
   * Records of one service are reached by the others through it.
   */
  part<T>(create: (gateway: Gateway) => T): T;
  post: Route;
  put: Route;
  receipts: { find(userId: string, requestId: string): GatewayReceipt | undefined };
  tokens: GatewayTokens;
  users: readonly GatewayUser[];
}

/** A running gateway: answers requests without a port, so servers and tests alike can hold one. */
export interface GatewayInstance extends Gateway {
  clearFaults(): void;
  /** Rejects with `ConnectionLost` when a fault ends the connection. */
  fetch(request: Request): Promise<Response>;
}
