/*
 * Checks that a customer's requirements document is listed among its attachments and opens only
 * under that customer for a user who may read it, and that deleted follow-ups drop out of
 * requirements written later. The first test goes through the routes, the second calls
 * writeRequirements on the gateway's books; both start from sample data.
 */
import { expect, it } from 'vitest';

import type { DocumentPreviewResult } from '../../../src/api/document-preview';
import type { RecordFilePage } from '../../../src/api/record-files';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { customerBook } from '../customers/customer-book';
import { registerRecordFiles } from '../record-files';
import { followUpBook } from '../follow-ups';
import { registerRequirementDocuments, writeRequirements } from './requirement-documents';

it('keeps the requirements of a customer among its attachments, for those who may read it', async () => {
  const { as, gateway } = openServices([registerRecordFiles, registerRequirementDocuments]);
  const [customer, other] = gateway.part(customerBook).ofTenant(staff.tenantAdmin.tenantId);
  const ask = as(staff.tenantAdmin);
  const { answer } = await ask('GET', `/crm-api/v1/record-files/CUSTOMER/${customer?.id}`);
  const file = (answer as RecordFilePage).items.find(({ filename }) => /需求确认/.test(filename));
  const documentOf = (id?: string) =>
    `/crm-api/v1/customer-records/${id}/requirement-documents/${file?.id}/preview`;

  const preview = (await ask('GET', documentOf(customer?.id))).answer as DocumentPreviewResult;
  expect(preview).toMatchObject({
    document: { filename: file?.filename },
    preview: { buyerName: customer?.name, sheets: [{ sheetName: '需求确认清单' }] },
  });
  // The document exists, but the customer in the path is not its own. This case and the stranger
  // below get the same status as a missing document.
  expect((await ask('GET', documentOf(other?.id))).status).toBe(404);
  expect((await as(staff.stranger)('GET', documentOf(customer?.id))).status).toBe(404);
});

it('what was noted by mistake and deleted is no requirement', () => {
  const { gateway } = openServices([]);
  const talks = [...gateway.part(followUpBook).records.values()];
  // Follow-ups of other subjects or with narrower visibility do not enter a customer's
  // requirements, so they could not show the effect of a deletion.
  const deleted = talks.find(
    ({ subjectType, visibility }) => subjectType === 'CUSTOMER' && visibility === 'TEAM',
  );
  const customer = gateway.part(customerBook).customers.get(deleted?.subjectId ?? '');
  if (!deleted || !customer) throw new Error('No sample to start from');
  // A function, so that each expectation writes the document anew; a stored result would still
  // hold the text after the deletion.
  const written = () => JSON.stringify(writeRequirements(gateway, customer).preview);
  expect(written()).toContain(deleted.content);
  deleted.deletedAt = gateway.clock.iso();
  expect(written()).not.toContain(deleted.content);
});
