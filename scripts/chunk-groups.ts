/**
 * Which modules share a file. Left to itself, the build makes one for each set of pages that share
 * something: a list then asks for a hundred, and putting so many into the page takes longer than
 * running them. Each group takes its modules with all that they import, so it only ever imports
 * from the groups before it; what none of them takes is divided as usual.
 */
export const chunkGroups = [
  { name: 'first', tags: ['$initial' as const] },
  { name: 'start', test: /\/src\/main\.ts$/ },
  { name: 'bootstrap', test: /\/src\/bootstrap\.ts$/ },
  // Not the page for errors at the start: that it cannot be fetched tells that the network is gone.
  { name: 'sign-in', test: /\/src\/views\/_core\/(authentication|fallback\/(Mobile|Offline))/ },
  {
    name: 'common',
    minShareCount: 12,
    test: /\/src\/(api|components\/state|framework|shared|shell)\/|\/@lucide\//,
  },
  { name: 'phone-kit', minShareCount: 20, test: /\/src\/components\/mobile\// },
  { name: 'records', minShareCount: 15, test: /\/src\/records\// },
  { name: 'forms', minShareCount: 4, test: /\/ant-design-vue\/es\/(checkbox|form)\// },
  { name: 'dates', minShareCount: 2, test: /\/ant-design-vue\/es\/(date-picker|vc-picker)\// },
  { name: 'desktop-kit', minShareCount: 10, test: /\/src\/components\/desktop\// },
];
