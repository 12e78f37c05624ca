import { fileURLToPath } from 'node:url';

type Shelf = 'common' | 'desktop' | 'phone';
/** The file that a module goes into. */
type Shelves = Map<string, string>;

interface ModuleGraph {
  getModuleInfo(id: string): null | {
    code: null | string;
    dynamicallyImportedIds: readonly string[];
    importedIds: readonly string[];
  };
}

const start = fileURLToPath(new URL('../src/bootstrap.ts', import.meta.url));
const signIn = /\/src\/views\/_core\/authentication\//;
/** Without that for errors at the start: that it cannot be fetched tells that the network is gone. */
const offline = /\/src\/views\/_core\/fallback\/(Mobile|Offline)/;
const ownModule = /^(?!.*\/node_modules\/).*\/src\//;
const phonePage = /\/(mobile|public)\/|Mobile\w*\.vue$/;
const eitherFace = /\/_core\/fallback\//;
/** Pages that a phone shows as the desktop does, without asking for all that is the desktop's. */
const pageOfBoth = /\/(SalesIntelligence|BusinessSchedulePage|VisitSchedulePage)\.vue$/;
/** What this part of a face's pages needs, all of them get. */
const enough = 0.3;
/** So short, it comes along from the third page on: to ask for it takes longer than its bytes. */
const short = 6000;
/** A page that shares so many modules would ask for a dozen files; one with fewer than `few` stays light. */
const plenty = 15;
const few = 8;

/**
 * Which modules share a file. Left to itself, the build makes one for each set of pages that share
 * something: a list then asks for a hundred, and putting so many into the page takes longer than
 * running them. So what many pages of a face have in common is one file, and what both faces need
 * another. A group takes its modules with all that they import, unless an earlier one has it.
 */
