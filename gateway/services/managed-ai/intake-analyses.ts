/*
 * Gives each arriving submission an analysis, or the reason why there is none, and serves it
 * together with people's corrections. Whether it is analysed is decided once, on arrival, by the
 * authorisation of its source; allowing it later does not catch up on older ones. Results are kept
 * in memory by submission id, while permission and daily counts live in the automation book.
 */
import type {
  AiAuthorization,
  AiAuthorizationWrite,
  IntakeAiAnalysis,
  IntakeAiCorrection,
  IntakeAiCorrectionWrite,
  IntakeAiStatus,
} from '../../../src/api/agent/managed-ai-automation';
import { checkedReason } from '../../core/checked-reason';
import { conflict, invalid } from '../../core/error';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { sourceBook } from '../acquisition/source-book';
import { submissionBook } from '../acquisition/submission-book';
import type { StoredSubmission } from '../acquisition/submission-book';
import { automationBook } from './automation-book';

/**
 * Without an analysis the message says what stood in the way; corrections stand beside the
 * analysis and never change it.
 */
interface StoredIntake {
  analysis?: IntakeAiAnalysis;
  /** Oldest first */
  corrections: IntakeAiCorrection[];
  message: string;
}

const api = '/crm-api/v1';
const button = 'CRM_AI_LEAD_INTAKE_ANALYSIS';
const readers = { buttons: [button], pages: ['/sales/inbound', '/sales/inbound-sources'] };

/** Submissions of authorised sources are analysed as they arrive. */
export function registerIntakeAnalyses(gateway: Gateway): void {
  const automation = gateway.part(automationBook);
  const sources = gateway.part(sourceBook);
  const submissions = gateway.part(submissionBook);
  const intakes = new Map<string, StoredIntake>();

  // Covers what comes in from now on; seed then handles what was already there.
  submissions.arrivals.push((stored) => arrive(stored, crypto.randomUUID()));
  seed();

  function arrive(stored: StoredSubmission, runId: string): void {
    // Read once, before the run is counted. With a limit of 50 and 49 runs so far there is no
    // obstacle, but asking again after take would report the limit as reached for this very
    // submission.
    const obstacle = automation.obstacleOf('intake', stored.sourceId);
    if (!obstacle) automation.take('intake', stored.sourceId);
    intakes.set(stored.submission.id, {
      analysis: obstacle ? undefined : analysisOf(stored, runId),
      corrections: [],
      message: obstacle ? `收到时${obstacle}` : '分析已完成。',
    });
  }

  /** The first source is authorised, and what waits there was analysed. */
  function seed(): void {
    const [first] = sources.records.values();
    if (!first) return;
    // Has to precede the arrivals below, which would otherwise be recorded as not authorised. They
    // count towards the day's runs like real ones.
    automation.seed('intake', first.source.id);
    [...submissions.records.values()]
      .filter(({ sourceId, submission }) => {
        return sourceId === first.source.id && submission.status === 'PENDING';
      })
      .forEach((stored, index) => arrive(stored, seedId('intake-analysis', index)));
  }

  const authorization = `${api}/inbound-sources/:id/ai-authorization`;
  const managers = { buttons: ['CRM_INBOUND_MANAGE'], pages: ['/sales/inbound-sources'] };

  gateway.get<never, AiAuthorization>(
    authorization,
    ({ params, user }) => {
      const { source } = sources.allowed(params.id, user, 'manage');
      return automation.answerOf('intake', source.id);
    },
    managers,
  );

  gateway.post<AiAuthorizationWrite, AiAuthorization>(
    authorization,
    ({ body, params, user }) => {
      const { source } = sources.allowed(params.id, user, 'manage');
      // Only switching on is refused for a source that is off; an authorisation can still be
      // withdrawn there.
      if (body.enabled && !source.enabled) {
        throw invalid({ enabled: '该接入已停用，请先启用接入。' });
      }
      automation.save('intake', source.id, body, user);
      return automation.answerOf('intake', source.id);
    },
    managers,
  );

  const path = `${api}/inbound-submissions/:id/ai-analysis`;
  // The fallback is a new object that is not stored. No correction gets lost in it, because
  // without an analysis no run id matches and the request ends in a conflict.
  const intakeOf = (id: string): StoredIntake =>
    intakes.get(id) ?? { corrections: [], message: '留资早于自动分析的授权，没有分析。' };

  gateway.get<never, IntakeAiAnalysis | undefined>(
    path,
    ({ params, user }) => intakeOf(submissions.readable(params.id, user).submission.id).analysis,
    readers,
  );

  gateway.get<never, IntakeAiStatus>(
    `${path}/status`,
    ({ params, user }) => {
      // Tells why the analysis route returned nothing, which its undefined alone does not explain.
      const { message } = intakeOf(submissions.readable(params.id, user).submission.id);
      return { message };
    },
    readers,
  );

  gateway.get<never, IntakeAiCorrection[]>(
    `${path}/corrections`,
    ({ params, user }) => intakeOf(submissions.readable(params.id, user).submission.id).corrections,
    readers,
  );

  gateway.post<IntakeAiCorrectionWrite>(
    `${path}/corrections`,
    ({ body, params, user }) => {
      const intake = intakeOf(submissions.readable(params.id, user).submission.id);
      // A correction belongs to the run that its author saw, so one written for another run is
      // refused.
      if (intake.analysis?.runId !== body.runId) throw conflict('分析已更新，请刷新后再修正。');
      const content = body.content.trim();
      if (!content || content.length > 4000) throw invalid({ content: '请填写修正说明。' });
      // The reason is checked while the entry is being built, so a refused reason leaves the list
      // as it was.
      intake.corrections.push({ content, reason: checkedReason(body.reason) });
    },
    { buttons: ['CRM_INBOUND_MANAGE'], pages: ['/sales/inbound'] },
  );
}

/** Quotes nothing that needs a right of its own: neither contact data nor the wording. */
function analysisOf({ fields, submission }: StoredSubmission, runId: string): IntakeAiAnalysis {
  // Put together from the form by fixed rules. With a mobile number and no company, the draft
  // names 手机号 and advises 致电, and three points are missing, the first being the company; with a
  // company there are two. Contact data appears only by kind, never by value.
  const { companyName, formCode, name, sourceName } = submission;
  const ways = [...(fields.mobile ? ['手机号'] : []), ...(fields.email ? ['邮箱'] : [])].join('、');
  return {
    disposition: 'HUMAN_REQUIRED',
    draft: [
      `需求：${name}${companyName ? `（${companyName}）` : ''}，来自${sourceName}的表单 ${formCode}。`,
      `已留${ways || '姓名'}，建议一个工作日内${fields.mobile ? '致电' : '联系'}，核实预算与时间后再建立线索。`,
    ].join('\n'),
    missing: [
      ...(companyName ? [] : ['公司名称未填写']),
      '预算与采购时间未说明',
      '是否与现有客户重复，请先查找',
    ],
    runId,
  };
}
