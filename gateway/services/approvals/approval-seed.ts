/*
 * Builds the approvals that a fresh gateway starts with, all within the first tenant. Submitted
 * trade records get an approval that agrees with their status, and office requests are added from
 * fixed lists with ages counted back from the clock. Everything passes through application, which
 * creates the approval and settles its nodes up to the wanted outcome. A shared serial numbers
 * them, so the order of the calls decides which id an approval gets.
 */
import { staff, tenants } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import type { AnyTrade } from '../trade/stored-trade';
import { tradeBook } from '../trade/trade-book';
import { subjectOf } from './approval-subject';
import { newApproval, pendingTaskOf, settle } from './stored-approval';
import type { ApprovalSubject, StoredApproval, StoredTask } from './stored-approval';
import { workflowBook } from './workflow-book';

/**
 * PENDING as an outcome means that application settles no node and leaves the approval open.
 */
type Outcome = Exclude<StoredTask['status'], 'PENDING'> | 'PENDING';

/**
 * In milliseconds, to be added to the clock's time.
 */
const hour = 60 * 60 * 1000;
const day = 24 * hour;
/** All that one account ever applied for; enough to turn pages. */
const MANY_APPLICATIONS = 45;

const places = ['南岭装备', '云杉精密', '港联供应链', '楚江新材料', '光谷办事处', '临港工厂'];
/**
 * Pairs of title and summary, taken in turn; the ninth request of an applicant uses the first pair
 * again, with another place before it.
 */
const requests = [
  [
    '年度备件框架特价申请',
    '客户承诺三年框架。申请备件整单九二折，到货后30日内付清，超期按日计息。',
  ],
  ['签约用印申请', '合同一式四份，需加盖合同专用章，当日归还。'],
  ['方案评审差旅申请', '两人往返高铁，住宿两晚，与客户设备部评审实施方案。'],
  ['样机外借申请', '便携式粗糙度仪一台，借用十个工作日，由客户签收保管。'],
  ['客户礼品采购申请', '年终答谢礼品二十份，每份不超过两百元。'],
  ['办事处租约续签申请', '现有办公室续租一年，租金不变。'],
  ['展会物料制作费用申请', '展架、样册与工作服，三家比价单已存档。'],
  ['温控平台试点延期申请', '客户产线检修推迟两周，试点验收顺延。'],
] as const;
/**
 * Repeats every six requests, so that of any six in a row two are pending, two approved, one
 * rejected and one canceled.
 */
const outcomes = ['PENDING', 'APPROVED', 'APPROVED', 'PENDING', 'REJECTED', 'CANCELED'] as const;

const comments: Readonly<Record<Exclude<Outcome, 'PENDING'>, string>> = {
  APPROVED: '已核对，同意。',
  CANCELED: '需求有变，重新整理后再提交。',
  REJECTED: '付款比例需要与财务重新确认',
};

