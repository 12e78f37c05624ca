/*
 * Runs the operator in memory, with one desk per tenant that holds its gates, ledger and runs. A
 * sweep puts new gates on the desk, the workspace shows those whose record still waits, and decide
 * carries out or rejects one. A gate stores little more than the id of its record; title, grounds
 * and draft are asked of the gate kinds anew each time, so a record settled elsewhere drops out by
 * itself. The version of those facts ties a decision and a written draft to what was on show.
 */
import type {
  OperatorDecision,
  OperatorDraft,
  OperatorGateApproval,
  OperatorGateType,
  OperatorLedgerEntry,
  OperatorOrchestrationWorkspace,
  OperatorRun,
} from '../../../src/api/agent/operator-orchestration';
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import { conflict, forbidden, GatewayError } from '../../core/error';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { factVersion } from '../../core/version';
import { campaignBook } from '../campaigns/campaign-book';
import { notificationBook } from '../notifications';
import { hasSoundScan } from '../trade/stored-trade';
import type { StoredTrade } from '../trade/stored-trade';
import { tradeBook } from '../trade/trade-book';
import { tradeNumbers } from '../trade/trade-numbers';
import { gateKinds } from './gate-kinds';
import type { GateTarget } from './gate-kinds';
import { operatorStages } from './operator-stages';

interface Gate {
  actionType: OperatorGateType;
  /**
   * True from the start of a decision, and false again only if carrying it out fails. A rejection
   * leaves it true too, though the record itself is unchanged.
   */
  decided: boolean;
  /** As a specialist wrote it, of the facts of then */
  draft?: OperatorDraft & { factVersion: string };
  id: string;
  /**
   * Tells a later sweep that this record has had its gate.
   */
  targetId: string;
}

/** A gate with what its record says now */
interface PendingGate {
  gate: Gate;
  target: GateTarget;
}

/** What the operator of one tenant has done and waits for */
interface Desk {
  /** Drafts that a specialist's session wrote; there is room for a few. */
  drafts: number;
  /**
   * Decided gates stay in the list; removing them would let the next sweep bring the same records
   * up again.
   */
  gates: Gate[];
  /**
   * Newest first, like the runs.
   */
  ledger: OperatorLedgerEntry[];
  runs: OperatorRun[];
}

const hour = 60 * 60 * 1000;
/**
 * Counted per tenant over the life of the desk; nothing sets the count back.
 */
const mostDrafts = 5;
/**
 * By this code the operator recognises the campaign it has drafted before.
 */
const ownCampaign = 'HD-OP-001';
/**
 * Used for the ledger alone. A remittance is entered under CUSTOMER, while the target of its gate
 * is a payment.
 */
const targetTypes: Readonly<Record<OperatorGateType, string>> = {
  APPROVE_CONTRACT_SCAN: 'CONTRACT',
  CONFIRM_BANK_REMITTANCE: 'CUSTOMER',
  CONVERT_QUALIFIED_LEAD_BUNDLE: 'LEAD',
  ISSUE_INVOICE: 'INVOICE',
  PUBLISH_CAMPAIGN_DRAFT: 'CAMPAIGN',
  RESOLVE_SERVICE_TICKET: 'SERVICE_TICKET',
};

