/*
 * Lists the six stages in the order in which the workspace returns them, with fixed texts and the
 * kinds of gate that belong to each. The operator's book counts the pending gates per stage by
 * these kinds and removes the gates field from its answer. Each kind stands in exactly one stage;
 * in two it would be counted twice, and in none it would still be listed for approval but missing
 * from the counts.
 */
import type {
  OperatorGateType,
  OperatorStage,
} from '../../../src/api/agent/operator-orchestration';

/**
 * Leaves out pendingCount and statusBadge, which depend on the desk and are worked out for each
 * answer.
 */
type StageText = Pick<
  OperatorStage,
  'autonomyPolicy' | 'highlightText' | 'specialistName' | 'stageCode' | 'stageName'
>;

/** The way of a customer, and what a person decides on it */
export const operatorStages: readonly (StageText & { gates: readonly OperatorGateType[] })[] = [
  {
    autonomyPolicy: '草拟自动，发布需人工批准',
    gates: ['PUBLISH_CAMPAIGN_DRAFT'],
    highlightText: '按线索来源草拟推广活动，核对后对外发布。',
    specialistName: '推广专员',
    stageCode: 'MARKETING',
    stageName: '宣传推广',
  },
  {
    autonomyPolicy: '去重与分拣自动，转客户需人工批准',
    gates: ['CONVERT_QUALIFIED_LEAD_BUNDLE'],
    highlightText: '核对重复留资，筛出已确认有效的线索。',
    specialistName: '线索专员',
    stageCode: 'INTAKE_TRIAGE',
    stageName: '留资去重分拣',
  },
  {
    autonomyPolicy: '匹配自动，公章与到账需人工批准',
    gates: ['APPROVE_CONTRACT_SCAN', 'CONFIRM_BANK_REMITTANCE'],
    highlightText: '合同签署与对公到账两项条件都满足后再开通。',
    specialistName: '商务专员',
    stageCode: 'COMMERCE_CONTRACT',
    stageName: '对公签约与双条件核销',
  },
  {
    autonomyPolicy: '受控自动',
    gates: [],
    highlightText: '到账核销后安排首周回访。',
    specialistName: '客户成功专员',
    stageCode: 'CSM_ONBOARDING',
    stageName: '开通与首周回访',
  },
  {
    autonomyPolicy: '跟踪自动，办结需人工批准',
    gates: ['RESOLVE_SERVICE_TICKET'],
    highlightText: '盯住超过约定时间的回访与售后事项。',
    specialistName: '售后专员',
    stageCode: 'AFTER_SALES',
    stageName: 'SLA售后工单',
  },
  {
    autonomyPolicy: '核对自动，核发需人工批准',
    gates: ['ISSUE_INVOICE'],
    highlightText: '核对已通过审批的开票申请。',
    specialistName: '财务专员',
    stageCode: 'BILLING_FINANCE',
    stageName: '税控开票',
  },
];