/** An approval for whatever was submitted, and applications of the office. */
export function seedApprovals(gateway: Gateway): StoredApproval[] {
  const workflows = gateway.part(workflowBook);
  const trade = gateway.part(tradeBook);
  const now = gateway.clock.now();
  const [{ id: tenantId }] = tenants;
  // Raised by each call of application. Inserting a seeded approval in between shifts the ids of
  // those that follow.
  let serial = 0;

  // Contracts come before payments and invoices, which matters for the search below: it picks the
  // first match.
  const submitted = (['contracts', 'payments', 'invoices'] as const)
    .flatMap((kind): AnyTrade[] => trade.of(kind))
    .filter((record) => record.tenantId === tenantId && record.status !== 'DRAFT');
  /** Submitted, and then nobody chose a workflow for it. */
  const forgotten = submitted.find(
    ({ ownerUserId, status }) => status === 'PENDING_APPROVAL' && ownerUserId === staff.sales.id,
  );
  // The index passed on as nth is counted after the forgotten record was taken out, and records
  // without a subject still use one up.
  const ofRecords = submitted.filter((record) => record !== forgotten).flatMap(approvalOf);
  // Counts the colleague's approvals from records, so that office requests fill up the rest: with
  // 12 of them, 45 - 12 = 33 are added. A negative rest adds none.
  const others = ofRecords.filter(({ applicantUserId }) => applicantUserId === staff.colleague.id);
  return [
    ...ofRecords,
    ...officeRequests(staff.colleague.id, MANY_APPLICATIONS - others.length),
    ...officeRequests(staff.sales.id, 8),
    ...officeRequests(staff.tenantAdmin.id, 4),
    ...handedOn(),
  ];

  function approvalOf(record: AnyTrade, nth: number): StoredApproval[] {
    const subject = subjectOf(gateway, record);
    if (!subject) return [];
    const { history, kind, ownerUserId, status } = record;
    const usual = kind === 'contracts' ? 'CONTRACT-REVIEW' : 'SALES-RECEIPT';
    // The manager's own records take the other workflow whatever their kind. Of the remaining
    // payments and invoices it is those at nth 0, 3, 6 and so on.
    const special = ownerUserId === staff.manager.id || (kind !== 'contracts' && nth % 3 === 0);
    const code = special ? 'DIRECTOR-REVIEW' : usual;
    const at = history.find(({ toStatus }) => toStatus === 'PENDING_APPROVAL')?.changedAt;
    // A record with any status other than approved or rejected gets an open approval.
    const outcome = status === 'APPROVED' || status === 'REJECTED' ? status : 'PENDING';
    // The history must hold a change to PENDING_APPROVAL. Without one this is NaN, and toISOString
    // in application throws a RangeError.
    const submitted = Date.parse(at ?? '');
    const approval = application(code, subject, submitted, outcome);
    // Settles the first of several nodes one hour after submission, so that open approvals of
    // records are seen under way and not just at their start.
    if (outcome === 'PENDING' && approval.nodes.length > 1) {
      const decidedAt = new Date(submitted + hour).toISOString();
      settle(approval, 'APPROVED', { at: decidedAt, comment: '价格在授权折扣内，同意。' });
    }
    return [approval];
  }

  function officeRequests(applicantUserId: string, count: number): StoredApproval[] {
    return Array.from({ length: Math.max(0, count) }, (_, nth) => {
      const [title, summary] = requests[nth % requests.length] ?? requests[0];
      // Adding the applicant's id shifts the places between applicants; the id has to be numeric.
      // A sum of 7 gives 7 % 6 = 1, the second place.
      const subject = officeRequest(
        applicantUserId,
        `${placeOf(nth + Number(applicantUserId))}${title}`,
      );
      // Every fourth request, at nth 3, 7, 11 and so on, goes through the seal workflow.
      const code = nth % 4 === 3 ? 'OFFICE-SEAL' : 'OFFICE-GENERAL';
      const outcome = outcomes[nth % outcomes.length] ?? 'APPROVED';
      // Spreads the requests into the past, nth 0 being one hour old. For nth 4, 6.8 rounds to 7
      // days, and 1 + 4 % 3 adds 2 hours.
      const at = now - Math.round(nth * 1.7) * day - (1 + (nth % 3)) * hour;
      return application(code, { ...subject, summary }, at, outcome);
    });
  }

  /** Two that a colleague decides in the place of the manager. */
  function handedOn(): StoredApproval[] {
    return [staff.sales, staff.colleague].map(({ id: toUserId }, nth) => {
      const [title, summary] = requests[nth] ?? requests[0];
      const subject = officeRequest(staff.tenantAdmin.id, `${placeOf(nth)}${title}`);
      const at = now - (nth + 1) * day;
      const approval = application('OFFICE-SEAL', { ...subject, summary }, at, 'PENDING');
      const task = pendingTaskOf(approval);
      if (!task) return approval;
      // Recorded before the task is changed below, since fromUserId and operatorUserId are read
      // from its current approver.
      approval.handoffs.push({
        fromUserId: task.approverUserId,
        id: seedId('handoff', nth),
        kind: 'TRANSFER',
        nodeName: task.nodeName,
        nodeOrder: task.nodeOrder,
        occurredAt: new Date(at + 3 * hour).toISOString(),
        operatorRole: 'APPROVER',
        operatorUserId: task.approverUserId,
        reason: '本周在深圳出差，请代为核对。',
        taskId: task.id,
        toUserId,
      });
      task.approverUserId = toUserId;
      return approval;
    });
  }

  function application(
    code: string,
    subject: ApprovalSubject,
    submitted: number,
    outcome: Outcome,
  ): StoredApproval {
    serial += 1;
    const workflow = workflows.published(tenantId, code);
    const began = { at: new Date(submitted).toISOString(), id: seedId('approval', serial) };
    const approval = newApproval(workflow, subject, began);
    const last = approval.nodes.length;
    // Decisions are three hours apart, so three approved nodes fall 3, 6 and 9 hours after
    // submission. The check for a pending task stops the loop when an outcome ends the approval
    // before its last node. The comment goes to the first node alone.
    for (
      let node = 1;
      outcome !== 'PENDING' && node <= last && pendingTaskOf(approval);
      node += 1
    ) {
      const at = new Date(submitted + node * 3 * hour).toISOString();
      settle(approval, outcome, { at, comment: node === 1 ? comments[outcome] : null });
    }
    return approval;
  }
}

const placeOf = (index: number) => places[index % places.length];

/**
 * Has no business record behind it; the callers put the summary in afterwards by spreading.
 */
const officeRequest = (applicantUserId: string, title: string): ApprovalSubject => ({
  applicantUserId,
  businessId: null,
  businessType: 'OFFICE_REQUEST',
  summary: null,
  title,
});