/** The virtual operator: it looks for what is due, drafts it, and waits for a person at each gate. */
export function operatorBook(gateway: Gateway) {
  const kinds = gateway.part(gateKinds);
  const trade = gateway.part(tradeBook);
  const desks = new Map<string, Desk>();

  // The functions below are hoisted, so they can be returned here; the constants they use have to
  // stand above this line.
  return { decide, draft, sweep, workspaceOf };

  // The first contact with a tenant makes its desk and looks at once, so even a plain read of the
  // workspace can create gates.
  function deskOf(tenantId: string): Desk {
    let desk = desks.get(tenantId);
    if (!desk) {
      desk = { drafts: 0, gates: [], ledger: [], runs: [] };
      desks.set(tenantId, desk);
      // Dated two hours back, so that this first look is listed as an earlier run than a sweep
      // that follows right away.
      look(desk, tenantId, gateway.clock.now() - 2 * hour);
    }
    return desk;
  }

  /** Brings up one more matter of each kind; what was decided about once does not come again. */
  function look(desk: Desk, tenantId: string, at: number): string {
    // Holds the targets of decided gates and of those whose record no longer waits.
    const known = new Set(desk.gates.map(({ targetId }) => targetId));
    let found = 0;
    for (const [type, { targets }] of Object.entries(kinds)) {
      const actionType = type as OperatorGateType;
      // One new record per kind and look: with three payments in draft, the third gets its gate at
      // the third look.
      const target = targets(tenantId).find(({ id }) => !known.has(id));
      if (!target) continue;
      const { id: targetId, title } = target;
      const id = seedId(`operator gate ${targetId}`, 0);
      desk.gates.push({ actionType, decided: false, id, targetId });
      note(desk, { actionType, at, summary: `已草拟：${title}`, tier: 'TIER_1_AUTONOMOUS' });
      found += 1;
    }
    // Counted after the new gates were added, so they are in the total: two still waiting and
    // three found give 3 and 5.
    const summaryText = `巡检完成：新增 ${found} 项待人工审批门禁，共 ${pendingOf(desk, tenantId).length} 项待处理。`;
    const startedAt = new Date(at).toISOString();
    desk.runs.unshift({ startedAt, status: '已完成', summaryText });
    return summaryText;
  }

  /** Those whose record still waits for it */
  function pendingOf({ gates }: Desk, tenantId: string): PendingGate[] {
    // Nothing is deleted here. A gate whose record does not wait at present is left out, and shows
    // again if the record comes back to that state undecided.
    return gates.flatMap((gate) => {
      const targets = gate.decided ? [] : kinds[gate.actionType].targets(tenantId);
      const target = targets.find(({ id }) => id === gate.targetId);
      return target ? { gate, target } : [];
    });
  }

  function note(
    desk: Desk,
    entry: {
      actionType: OperatorGateType;
      at?: number;
      summary: string;
      tier: OperatorLedgerEntry['actionTier'];
    },
  ): void {
    const { actionType, at = gateway.clock.now(), summary, tier } = entry;
    desk.ledger.unshift({
      actionTier: tier,
      createdAt: new Date(at).toISOString(),
      executionState: '已执行',
      id: crypto.randomUUID(),
      summaryText: summary,
      targetType: targetTypes[actionType],
    });
  }

  function workspaceOf(user: GatewayUser): OperatorOrchestrationWorkspace {
    const tenantId = user.tenantId ?? '';
    const desk = deskOf(tenantId);
    // Found once and used for both the approvals and the stages, so the counts agree with the
    // list.
    const pending = pendingOf(desk, tenantId);
    return {
      actionLedger: desk.ledger,
      controlledManifestVersion: '2.0.2',
      controlledSkillId: 'crm-operator-specialist',
      operatorAuthorized: true,
      pendingApprovals: pending.map((one) => ({
        ...approvalOf(one),
        obstacle: obstacleOf(one, user),
      })),
      recentRuns: desk.runs,
      stages: operatorStages.map(({ gates, ...stage }) => {
        // A stage may have several kinds of gate: one scan and one remittance make 2 项待批. A stage
        // without gates counts zero and reads 运行正常.
        const pendingCount = pending.filter(({ gate }) => gates.includes(gate.actionType)).length;
        const statusBadge = pendingCount > 0 ? `${pendingCount} 项待批` : '运行正常';
        return { ...stage, pendingCount, statusBadge };
      }),
    };
  }

  // The campaign is drafted before the look, so the same run can already bring it up at a gate.
  function sweep(user: GatewayUser): string {
    const desk = deskOf(user.tenantId ?? '');
    draftCampaign(user);
    return look(desk, user.tenantId ?? '', gateway.clock.now());
  }

  /** Once, and while no other waits; nobody outside sees it before it is published. */
  function draftCampaign(user: GatewayUser): void {
    const campaigns = gateway.part(campaignBook);
    const known = campaigns.ofTenant(user.tenantId).map(({ campaign }) => campaign);
    // Its own code blocks a second one whatever has become of the first, and somebody else's draft
    // puts it off to a later sweep.
    if (known.some(({ code, status }) => status === 'DRAFT' || code === ownCampaign)) return;
    const now = gateway.clock.now();
    // Runs for 30 days from now and belongs to whoever started the sweep. That person may also
    // publish it, since this kind of gate is not reserved for others.
    campaigns.create(user, {
      address: '',
      budget: 8000,
      channel: 'WEB',
      code: ownCampaign,
      currency: 'CNY',
      endAt: new Date(now + 30 * 24 * hour).toISOString(),
      name: '产线质检升级线上专题',
      ownerUserId: user.id,
      singleSubmission: true,
      startAt: new Date(now).toISOString(),
      summary: '汇集近期咨询最多的三个质检问题，附案例与预约入口。',
      type: 'ONLINE_EVENT',
    });
  }

  // An unknown id, a decided gate and a record that no longer waits all end in the same conflict.
  function gateOf(id: string | undefined, user: GatewayUser): PendingGate {
    const tenantId = user.tenantId ?? '';
    const found = pendingOf(deskOf(tenantId), tenantId).find(({ gate }) => gate.id === id);
    // Somebody may have settled it on the record's own page.
    if (!found) throw conflict('该门禁事项已办结，请刷新核对。');
    return found;
  }

  // Serves both the notice in the workspace and the refusal in decide, so the two cannot differ. A
  // record without an owner is open to every administrator.
  function obstacleOf({ gate, target }: PendingGate, user: GatewayUser): string | undefined {
    return kinds[gate.actionType].forOthers && target.ownerUserId === user.id
      ? '这项业务由您负责，请由其他管理员审批。'
      : undefined;
  }

  function draft(id: string | undefined, user: GatewayUser, hint: string): OperatorDraft {
    const { gate, target } = gateOf(id, user);
    const desk = deskOf(user.tenantId ?? '');
    // The plain facts are the answer once the count is used up; the sixth request still gets a
    // text, marked STRUCTURED_FACTS.
    const written = { aiDraftSource: 'STRUCTURED_FACTS', aiDraftText: target.draft };
    if (desk.drafts < mostDrafts) {
      desk.drafts += 1;
      written.aiDraftSource = 'AI_SESSION';
      // The hint is quoted as something still to be checked, so it does not read like a fact from
      // the record.
      written.aiDraftText += `\n${hint ? `人工提示，待核对：${hint}` : '建议先核对原始凭证，再批准执行。'}`;
    }
    // The version is kept with the text so that approvalOf can drop the draft once the record says
    // something else.
    gate.draft = { ...written, factVersion: versionOf(target) };
    return written;
  }

  // Nothing is awaited before the gate is marked as decided, so of two requests at the same time
  // only one gets past the checks. An await added above that mark would let both through.
  async function decide(
    id: string | undefined,
    user: GatewayUser,
    decision: OperatorDecision,
  ): Promise<string> {
    const pending = gateOf(id, user);
    const { gate, target } = pending;
    const { actionType } = gate;
    const obstacle = obstacleOf(pending, user);
    if (obstacle) throw forbidden(obstacle);
    const { factVersion: seen } = decision;
    // A decision that names no version is taken without this comparison.
    if (seen !== undefined && seen !== versionOf(target)) {
      throw conflict('该门禁事项的资料有变化，请核对最新内容后再决定。');
    }
    // Whoever asks meanwhile is too late.
    gate.decided = true;
    if (decision.approved) {
      try {
        await kinds[actionType].approve(target.id, decision, user);
      } catch (error) {
        // Opens the gate again, so the same person can correct the input and retry.
        gate.decided = false;
        throw error instanceof GatewayError ? inOneSentence(error) : error;
      }
      // The target of a remittance is a payment, that of a scan the contract itself. For the other
      // kinds no contract is found, and planFirstVisit then does nothing.
      const contractId = trade.find('payments', target.id)?.fields.contractId ?? target.id;
      planFirstVisit(trade.find('contracts', contractId));
    }
    const verb = decision.approved ? '已批准并执行' : '已驳回';
    const remark = decision.decisionNote ? `；备注：${decision.decisionNote}` : '';
    const summary = `${verb}：${target.title}${remark}`;
    // Written after the approval went through, so a failed attempt leaves no entry.
    note(deskOf(user.tenantId ?? ''), { actionType, summary, tier: 'TIER_3_HUMAN_GATE' });
    gateway.part(notificationBook).tell(user.id, [target.ownerUserId], {
      category: 'TASK',
      targetPath: `${kinds[actionType].page}${target.id}`,
      title: `${user.name}${summary}`,
    });
    return target.title;
  }

  /** Once money and a sound scan of a contract are there, its customer is visited within the week. */
  function planFirstVisit(contract: StoredTrade<'contracts'> | undefined): void {
    const owner = gateway.users.find(({ id }) => id === contract?.ownerUserId);
    // Called after either gate and acts when both conditions hold: if the scan is approved before
    // the money is there, nothing happens until the remittance is confirmed, and the other way
    // round.
    if (!contract || !owner || !hasSoundScan(contract) || !trade.received(contract.id)) return;
    const { fields, id: contractId, tenantId } = contract;
    // A visit in whatever status counts, so a contract gets no second one from here.
    if (trade.of('visits').some((visit) => visit.fields.contractId === contractId)) return;
    const { number } = gateway.part(tradeNumbers).reserve(tenantId, 'visits');
    // Seven days from today in Shanghai. The 10:00 there is stored as 02:00 UTC.
    const day = addDays(shanghaiToday(gateway.clock.now()), 7);
    // Added in the name of the contract's owner, not of the approver.
    trade.add(owner, 'visits', {
      amountText: null,
      fields: {
        contactId: null,
        contractId,
        customerId: fields.customerId,
        method: 'PHONE',
        number: number ?? `HF-${fields.number}`,
        plannedAt: new Date(`${day}T10:00:00+08:00`).toISOString(),
        purpose: '开通后首周回访，确认使用情况',
      },
      status: 'PLANNED',
    });
    note(deskOf(tenantId), {
      actionType: 'RESOLVE_SERVICE_TICKET',
      summary: `已为合同 ${fields.number} 的客户安排7日内回访`,
      tier: 'TIER_2_GUARDED',
    });
  }
}

/** A decision holds for the facts that were on show. */
const versionOf = ({ draft, rationale, title }: GateTarget) => factVersion(title, rationale, draft);

/**
 * A written draft is shown only while its version equals the present one; otherwise the text falls
 * back to the facts of now and the source stays empty.
 */
function approvalOf({ gate, target }: PendingGate): OperatorGateApproval {
  const { actionType, draft, id } = gate;
  const factVersion = versionOf(target);
  const written = draft?.factVersion === factVersion ? draft : undefined;
  return {
    actionTier: 'TIER_3_HUMAN_GATE',
    actionType,
    aiDraftSource: written?.aiDraftSource,
    aiDraftText: written?.aiDraftText ?? target.draft,
    factVersion,
    id,
    rationaleSummary: target.rationale,
    targetId: target.id,
    title: target.title,
  };
}

/** Forms name the wrong field; here there is only one line for the reason. */
function inOneSentence({ body, status }: GatewayError): GatewayError {
  // Several field messages are run together without a separator, so they need their own
  // punctuation. Without any, the general message stays; the status is kept in both cases.
  const message = body.fieldErrors?.map((fault) => fault.message).join('') || body.message;
  return new GatewayError(status, { ...body, message });
}
