/*
 * Builds an HTTP gateway that runs in memory on a Hono app, with its clock, users, tokens,
 * receipts, parts and jobs held in the closure of one createGateway call. Services register
 * handlers by method and path; a call then goes through caller lookup, body reading, rights check
 * and handler, and what the handler returns becomes a Response. Requests to `fetch` also run due
 * jobs, pass the faults and get a trace id, while calls through `actFor` enter the app directly
 * and skip those three. A thrown GatewayError turns into a JSON answer with its status, and other
 * errors are thrown on.
 */
import { Hono } from 'hono';

import { readBody } from './body';
import { createClock } from './clock';
import { GatewayError, forbidden } from './error';
import type { GatewayErrorBody } from './error';
import { createFaults } from './faults';
import { randomHex } from './hex';
import { expectPage } from './page-rights';
import { people } from './people';
import { createReceipts, fingerprintOf } from './receipts';
import { createRouteOrder } from './route-order';
import { createTokens } from './tokens';
import type {
  Gateway,
  GatewayCall,
  GatewayHandler,
  GatewayInstance,
  GatewayUser,
  RouteOptions,
} from './types';

interface GatewayOptions {
  /**
   * Called in list order once the gateway object is complete, so a service can use its routes,
   * clock and parts while registering.
   */
  services: readonly ((gateway: Gateway) => void)[];
  /** Moment at which the gateway's clock starts; now unless given. */
  startAt?: Date | number;
  users?: readonly GatewayUser[];
}

/**
 * The user of routes marked anonymous. It holds no pages, so an anonymous route that also names
 * pages or buttons refuses its callers.
 */
const nobody: GatewayUser = {
  dataScopes: [],
  department: '',
  id: '',
  name: '',
  pages: {},
  roles: [],
  tenantId: null,
  username: '',
};

/** One instance of the stand-in for all services, without a port. */
export function createGateway(options: GatewayOptions): GatewayInstance {
  const app = new Hono();
  const clock = createClock(options.startAt);
  const faults = createFaults();
  const receipts = createReceipts();
  const routeOrder = createRouteOrder();
  const tokens = createTokens(clock);
  const users = options.users ?? people;
  // Keyed by the creating function itself, not by a name.
  const parts = new Map<unknown, unknown>();
  const jobs: { due: number; every: number; run: () => void }[] = [];
  /** Calls of services in the name of a user, who need not be signed in. */
  const actors = new WeakMap<Request, GatewayUser>();

  // There is no timer: jobs run only when a request reaches `fetch`. Periods missed in between are
  // not made up: with `every` 60,000 and `due` 60,000, a request at 200,000 runs the job once and
  // sets the next due moment to 260,000.
  function runDueJobs() {
    for (const job of jobs) {
      if (clock.now() < job.due) continue;
      // Moved on before the run, so a job that throws waits for its next period instead of running
      // again on the next request.
      job.due = clock.now() + job.every;
      job.run();
    }
  }

  function callerOf(request: Request) {
    // An actor set by `actFor` comes first, so such a call needs no Authorization header.
    const actor = actors.get(request);
    if (actor) return actor;
    // A missing header or one of another form leaves the token empty instead of throwing here; the
    // lookup below then decides about the 401.
    const [, token = ''] = /^Bearer (\S+)$/.exec(request.headers.get('Authorization') ?? '') ?? [];
    const userId = tokens.userOf(token);
    const user = users.find(({ id }) => id === userId);
    if (user) return user;
    throw new GatewayError(401, { code: 'UNAUTHORIZED', message: '登录已过期，请重新登录。' });
  }

  const route =
    (method: string) =>
    <Body, Answer>(
      path: string,
      handler: GatewayHandler<Body, Answer>,
      rights: RouteOptions = {},
    ) => {
      routeOrder.add(method, path);
      app.on(method, path, async (context) => {
        // Has to be the same object that `actFor` stored, since `actors` finds a user by the
        // identity of the request.
        const request = context.req.raw;
        const url = new URL(request.url);
        // The caller is settled before the body is read, so a request that is not signed in ends
        // with 401 whatever it carries.
        const user = rights.anonymous ? nobody : callerOf(request);
        const { body, files } = await readBody(request);
        const call: GatewayCall<Body> = {
          body: body as Body,
          files,
          params: context.req.param(),
          query: url.searchParams,
          request,
          tenantId: user.tenantId ?? '',
          user,
        };
        // Kept as a function so that rights check and handler run together, either directly or
        // inside `receipts.once`.
        const answer = async () => {
          checkRights(user, request, rights);
          return handler(call);
        };
        // The first value that is neither null nor undefined wins, the rule of the route before
        // the body and the query. A number such as 7 wins too, but as it is no string the call
        // then goes without a receipt.
        const requestId =
          rights.requestId?.(body) ??
          body.requestId ??
          body.idempotencyKey ??
          url.searchParams.get('requestId');
        if (method === 'GET' || typeof requestId !== 'string') return toResponse(await answer());

        // Looked up before `once`, so that the comparison below can tell a receipt that was
        // already there from one made by this call.
        const repeated = receipts.find(user.id, requestId);
        const fingerprint = await fingerprintOf(method, url, body, files);
        const receipt = await receipts.once(
          { fingerprint, path: url.pathname, requestId, userId: user.id },
          async () => {
            const result = frozen(await answer());
            return { answer: result, at: clock.now(), status: toResponse(result).status };
          },
        );
        const marked = receipt === repeated && rights.repeated;
        return toResponse(marked ? marked(receipt.answer) : receipt.answer);
      });
    };

  app.onError((error) => {
    if (!(error instanceof GatewayError)) throw error;
    return Response.json(error.body, { headers: error.headers, status: error.status });
  });

  app.notFound((context) => {
    const message = `本地网关没有这个接口：${context.req.method} ${context.req.path}`;
    return context.json({ code: 'NOT_IMPLEMENTED', message }, 501);
  });

  const gateway: GatewayInstance = {
    // Failures come back as a thrown GatewayError with status and body of the response, so one
    // service can call another and let the refusal pass through.
    actFor: (user) => async (method, path, body) => {
      const request = new Request(`http://gateway${path}`, {
        body: body && JSON.stringify(body),
        headers: { 'Content-Type': 'application/json' },
        method,
      });
      actors.set(request, user);
      const response = await app.fetch(request);
      // An answer without JSON, such as a 204, gives undefined.
      const answer = await response.json().catch(() => undefined);
      if (response.ok) return answer;
      throw new GatewayError(response.status, answer as GatewayErrorBody);
    },
    clearFaults: faults.clear,
    clock,
    delete: route('DELETE'),
    every: (every, run) => jobs.push({ due: clock.now() + every, every, run }),
    fail: faults.add,
    async fetch(request) {
      runDueJobs();
      const path = new URL(request.url).pathname;
      const traceId = `gw-${randomHex(8)}`;
      // `app.onError` sees only what is thrown inside the app; a GatewayError thrown by the faults
      // around it is turned into a response by `refusal`.
      const response = await faults
        .around(request.method, path, async () => app.fetch(request))
        .catch(refusal);
      return withTrace(response, traceId);
    },
    get: route('GET'),
    part<T>(create: (gateway: Gateway) => T) {
      // Asks `has` rather than testing the value, so a part that is undefined is not created
      // twice. A function written inline at each call would be a new key, and give a new part,
      // each time.
      if (!parts.has(create)) parts.set(create, create(gateway));
      return parts.get(create) as T;
    },
    post: route('POST'),
    put: route('PUT'),
    receipts,
    tokens,
    users,
  };
  for (const register of options.services) register(gateway);
  return gateway;
}

