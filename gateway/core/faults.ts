/*
 * Keeps a queue of requested faults and plays them around the serving of a request. For each
 * request, around takes the first fault that fits its method and path; without one, the request is
 * served as usual. Apart from plain delays, a fault strikes either instead of serving, so that the
 * service does not run, or after it, so that the work is done though the caller gets a spoilt
 * answer or none.
 */
import { ConnectionLost, GatewayError } from './error';
import type { GatewayFault } from './types';

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

function errorOf({ body, headers, status = 503 }: GatewayFault) {
  const words = { code: 'SERVICE_UNAVAILABLE', message: '服务暂时不可用。', ...body };
  return new GatewayError(status, words, headers);
}

/** Plays the faults that were asked for, each as often as it was asked. */
export function createFaults() {
  const faults: (GatewayFault & { left: number })[] = [];

  function take(method: string, path: string) {
    const index = faults.findIndex(
      (fault) =>
        (!fault.method || fault.method.toUpperCase() === method) &&
        (typeof fault.path === 'string' ? fault.path === path : fault.path.test(path)),
    );
    const fault = faults[index];
    // A fault taken for the last time leaves the queue, so the next one that fits gets its turn.
    if (fault && --fault.left <= 0) faults.splice(index, 1);
    return fault;
  }

  async function around(method: string, path: string, serve: () => Promise<Response>) {
    const fault = take(method, path);
    if (!fault) return serve();
    if (fault.delay) await wait(fault.delay);
    switch (fault.kind) {
      case 'cut-off': {
        const answer = await serve();
        // Reading a clone leaves the body of the answer unread, so that a failed or empty one can
        // still be returned whole.
        const text = await answer.clone().text();
        return answer.ok && text ? new Response(text.slice(0, text.length / 2), answer) : answer;
      }
      case 'delay': {
        return serve();
      }
      case 'drop-before': {
        throw new ConnectionLost();
      }
      case 'empty': {
        const answer = await serve();
        return answer.ok ? Response.json({}) : answer;
      }
      case 'html': {
        const headers = { 'Content-Type': 'text/html; charset=utf-8', ...fault.headers };
        return new Response('<h1>Bad gateway</h1>', { headers, status: fault.status ?? 502 });
      }
      case 'lose-answer': {
        await serve();
        throw new ConnectionLost();
      }
      case 'status': {
        throw errorOf(fault);
      }
      case 'status-after': {
        const answer = await serve();
        // A refused write did nothing: its own answer stands.
        if (!answer.ok) return answer;
        throw errorOf(fault);
      }
    }
  }

  return {
    add: (fault: GatewayFault) => {
      // A copy with its own count, so that the caller's object stays unchanged.
      faults.push({ ...fault, left: fault.times ?? 1 });
    },
    around,
    clear: () => {
      faults.length = 0;
    },
  };
}