export function chunkGroups() {
  let shelves: Shelves | undefined;
  let early: Set<string> | undefined;
  const shelf = (name: Shelf) => ({
    debugName: name,
    name: (id: string, graph: ModuleGraph) => {
      shelves ??= sharedModules(graph);
      return shelves.get(id) === name ? name : null;
    },
  });
  return [
    { name: 'first', tags: ['$initial' as const] },
    { name: 'start', test: /\/src\/main\.ts$/ },
    {
      debugName: 'bootstrap',
      name: (id: string, graph: ModuleGraph) => {
        early ??= neededFirst(graph);
        return early.has(id) ? 'bootstrap' : null;
      },
    },
    { name: 'sign-in', test: signIn },
    shelf('common'),
    shelf('phone'),
    shelf('desktop'),
    {
      debugName: 'parts',
      // A phone would get parts of the desktop along.
      includeDependenciesRecursively: false,
      name: (id: string, graph: ModuleGraph) => (shelves ??= sharedModules(graph)).get(id) ?? null,
    },
    { name: 'icons', minShareCount: 2, test: /\/@lucide\// },
  ];
}

/**
 * What every start brings: also the page for a lost network, which could not be fetched then, what
 * the sign-in pages share with others, so that none asks for theirs, and the usual icons.
 */
function neededFirst(graph: ModuleGraph): Set<string> {
  const all = [...reachedFrom([start], graph, 'and later')];
  const pages = all.filter((id) => !signIn.test(id) && /\/src\/(layouts|views)\//.test(id));
  const others = reachedFrom(pages, graph);
  const signingIn = all.filter((id) => signIn.test(id));
  const shared = [...reachedFrom(signingIn, graph)].filter((id) => others.has(id));
  const offlinePages = all.filter((id) => offline.test(id));
  return new Set([start, ...offlinePages, ...shared, ...sharedIcons(all, graph)]);
}

/** The icons that more than one module draws; alone in a file, they would have to be asked for. */
function sharedIcons(modules: readonly string[], graph: ModuleGraph): string[] {
  const codeOf = (id: string) => graph.getModuleInfo(id)?.code ?? '';
  const drawn = modules.flatMap((id) => {
    const [, names = ''] = /import {([^}]+)} from ['"]@lucide\/vue['"]/.exec(codeOf(id)) ?? [];
    return names.split(',').map((name) => name.trim());
  });
  const shared = new Set(drawn.filter((name, index) => name && drawn.indexOf(name) < index));
  const set = modules
    .flatMap((id) => graph.getModuleInfo(id)?.importedIds ?? [])
    .find((id) => id.includes('/@lucide/'));
  if (!set) return [];
  // An icon can have several names.
  const files = codeOf(set).matchAll(/export {([^}]+)} from ['"]\.(\/icons\/[^'"]+)['"]/g);
  return [...files]
    .filter(([, names = '']) => names.split(/ as |,/).some((name) => shared.has(name.trim())))
    .map(([, , file]) => set.replace(/\/[^/]+$/, `${file}`));
}

/** The modules that many pages need, without those that every start brings anyway. */
function sharedModules(graph: ModuleGraph): Shelves {
  const always = reachedFrom([start], graph);
  const pages = [...always]
    .filter((id) => id.includes('/src/router/'))
    .flatMap((id) => graph.getModuleInfo(id)?.dynamicallyImportedIds ?? [])
    .filter((id) => !eitherFace.test(id));
  const phone = new Set(pages.filter((id) => phonePage.test(id)));
  const desktop = new Set(pages.filter((id) => !phonePage.test(id)));
  const onPhone = reachedFrom(phone, graph, 'and later');
  const onDesktop = reachedFrom(desktop, graph, 'and later');
  const pagesOfBoth = pages.filter((id) => pageOfBoth.test(id));
  const asOnDesktop = reachedFrom(pagesOfBoth, graph);

  const shelves: Shelves = new Map();
  for (const id of [...neededByMany(phone, graph), ...neededByMany(desktop, graph)]) {
    if (always.has(id)) continue;
    const phoneToo = onPhone.has(id) || asOnDesktop.has(id);
    if (phoneToo && onDesktop.has(id)) shelves.set(id, 'common');
    else shelves.set(id, phoneToo ? 'phone' : 'desktop');
  }

  const parts = partsOfPages(pages, graph, (id) => always.has(id) || shelves.has(id));
  for (const [id, page] of parts) {
    const both = onPhone.has(id) && onDesktop.has(id);
    shelves.set(id, both ? `${page}-common` : `${page}-parts`);
  }
  return shelves;
}

/**
 * What large pages share with their panels and with others, by the first page that needs it. What a
 * light page needs, too, stays apart: it would get all the rest along.
 */
function partsOfPages(
  pages: readonly string[],
  graph: ModuleGraph,
  isPlaced: (id: string) => boolean,
): Shelves {
  const later = [...reachedFrom(pages, graph, 'and later')].flatMap(
    (id) => graph.getModuleInfo(id)?.dynamicallyImportedIds ?? [],
  );
  const users = new Map<string, number>();
  for (const entry of new Set([...pages, ...later])) {
    for (const id of reachedFrom([entry], graph)) users.set(id, (users.get(id) ?? 0) + 1);
  }
  const shared = new Map(
    pages.map((page) => [
      page,
      [...reachedFrom([page], graph)].filter((id) => !isPlaced(id) && (users.get(id) ?? 0) > 1),
    ]),
  );
  const light = pages.filter((page) => (shared.get(page)?.length ?? 0) < few);
  const neededByLight = reachedFrom(light, graph);
  const parts: Shelves = new Map();
  for (const [page, ids] of shared) {
    if (ids.length < plenty) continue;
    const name = page.replace(/^.*\/|\.vue$/g, '');
    for (const id of ids) if (!neededByLight.has(id) && !parts.has(id)) parts.set(id, name);
  }
  return parts;
}

function neededByMany(pages: ReadonlySet<string>, graph: ModuleGraph): string[] {
  const counts = new Map<string, number>();
  for (const page of pages) {
    // The frame around the pages stands with each of them.
    const weight = page.includes('/src/layouts/') ? pages.size : 1;
    for (const id of reachedFrom([page], graph)) counts.set(id, (counts.get(id) ?? 0) + weight);
  }
  const needed = [...counts.keys()];
  const many = new Set(needed.filter((id) => (counts.get(id) ?? 0) >= enough * pages.size));
  const isShort = (id: string) =>
    [...reachedFrom([id], graph)]
      .filter((part) => !many.has(part))
      .reduce((length, part) => length + (graph.getModuleInfo(part)?.code?.length ?? 0), 0) < short;
  return needed.filter((id) => many.has(id) || ((counts.get(id) ?? 0) >= 3 && isShort(id)));
}

/** Own modules that come with the given ones, or also those that these load later. */
function reachedFrom(ids: Iterable<string>, graph: ModuleGraph, later?: 'and later'): Set<string> {
  const reached = new Set(ids);
  for (const id of reached) {
    const { dynamicallyImportedIds = [], importedIds = [] } = graph.getModuleInfo(id) ?? {};
    for (const next of later ? [...importedIds, ...dynamicallyImportedIds] : importedIds) {
      if (ownModule.test(next)) reached.add(next);
    }
  }
  return reached;
}
