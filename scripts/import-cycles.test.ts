/*
 * Fails when source files in the three folders import one another in a circle while loading.
 * Static imports are found by pattern and resolved to paths, which gives a graph; a depth-first
 * walk from each file then records every circle it meets.
 */
import { existsSync, readFileSync, readdirSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';

import { expect, test } from 'vitest';

const floors = ['src', 'gateway', 'e2e'];

/** What is imported while the file itself is loaded: no types, and nothing that is fetched later. */
const imported = /^(?:import|export) (?!type )(?:[^'";]*? from )?'([^']+)'/gm;

const files = floors.flatMap((floor) =>
  readdirSync(floor, { encoding: 'utf8', recursive: true })
    .filter((file) => /\.(ts|vue)$/.test(file))
    .map((file) => join(floor, file)),
);

function fileOf(name: string, from: string) {
  const path = name.startsWith('.')
    ? join(dirname(from), name)
    : name.replace(/^@\//, 'src/').replace(/^@gateway\//, 'gateway/');
  // A folder also exists under its bare name, so the file check lets the search go on to its
  // index.ts.
  return [path, `${path}.ts`, join(path, 'index.ts')].find(
    (file) => existsSync(file) && statSync(file).isFile(),
  );
}

const importsOf = (file: string) =>
  [...readFileSync(file, 'utf8').matchAll(imported)].flatMap(
    ([, name = '']) => fileOf(name, file) ?? [],
  );

test('no file waits for itself while it is loaded', () => {
  const imports = new Map(files.map((file) => [file, importsOf(file)]));
  const done = new Set<string>();
  const cycles: string[] = [];
  function follow(file: string, way: string[]) {
    // With a way of a, b, c and b next, the report reads b → c → b.
    if (way.includes(file)) cycles.push([...way.slice(way.indexOf(file)), file].join(' → '));
    if (way.includes(file) || done.has(file)) return;
    for (const next of imports.get(file) ?? []) follow(next, [...way, file]);
    done.add(file);
  }
  for (const file of files) follow(file, []);
  // Guards the pattern: if it matched nothing, the list of cycles would be empty too.
  expect(imports.get('src/main.ts')).not.toEqual([]);
  expect(cycles).toEqual([]);
});
