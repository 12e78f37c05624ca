/** Plain text, or a link within the application. */
export interface TextPart {
  path?: string;
  text: string;
}

const LINK = /\[([^\]\r\n]{1,120})\]\((\/[\w/?=&.%-]+)\)/g;

/** Finds the links in a text of the agent: `[客户详情](/sales/customers?entityId=1)`. */
export function splitRouteLinks(text: string): TextPart[] {
  const parts: TextPart[] = [];
  let end = 0;
  for (const match of text.matchAll(LINK)) {
    const [whole, label = '', path] = match;
    if (match.index > end) parts.push({ text: text.slice(end, match.index) });
    parts.push({ path, text: label });
    end = match.index + whole.length;
  }
  if (end < text.length) parts.push({ text: text.slice(end) });
  return parts;
}
