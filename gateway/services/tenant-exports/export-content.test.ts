/*
 * Checks the paths that attachmentsOf gives to files, through the real books of an opened gateway.
 * It puts files with equal and with awkward names on one lead, compares their paths, then removes
 * the lead and expects its folder to be gone.
 */
import { expect, test } from 'vitest';

import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { services } from '..';
import { leadBook } from '../leads/lead-book';
import { fileBook } from '../record-files/file-book';
import { exportContent } from './export-content';

test('every file of every record has a place of its own', async () => {
  const { gateway } = openServices(services);
  const files = gateway.part(fileBook);
  const [held] = gateway.part(leadBook).ofTenant('1001');
  const { id = '', name = '' } = held?.lead ?? {};
  const upload = { reason: '', sensitive: false };
  for (const text of ['一', '二']) {
    await files.add(files.shelf('LEAD', id), new File([text], '图纸.pdf'), staff.sales, upload);
  }
  // The colon, the tab and the length each have to be dealt with. The cut keeps 80 characters
  // before the ending: four for the start of the name, which leaves 76 of the 200 repeated ones.
  const strange = new File([''], `A:B\t${'长'.repeat(200)}.pdf`);
  await files.add(files.shelf('LEAD', id), strange, staff.sales, upload);
  const paths = gateway
    .part(exportContent)
    .attachmentsOf('1001')
    .map(({ path }) => path);
  // Other files of the tenant may be in the list too, so only these three are asked for.
  expect(paths).toEqual(
    expect.arrayContaining([
      `线索/${name}/图纸.pdf`,
      `线索/${name}/图纸 (2).pdf`,
      `线索/${name}/A-B-${'长'.repeat(76)}.pdf`,
    ]),
  );
  expect(new Set(paths).size).toBe(paths.length);

  // What was deleted is no part of the export, nor are its files.
  if (held) gateway.part(leadBook).remove(held, staff.sales);
  const left = gateway.part(exportContent).attachmentsOf('1001');
  expect(left.filter(({ path }) => path.startsWith(`线索/${name}/`))).toEqual([]);
});
