/*
 * Serves the HTTP side of analyses that users ask for: starting one, polling it, acting on it,
 * reading its basis and exporting a checklist. The analysis book holds the operations; a route
 * finds the user's own one there and lets answerOf read the records anew, which repeats the check
 * of rights and settles a run whose time is up. Export goes further: it cuts the text that the
 * user reviewed into sheets, has it archived as a document of the customer and remembers the
 * result.
 */
import { withoutMarker } from '../../../src/shared/analysis-sections';
import type {
  ManagedAiBasisExcerpt,
  ManagedAiCapabilities,
  ManagedAiExportFormat,
  ManagedAiOperation,
  ManagedAiPurpose,
  ManagedAiReference,
  ManagedAiReferenceType,
  ManagedAiStart,
} from '../../../src/api/agent/managed-ai';
import { shanghaiToday } from '../../../src/shared/date-range';
import { conflict, invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import type { Sheet } from '../../core/workbook';
import { customerBook } from '../customers/customer-book';
import { archiveRequirements } from '../documents/requirement-documents';
import { downloadOf } from '../documents/office-files';
import { analysisBook } from './analysis-book';

const path = '/crm-agent/v1/managed-ai';

/** The sheets of every checklist of requirements */
const requirementSheets = [
  '需求确认清单',
  '预算与范围',
  '规模与上线',
  '决策与采购',
  '待确认与风险',
] as const;
/**
 * The capturing group matters: split then returns the sheet names between the texts, and sheetsOf
 * relies on that alternation. The m flag lets a heading stand at the start of any line, in either
 * 【】 or [] brackets.
 */
const sheetHeading = new RegExp(`^\\s*[【[](${requirementSheets.join('|')})[】\\]]`, 'm');

export function registerAnalyses(gateway: Gateway): void {
  const book = gateway.part(analysisBook);
  /** What was made of a checklist, by its text: the same one again is the same file. */
  const exported = new Map<string, { content: Blob }>();

  gateway.get<never, ManagedAiCapabilities>(`${path}/capabilities`, () => ({
    enabled: true,
    purposes: book.offered(),
  }));

  gateway.post<
    { purpose: ManagedAiPurpose; referenceId: string; referenceType: ManagedAiReferenceType },
    Promise<ManagedAiReference>
  >(`${path}/reference`, async ({ body, user }) => {
    const { purpose, referenceId, referenceType } = body;
    // The findings are dropped here; the call is made because it throws when the user may not
    // analyse this record.
    await book.read({ purpose, referenceId, referenceType }, user);
    return { purpose, referenceId, referenceType };
  });

  gateway.post<ManagedAiStart, Promise<ManagedAiOperation>>(
    `${path}/operations`,
    async ({ body, user }) => book.answerOf(await book.start(body, user), user),
    { requestId: ({ operationId }) => operationId },
  );

  gateway.get<never, Promise<ManagedAiOperation | undefined>>(
    `${path}/latest`,
    async ({ query, user }) => {
      const wanted = {
        purpose: query.get('purpose') as ManagedAiPurpose,
        referenceId: query.get('referenceId') ?? '',
        referenceType: query.get('referenceType') as ManagedAiReferenceType,
      };
      // Undefined when this user has not asked for this yet, which is no error, unlike an unknown
      // id under operations.
      const found = book.latest(wanted, user);
      return found && book.answerOf(found, user);
    },
  );

  gateway.get<never, Promise<ManagedAiOperation>>(
    `${path}/operations/:id`,
    async ({ params, user }) => book.answerOf(book.find(params.id, user), user),
  );

  gateway.get<never, Promise<ManagedAiBasisExcerpt[]>>(
    `${path}/operations/:id/basis`,
    async ({ params, user }) => {
      const { basis } = await book.findingsOf(book.find(params.id, user), user);
      return [...basis];
    },
  );

  gateway.post<{ format: ManagedAiExportFormat; reviewedDraft: string }>(
    `${path}/operations/:id/export`,
    async ({ body, params, user }) => {
      const stored = book.find(params.id, user);
      // Answered anew before exporting, since sourceChanged comes from comparing the stored
      // findings with what the records say at this moment.
      const { purpose, sourceChanged, status } = await book.answerOf(stored, user);
      if (purpose !== 'REQUIREMENTS_CONFIRMATION') throw invalid({ purpose: '该分析不能导出。' });
      if (status !== 'COMPLETED' || sourceChanged) throw conflict('资料已变化，请重新分析。');
      const text = body.reviewedDraft.trim();
      if (!text) throw invalid({ reviewedDraft: '清单内容不能为空。' });
      return downloadOf(exportOf(stored.referenceId, text, body.format, user));
    },
  );

  for (const [command, act] of Object.entries({
    cancel: book.cancel,
    reconcile: book.reconcile,
    resume: book.resume,
    select: book.select,
  })) {
    gateway.post<{ humanReviewConfirmed?: boolean }, Promise<ManagedAiOperation>>(
      `${path}/operations/:id/${command}`,
      async ({ body, params, user }) => {
        const stored = book.find(params.id, user);
        // Has to come before the command, as it settles a run whose time is up. A cancel sent 2
        // seconds after the start finds the status already COMPLETED and changes nothing, because
        // cancel only touches RUNNING.
        const before = await book.answerOf(stored, user);
        act(stored, { answer: before, confirmed: body.humanReviewConfirmed === true });
        return book.answerOf(stored, user);
      },
    );
  }

  function exportOf(
    customerId: string,
    text: string,
    format: ManagedAiExportFormat,
    user: GatewayUser,
  ): { content: Blob } {
    // The right to the customer is checked before the lookup, so that a remembered file is refused
    // just as a new one would be.
    const customer = gateway.part(customerBook).readable(customerId, user);
    // Neither day nor user is part of the key: a repeat returns the first document, with its first
    // date, and archives nothing again. Another format is another document.
    const key = [customer.id, format, text].join(' ');
    const known = exported.get(key);
    if (known) return known;
    const title = `客户：${customer.name}`;
    const day = `整理日期：${shanghaiToday(gateway.clock.now())}`;
    const sheets = sheetsOf(text, [title, day]);
    const document = archiveRequirements(gateway, customer, {
      format,
      sheets,
      uploadedBy: user.id,
    });
    exported.set(key, document);
    return document;
  }
}

/** Every line of the user stays; those before any heading stand on the first sheet. */
function sheetsOf(text: string, banners: readonly string[]): Sheet[] {
  // For "A", then the heading 【预算与范围】, then "B", this gives A, 预算与范围, B. With the first sheet's
  // name put in front, names stand at even places and their texts at odd ones.
  const [first = '', ...parts] = text.split(sheetHeading);
  /** Names and what stands below them, in turn */
  const named = [requirementSheets[0], first, ...parts];
  return requirementSheets.map((name) => {
    // A heading that was used twice gathers both texts on its one sheet; a sheet without text is
    // still made, with no rows.
    const own = named.filter((_, nth) => nth % 2 === 1 && named[nth - 1] === name);
    const items = own.join('\n').split('\n').map(withoutMarker).filter(Boolean);
    return {
      banners: [name, ...banners],
      headers: ['序号', '事项', '客户确认'],
      name,
      rows: items.map((item, nth) => [String(nth + 1), item, '']),
    };
  });
}