function checkRights(user: GatewayUser, request: Request, rights: RouteOptions) {
  const tenant = request.headers.get('J-Cat');
  if (!rights.anonymous && tenant && tenant !== user.tenantId) {
    throw new GatewayError(403, {
      code: 'TENANT_CONTEXT_FORBIDDEN',
      message: '当前账号不属于该企业。',
    });
  }
  if (rights.pages) expectPage(user, rights.pages);
  // Codes of all granted pages are pooled: a button counts whichever page it was granted on, and
  // one of the named buttons is enough.
  const granted = Object.values(user.pages).flat();
  if (rights.buttons && !rights.buttons.some((code) => granted.includes(code))) throw forbidden();
}

/** By its tag: the server puts a class of its own in the place of `Response`. */
function isResponse(answer: unknown): answer is Response {
  return Object.prototype.toString.call(answer) === '[object Response]';
}

/** The answer as it was at this moment: services go on changing the records that they return. */
function frozen(answer: unknown): unknown {
  // Undefined has no JSON text to parse back, and a Response would lose its content in a JSON
  // copy.
  if (answer === undefined || isResponse(answer)) return answer;
  return JSON.parse(JSON.stringify(answer));
}

function toResponse(answer: unknown) {
  // A body can be read only once, so the stored Response is kept unread for later repeats and a
  // copy goes out.
  if (isResponse(answer)) return answer.clone();
  return answer === undefined ? new Response(null, { status: 204 }) : Response.json(answer);
}

function refusal(error: unknown): Response {
  if (!(error instanceof GatewayError)) throw error;
  return Response.json(error.body, { headers: error.headers, status: error.status });
}

/** Every answer names its diagnosis number, an error also in its body. */
async function withTrace(response: Response, traceId: string) {
  const headers = new Headers(response.headers);
  headers.set('X-Crm-Diagnostic-Id', traceId);
  const json = headers.get('Content-Type')?.startsWith('application/json');
  // Successful answers and those that are not JSON keep their body as it is; only the header is
  // added.
  if (response.status < 400 || !json) {
    return new Response(response.body, { headers, status: response.status });
  }
  const body: object = await response.json();
  // The added `traceId` makes the body longer, so the old length would no longer fit.
  headers.delete('Content-Length');
  return Response.json({ ...body, traceId }, { headers, status: response.status });
}
