import { createHash } from 'node:crypto';

/** A sheet in one setting; `on` are the classes of the root that stand for it. */
export interface Version {
  css: string;
  on: string[];
}

const piece = /(?:[^{};"'(]|"[^"]*"|'[^']*'|\([^()]*(?:\([^()]*\)[^()]*)*\))+|[{};]/g;

/**
 * One sheet out of the versions of a sheet: where their values differ stands a custom property.
 * The version for which no class is needed comes first, those with more classes after those with fewer.
 */
export function mergeVersions(versions: Version[]): string {
  const texts = versions.map(({ css }) => css.match(piece) ?? []);
  const [first = []] = texts;
  const properties = new Map<string, string[]>();
  const merged = first.map((text, index) => {
    const all = texts.map((pieces) => pieces[index] ?? '');
    if (all.every((other) => other === text)) return text;
    const name = text.slice(0, text.indexOf(':') + 1);
    if (!name || !all.every((other) => other.startsWith(name))) {
      throw new Error(`The settings differ in more than values: ${all.join(' | ')}`);
    }
    const values = all.map((other) => other.slice(name.length));
    const property = `--kit-${fingerprint(values)}`;
    properties.set(property, values);
    return `${name}var(${property})`;
  });
  if (texts.some(({ length }) => length !== first.length)) {
    throw new Error('The settings differ in their rules');
  }
  return definitions(versions, properties) + merged.join('');
}

/** Alike in all sheets, so that they may define it side by side. */
function fingerprint(values: string[]): string {
  return createHash('sha256').update(values.join('|')).digest('base64url').slice(0, 7);
}

function definitions(versions: Version[], properties: Map<string, string[]>): string {
  const bodies = versions.map((): string[] => []);
  for (const [name, values] of properties) {
    const said: number[] = [];
    versions.forEach(({ on }, index) => {
      const holds = said
        .filter((other) => versions[other]?.on.every((root) => on.includes(root)))
        .at(-1);
      if (holds !== undefined && values[holds] === values[index]) return;
      said.push(index);
      bodies[index]?.push(`${name}:${values[index]}`);
    });
  }
  return versions
    .map(({ on }, index) => [[':root', ...on].join('.'), bodies[index]?.join(';')])
    .map(([selector, body]) => (body ? `${selector}{${body}}` : ''))
    .join('');
}
