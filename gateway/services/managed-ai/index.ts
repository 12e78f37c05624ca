/*
 * Puts the parts of managed AI together at startup: it offers the purposes to the analysis book,
 * registers the routes and seeds one summary. It also lets a new project take its first steps from
 * a finished analysis. The parts meet in the analysis book, which the gateway hands to each of
 * them.
 */
import { analysisSectionsOf } from '../../../src/shared/analysis-sections';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { originAnalyses } from '../projects/origin-analyses';
import { offerAgentAnalyses } from './agent-analyses';
import { registerAnalyses } from './analyses';
import { analysisBook } from './analysis-book';
import { registerConsultationAnswers } from './consultation-answers';
import { registerIntakeAnalyses } from './intake-analyses';
import { offerReplySuggestions } from './reply-suggestions';
import { offerSalesAnalyses } from './sales-analyses';

export function registerManagedAi(gateway: Gateway): void {
  offerSalesAnalyses(gateway);
  offerReplySuggestions(gateway);
  offerAgentAnalyses(gateway);
  offerAutomations(gateway);
  registerAnalyses(gateway);
  registerIntakeAnalyses(gateway);
  registerConsultationAnswers(gateway);
  offerNextSteps(gateway);
  seedSummary(gateway);
}

/** They run by themselves, where an administrator has allowed it. */
function offerAutomations(gateway: Gateway): void {
  // Offered without a read, so they show among the capabilities, while starting one is refused.
  const { offer } = gateway.part(analysisBook);
  offer('LEAD_INTAKE_ANALYSIS', { title: '留资分析' });
  offer('CONSULTATION_ANSWER', { title: '咨询应答' });
}

/** A project about a record starts with what its analysis advises. */
function offerNextSteps(gateway: Gateway): void {
  gateway.part(originAnalyses).push(({ id, type }, user) => {
    // Analyses store the type in lower case. Only the user's own ones with a stored draft count,
    // and findings are stored when an operation is answered after its thinking time.
    const found = gateway.part(analysisBook).newest(id, type.toLowerCase(), user);
    const sections = analysisSectionsOf(found?.findings?.draft ?? '');
    const steps = sections.find(({ title }) => title === '下一步')?.items ?? [];
    if (!found || steps.length === 0) return undefined;
    return {
      goal: '落实分析给出的下一步，并记录结果。',
      id: found.operationId,
      steps: steps.slice(0, 5).map((title) => ({ goal: '', title })),
    };
  });
}

const hour = 60 * 60 * 1000;

/** The one that everybody was notified of */
function seedSummary(gateway: Gateway): void {
  const [customer] = gateway.part(customerBook).customers.values();
  if (!customer) return;
  const reference = {
    purpose: 'CUSTOMER_SUMMARY',
    referenceId: customer.id,
    referenceType: 'customer',
  } as const;
  // Two hours is far beyond the thinking time, so the first time a user opens it, it is completed
  // from the records of that moment.
  const startedAt = gateway.clock.now() - 2 * hour;
  // Each user of the customer's tenant gets an operation of their own. Remembering checks no
  // rights; these are checked when it is opened.
  gateway.users
    .filter(({ tenantId }) => tenantId === customer.tenantId)
    .forEach(({ id }, index) =>
      gateway
        .part(analysisBook)
        .remember(id, seedId('managed-analysis', index), reference, startedAt),
    );
}
