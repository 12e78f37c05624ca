import { GatewayError } from './error';

/** The JSON body, or the fields and the files of a form. */
export async function readBody(request: Request) {
  const files = new Map<string, File>();
  const type = request.headers.get('Content-Type') ?? '';
  if (request.method === 'GET' || !request.body) return { body: {}, files };
  if (/^(multipart\/form-data|application\/x-www-form-urlencoded)/.test(type)) {
    const body: Record<string, unknown> = {};
    for (const [name, value] of await request.formData()) {
      if (typeof value === 'string') body[name] = value;
      else if (isPlainPart(value)) body[name] = parse(await value.text());
      else files.set(freeName(name, files), value);
    }
    return { body, files };
  }
  const text = await request.text();
  return { body: text ? (parse(text) as Record<string, unknown>) : {}, files };
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new GatewayError(400, { code: 'REQUEST_BODY_UNREADABLE', message: '请求内容无法读取。' });
  }
}

/** JSON that is part of the form itself; a file that a user chose bears its own name. */
const isPlainPart = ({ name, type }: File): boolean =>
  name === 'blob' && type.startsWith('application/json');

/** Several files of one field: `files`, `files 2`, `files 3` */
function freeName(name: string, files: ReadonlyMap<string, File>): string {
  let number = 1;
  const numbered = () => (number === 1 ? name : `${name} ${number}`);
  while (files.has(numbered())) number += 1;
  return numbered();
}
