import { managedAiPlace } from '../../../src/api/agent/managed-ai-purposes';
import type {
  ManagedAiPurpose,
  ManagedAiReferenceType,
} from '../../../src/api/agent/managed-ai-purposes';
import type {
  ManagedAiBasisExcerpt,
  ManagedAiOperation,
  ManagedAiStart,
} from '../../../src/api/agent/managed-ai';
import { shanghaiDayOf } from '../../../src/shared/shanghai-time';
import { conflict, forbidden, invalid, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';

/** What an analysis came to: it quotes what its user may read, and nothing else. */
export interface Findings {
  basis: readonly ManagedAiBasisExcerpt[];
  /** Lines under headings such as `【下一步】`; empty while there is too little to go by */
  draft: string;
  /** Points that a person must verify */
  missing?: readonly string[];
  /** A person has to look through the draft before it may be used. */
  reviewed?: boolean;
  /** What is lacking, without a draft */
  waitsFor?: string;
}

interface Analysis {
  /** What was deleted since at a customer's wish is quoted no more, not even as it was then. */
  isForgotten?: (quoted: string, referenceId: string, user: GatewayUser) => boolean;
  /** None for what runs by itself elsewhere, and is only offered here */
  read?: (referenceId: string, user: GatewayUser) => Findings | Promise<Findings>;
  title: string;
}

interface Reference {
  purpose: ManagedAiPurpose;
  referenceId: string;
  referenceType: ManagedAiReferenceType;
}

export interface StoredAnalysis extends Reference {
  /** When the service has thought it through */
  doneAt: number;
  findings?: Findings;
  needsReconciliation: boolean;
  operationId: string;
  status: ManagedAiOperation['status'];
}

const thinkingTime = 1500;

/** All analyses that were asked for; each user has their own. */
export function analysisBook(gateway: Gateway) {
  const analyses = new Map<ManagedAiPurpose, Analysis>();
  /** By user id, newest first */
  const operations = new Map<string, StoredAnalysis[]>();
  const of = (userId: string) => operations.get(userId) ?? [];

  return {
    answerOf,
    cancel,
    find,
    findingsOf,
    latest,
    newest,
    offer,
    offered,
    read,
    reconcile,
    remember,
    resume,
    select,
    start,
  };

  /** A purpose that can be asked for from now on. */
  function offer(purpose: ManagedAiPurpose, analysis: Analysis): void {
    analyses.set(purpose, analysis);
  }

  function offered() {
    return [...analyses].map(([purpose, { title }]) => ({ purpose, title }));
  }

  function checkMayAnalyse(
    { purpose, referenceType }: Reference,
    { pages }: GatewayUser,
  ): Analysis {
    const analysis = analyses.get(purpose);
    if (!analysis) throw invalid({ purpose: '没有这项分析。' });
    const place = managedAiPlace(purpose, referenceType);
    const granted = place.pages.some((page) => pages[page]?.includes(place.button));
    if (!granted || (place.needs && !(place.needs in pages))) throw forbidden();
    return analysis;
  }

  /** What the records say now; refused as the records themselves are. */
  async function read(reference: Reference, user: GatewayUser): Promise<Findings> {
    const analysis = checkMayAnalyse(reference, user);
    if (!analysis.read) throw invalid({ purpose: '这项分析由系统自动进行。' });
    return analysis.read(reference.referenceId, user);
  }

  async function start({ operationId, reference }: ManagedAiStart, user: GatewayUser) {
    const { purpose, referenceId, referenceType } = reference as unknown as Reference;
    const wanted = { purpose, referenceId, referenceType };
    await read(wanted, user);
    return remember(user.id, operationId, wanted);
  }

  function remember(
    userId: string,
    operationId: string,
    reference: Reference,
    startedAt = gateway.clock.now(),
  ): StoredAnalysis {
    const stored: StoredAnalysis = {
      ...reference,
      doneAt: startedAt + thinkingTime,
      needsReconciliation: false,
      operationId,
      status: 'RUNNING',
    };
    operations.set(userId, [stored, ...of(userId)]);
    return stored;
  }

  function find(operationId: string | undefined, user: GatewayUser): StoredAnalysis {
    const found = of(user.id).find((stored) => stored.operationId === operationId);
    if (!found) throw notFound('分析任务不存在。');
    return found;
  }

  function latest(wanted: Reference, user: GatewayUser): StoredAnalysis | undefined {
    checkMayAnalyse(wanted, user);
    return of(user.id).find(
      ({ purpose, referenceId, referenceType }) =>
        purpose === wanted.purpose &&
        referenceId === wanted.referenceId &&
        referenceType === wanted.referenceType,
    );
  }

  /** The last finished one of a record, whatever it was for. */
  function newest(recordId: string, type: string, user: GatewayUser): StoredAnalysis | undefined {
    return of(user.id).find(
      ({ findings, referenceId, referenceType }) =>
        findings?.draft && referenceType === type && referenceId.split(':')[0] === recordId,
    );
  }

  /** As it is by now */
  async function answerOf(stored: StoredAnalysis, user: GatewayUser): Promise<ManagedAiOperation> {
    const now = await read(stored, user);
    if (stored.status === 'RUNNING' && gateway.clock.now() >= stored.doneAt) {
      stored.findings = now;
      stored.doneAt = gateway.clock.now();
      stored.status = now.draft ? 'COMPLETED' : 'WAITING_DATA';
    }
    const { findings, needsReconciliation, operationId, purpose, referenceId, referenceType } =
      stored;
    return {
      disposition: findings?.reviewed ? 'HUMAN_REQUIRED' : 'READY',
      draft: findings?.draft ?? '',
      message: messageOf(stored),
      missing: [...(findings?.missing ?? [])],
      needsReconciliation,
      operationId,
      purpose,
      referenceId,
      referenceType,
      sourceChanged:
        stored.status === 'COMPLETED' && JSON.stringify(findings) !== JSON.stringify(now),
      status: stored.status,
    };
  }

  /** As they were then, for whoever can still read the record. */
  async function findingsOf(stored: StoredAnalysis, user: GatewayUser): Promise<Findings> {
    const now = await read(stored, user);
    const findings = stored.findings ?? now;
    const isForgotten = analyses.get(stored.purpose)?.isForgotten;
    const basis = findings.basis.filter(
      ({ text }) => !isForgotten?.(text, stored.referenceId, user),
    );
    return { ...findings, basis };
  }

  function cancel(stored: StoredAnalysis): void {
    if (stored.status === 'RUNNING') stored.status = 'CANCELLED';
  }

  function reconcile(stored: StoredAnalysis): void {
    stored.needsReconciliation = false;
  }

  /** A person takes the draft. */
  function select(
    stored: StoredAnalysis,
    { answer, confirmed }: { answer: ManagedAiOperation; confirmed: boolean },
  ): void {
    if (answer.status !== 'COMPLETED') throw conflict('分析尚未完成。');
    if (stored.findings?.reviewed && !confirmed) {
      throw invalid({ humanReviewConfirmed: '请先核对内容及待确认项。' });
    }
  }

  function resume(stored: StoredAnalysis): void {
    if (!['FAILED', 'WAITING_DATA', 'WAITING_MODEL'].includes(stored.status)) {
      throw conflict('该任务不能继续。');
    }
    stored.status = 'RUNNING';
    stored.doneAt = gateway.clock.now() + thinkingTime;
  }
}

/** What was found, under its headings; those without any are left out. Each line is a point of its own. */
export function draftOf(sections: Readonly<Record<string, readonly string[]>>): string {
  return Object.entries(sections)
    .filter(([, items]) => items.length > 0)
    .flatMap(([title, items]) => [
      `【${title}】`,
      ...items.flatMap((item) => item.split(/\s*\n\s*/)).map((line) => `- ${line}`),
    ])
    .join('\n');
}

function messageOf({ doneAt, findings, status }: StoredAnalysis): string {
  switch (status) {
    case 'CANCELLED': {
      return '分析已停止。';
    }
    case 'COMPLETED': {
      return `分析已完成，依据截至${shanghaiDayOf(new Date(doneAt))}的资料。`;
    }
    case 'WAITING_DATA': {
      return findings?.waitsFor ?? '资料不足，暂不能分析。';
    }
    default: {
      return '正在分析资料，请稍候。';
    }
  }
}
