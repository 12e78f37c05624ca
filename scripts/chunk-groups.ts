import { fileURLToPath } from 'node:url';

type Face = 'desktop' | 'phone';
type Shelf = 'common' | Face;

interface ModuleGraph {
  getModuleInfo(id: string): null | {
    dynamicallyImportedIds: readonly string[];
    importedIds: readonly string[];
  };
}

const start = fileURLToPath(new URL('../src/bootstrap.ts', import.meta.url));
const ownModule = /^(?!.*\/node_modules\/).*\/src\//;
const phonePage = /\/(mobile|public)\/|Mobile\w*\.vue$/;
const eitherFace = /\/_core\/fallback\//;
/** What this part of a face's pages needs, all of them get. */
const enough = 0.3;

/**
 * Which modules share a file. Left to itself, the build makes one for each set of pages that share
 * something: a list then asks for a hundred, and putting so many into the page takes longer than
 * running them. So what many pages of a face have in common is one file, and what both faces need
 * another. A group takes its modules with all that they import, unless an earlier one has it.
 */
export function chunkGroups() {
  let shelves: Map<string, Shelf> | undefined;
  const shelf = (name: Shelf) => ({
    debugName: name,
    name: (id: string, graph: ModuleGraph) => {
      shelves ??= sharedModules(graph);
      return shelves.get(id) === name ? name : null;
    },
    test: ownModule,
  });
  return [
    { name: 'first', tags: ['$initial' as const] },
    { name: 'start', test: /\/src\/main\.ts$/ },
    { name: 'bootstrap', test: /\/src\/bootstrap\.ts$/ },
    // Not the page for errors at the start: that it cannot be fetched tells that the network is gone.
    { name: 'sign-in', test: /\/src\/views\/_core\/(authentication|fallback\/(Mobile|Offline))/ },
    {
      name: 'controls',
      minShareCount: 12,
      test: /\/@lucide\/|\/ant-design-vue\/es\/(alert|button|drawer|empty|input|modal|spin|tag)\//,
    },
    shelf('common'),
    shelf('phone'),
    shelf('desktop'),
    { name: 'forms', minShareCount: 4, test: /\/ant-design-vue\/es\/form\// },
    { name: 'dates', minShareCount: 2, test: /\/ant-design-vue\/es\/(date-picker|vc-picker)\// },
  ];
}

/** The modules that many pages need, without those that every start brings anyway. */
function sharedModules(graph: ModuleGraph): Map<string, Shelf> {
  const always = reachedFrom(start, graph);
  const pages = [...always]
    .filter((id) => id.includes('/src/router/'))
    .flatMap((id) => graph.getModuleInfo(id)?.dynamicallyImportedIds ?? []);

  const total = { desktop: 0, phone: 0 };
  const needed = new Map<string, Record<Face, number>>();
  for (const page of new Set(pages)) {
    if (eitherFace.test(page)) continue;
    const face = phonePage.test(page) ? 'phone' : 'desktop';
    total[face] += 1;
    // The frame around the pages stands with each of them.
    const weight = page.includes('/src/layouts/') ? Infinity : 1;
    for (const id of reachedFrom(page, graph)) {
      const counts = needed.get(id) ?? { desktop: 0, phone: 0 };
      counts[face] += weight;
      needed.set(id, counts);
    }
  }

  const shelves = new Map<string, Shelf>();
  for (const [id, { desktop, phone }] of needed) {
    const wide = desktop >= enough * total.desktop || phone >= enough * total.phone;
    if (!wide || always.has(id)) continue;
    if (desktop && phone) shelves.set(id, 'common');
    else shelves.set(id, desktop ? 'desktop' : 'phone');
  }
  return shelves;
}

/** Own modules that are there as soon as the given one is. */
function reachedFrom(start: string, graph: ModuleGraph): Set<string> {
  const reached = new Set([start]);
  for (const id of reached) {
    for (const next of graph.getModuleInfo(id)?.importedIds ?? []) {
      if (ownModule.test(next)) reached.add(next);
    }
  }
  return reached;
}
