import { firstReads } from '../src/router/first-reads';
import { expect, phone, test } from './fixtures';

const readsOf = (face: string) =>
  Object.entries(firstReads)
    .filter(([place]) => place.startsWith(`${face} `))
    .map(([place, reads]) => ({ path: place.slice(face.length + 1), reads }));

for (const [face, device] of [
  ['desktop', {}],
  ['mobile', phone],
] as const) {
  test.describe(face, () => {
    test.use(device);

    test('pages read what is asked for ahead of them', async ({ page, signIn }) => {
      test.slow();
      await signIn('everything');
      // Opened one after the other within the page, each asks for itself.
      await page.goto('/#/settings/business');
      let asked: string[] = [];
      page.on('request', (request) => asked.push(request.url()));
      const expectAsked = (path: string, reads: readonly string[]) => {
        const missing = () => reads.filter((read) => !asked.some((url) => url.endsWith(read)));
        return expect.soft.poll(missing, path).toEqual([]);
      };
      for (const { path, reads } of readsOf(face)) {
        asked = [];
        await page.evaluate((hash) => (location.hash = hash), path);
        await expectAsked(path, reads);
      }
      // A start with a page asks once; each of these calls through a client or a service of its own.
      const own =
        /^.(bi|office.(approvals|directory)|profile|projects|sales.(customers|workbench))/;
      // On a phone the badge of its tab counts the same approvals, whenever it comes to it.
      const counted = (path: string) => face === 'mobile' && path === '/office/approvals';
      for (const { path, reads } of readsOf(face)) {
        if (!own.test(path) || counted(path)) continue;
        asked = [];
        await page.goto(`/?from=${path}#${path}`);
        await expectAsked(path, reads);
        await page.waitForLoadState('networkidle');
        const counts = reads.map((read) => asked.filter((url) => url.endsWith(read)).length);
        expect.soft(counts, path).toEqual(reads.map(() => 1));
      }
    });
  });
}
