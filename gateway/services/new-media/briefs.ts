/*
 * Stores the topic briefs of a tenant, newest first, and lets them be edited. Creating and
 * updating share fieldsOf, so both apply the same checks and defaults, while the ID, the origin
 * and the waiting status are set only on creation.
 */
import type { TopicBrief } from '../../../src/api/agent/new-media/content';
import type {
  TopicBriefCreate,
  TopicBriefUpdate,
} from '../../../src/api/agent/new-media/topic-briefs';
import { invalid } from '../../core/error';
import type { Gateway } from '../../core/types';
import { mediaRoot, mediaWriters } from './media-access';
import { entryOf, knownMaterials, mediaBook, productLineOf } from './media-book';
import type { MediaDesk } from './media-book';

const briefs = `${mediaRoot}/topic-briefs`;

/** The questions of customers that content will answer */
export function registerTopicBriefs(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<TopicBriefCreate, TopicBrief>(
    briefs,
    ({ body, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const brief: TopicBrief = {
        ...fieldsOf(desk, body),
        createdVia: body.createdVia,
        id: crypto.randomUUID(),
        status: 'WAITING',
      };
      desk.briefs.unshift(brief);
      return brief;
    },
    mediaWriters,
  );

  gateway.post<TopicBriefUpdate, TopicBrief>(
    `${briefs}/:id`,
    ({ body, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      // The new fields are worked out in full before they are assigned, so a refused problem text
      // leaves the stored brief untouched.
      return Object.assign(entryOf(desk.briefs, params.id), fieldsOf(desk, body));
    },
    mediaWriters,
  );
}

/**
 * The order matters: the checked and completed values come after the spread and replace what was
 * typed. The request ID is dropped, as it belongs to the call and not to the brief.
 */
function fieldsOf(desk: MediaDesk, body: TopicBriefUpdate) {
  const { requestId: _requestId, sourceMaterialIds, ...texts } = body;
  return {
    ...texts,
    ...productLineOf(desk, texts.productLineCode),
    problemStatement: checkedProblem(texts.problemStatement),
    sourceMaterialIds: knownMaterials(desk, sourceMaterialIds),
    targetAudience: texts.targetAudience ?? '',
    verifiedFeatureFact: texts.verifiedFeatureFact ?? '',
  };
}

/** A customer's question, without the customer: it is passed on to models and platforms. */
export function checkedProblem(typed: string): string {
  const refused = (text: string) => invalid({ problemStatement: text }, text);
  const problem = typed.trim();
  // Trimming comes first, so a text of blanks alone is refused as empty.
  if (!problem) throw refused('请填写要解决的客户问题。');
  // A 1 followed by ten digits is refused wherever it stands in the text, as in "13700009999
  // 问怎么拦下漏检".
  if (/1\d{10}/.test(problem)) {
    throw refused('问题里有手机号，请去掉客户的联系方式后再保存。');
  }
  return problem;
}
