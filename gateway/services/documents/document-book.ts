import type { Gateway, GatewayUser } from '../../core/types';
import { forbidden, notFound } from '../../core/error';
import { opportunityBook, type StoredOpportunity } from '../opportunities/opportunity-book';
import { fileBook } from '../record-files/file-book';
import type { OfficeFile } from './office-files';

/** One written file of an opportunity. */
export interface WrittenDocument extends OfficeFile {
  opportunityId: string;
  /** The file among the opportunity's attachments */
  recordFileId: string;
}

/** Everything that was written for opportunities, newest first. */
export function documentBook(gateway: Gateway) {
  const files = gateway.part(fileBook);
  const opportunities = gateway.part(opportunityBook);
  const documents: WrittenDocument[] = [];

  return { archive, readable, worksOn };

  /** Stage documents are written also after the end of an opportunity, by whoever kept it. */
  function worksOn(id: string | undefined, user: GatewayUser): StoredOpportunity {
    const stored = opportunities.readable(id, user);
    const { canEdit, readOnlyReason } = opportunities.recordOf(stored, user);
    if (!canEdit && readOnlyReason !== 'TERMINAL') throw forbidden('当前账号不能维护这个商机。');
    return stored;
  }

  function readable(
    opportunityId: string | undefined,
    documentId: string | undefined,
    user: GatewayUser,
  ): WrittenDocument {
    const { id } = opportunities.readable(opportunityId, user);
    const document = documents.find(
      (written) => written.id === documentId && written.opportunityId === id,
    );
    if (!document) throw notFound('文档不存在。');
    return document;
  }

  /** Puts a written file among the opportunity's attachments. */
  async function archive(
    written: OfficeFile,
    { id: opportunityId }: StoredOpportunity,
    user: GatewayUser,
    reason: string,
  ): Promise<WrittenDocument> {
    const { content, filename } = written;
    const file = new File([content], filename, { type: content.type });
    const shelf = files.shelf('OPPORTUNITY', opportunityId);
    const { id: recordFileId } = await files.add(shelf, file, user, { reason, sensitive: false });
    const document = { ...written, opportunityId, recordFileId };
    documents.unshift(document);
    return document;
  }
}
