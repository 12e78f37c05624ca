export interface GatewayErrorBody {
  code: string;
  fieldErrors?: { field: string; message: string }[];
  message: string;
  reason?: string;
  reasonItems?: unknown;
}

/** A refusal: thrown by a service, answered as the error body with its trace id. */
export class GatewayError extends Error {
  constructor(
    readonly status: number,
    readonly body: GatewayErrorBody,
    readonly headers: Record<string, string> = {},
  ) {
    super(body.message);
    this.name = 'GatewayError';
  }
}

/** The connection ended without an answer; a server closes the socket, an in-process caller sees a rejection. */
export class ConnectionLost extends Error {}

export const notFound = (message = '记录不存在或您没有权限。', reason?: string) =>
  new GatewayError(404, { code: 'RECORD_NOT_FOUND', message, reason });

export const forbidden = (message = '您没有执行该操作的权限。') =>
  new GatewayError(403, { code: 'FORBIDDEN', message });

export const conflict = (message: string, reason?: string) =>
  new GatewayError(409, { code: 'CONFLICT', message, reason });

export const invalid = (fieldErrors: Record<string, string>, message = '提交的内容不符合要求。') =>
  new GatewayError(400, {
    code: 'VALIDATION_FAILED',
    message,
    fieldErrors: Object.entries(fieldErrors).map(([field, text]) => ({ field, message: text })),
  });

/** Refuses a write that was made on an older state than the stored one. */
export function expectVersion(stored: unknown, expected: unknown) {
  if (String(expected) !== String(stored)) throw conflict('资料已被他人修改，请刷新后重试。');
}
