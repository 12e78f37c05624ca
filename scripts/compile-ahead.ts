import type { Plugin } from 'vite';

/** Browsers that know it compile a script while it arrives, beside the page's own work. */
const hint = '//# allFunctionsCalledOnLoad\n';

/** Has all scripts compiled ahead but the whole icon set, of which a page needs single ones. */
export function compileAhead(): Plugin {
  return {
    name: 'corvane-compile-ahead',
    apply: 'build',
    enforce: 'post',
    generateBundle: {
      // Only the first line of a file counts, and the preloads are written into it before.
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type === 'chunk' && file.name !== 'all-icons') file.code = hint + file.code;
        }
      },
    },
  };
}
