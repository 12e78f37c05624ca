/*
 * Holds the wording of the three desktop pages, keyed by mode, so that a page looks up its entry
 * instead of carrying its own text. Submissions and sources share the rules on settling and
 * access, which are therefore constants of their own.
 */
import type { AcquisitionMode, LeadImportBatch } from '@/api/sales/acquisition-records';
import { formatSalesDateTime } from '@/shared/shanghai-time';

const SETTLED_ONCE =
  '一次原始提交仅保留一个最终处理结果。留资不会自动创建商机；核实后选择创建线索、关联已有线索或客户、拒绝。';
/**
 * The key is the title on display and the value its text, as in each guide below.
 */
const ACCESS_GUIDE = {
  接入说明:
    '接入默认停用。管理员登记本租户有效负责人、接入身份及表单编号后再启用。调用者须同时具有 CRM_INBOUND_INGEST 权限、有效租户用户声明，且与登记身份一致。接口不开放匿名采集；第三方系统经可信适配器调用，不能任意指定租户和负责人。',
};
/**
 * Stands outside the table because it does not depend on the mode.
 */
export const USAGE_NOTE =
  '默认仅展示脱敏联系方式。显式查看需 CRM_SENSITIVE_READ 与当前资料范围，并填写查看目的；关闭窗口即清除本次明文。文件导出仅提供脱敏白名单字段。接入回执只提供提交编号与状态，不提供客户详情。导入输入保留7天内可恢复，终态可清理；已经形成的业务线索与回执继续保留。';

/**
 * Linked from all three pages, each time as the last link.
 */
const LEADS = { label: '线索管理', path: '/sales/leads' };

/**
 * A mode without one of these texts does not compile, as the table must cover each mode in full.
 */
interface AcquisitionTexts {
  general: string;
  /** Title and text */
  guide: Readonly<Record<string, string>>;
  header: { description: string; eyebrow: string; title: string };
  keywordHint: string;
  /** Pages nearby */
  links: readonly { label: string; path: string }[];
  subject: string;
}

/** What the desktop pages say of themselves. */
export const ACQUISITION_TEXTS: Readonly<Record<AcquisitionMode, AcquisitionTexts>> = {
  imports: {
    general:
      '预检不会创建线索。重复项默认跳过；独立创建须说明理由，关联不会覆盖已有线索。每次执行最多100行，执行后查看进度再决定是否继续。',
    guide: {
      模板与恢复说明:
        '模板版本1。UTF-8 CSV / XLSX，不超过5MiB及5000行；必须映射名称列。手机号建议在电子表格中设置为文本。原始来源三列需同时填写，并提供主动提交或平台授权依据。默认跳过已收到的原始留资。关闭页面后可从批次列表恢复；失败行须显式准备重试，再继续执行。',
    },
    header: {
      description: '先检查文件与重复项，再分批执行已确认的导入决策。',
      eyebrow: 'LEAD IMPORTS',
      title: '线索导入',
    },
    keywordHint: '编号、日期或其中一段',
    links: [LEADS],
    subject: '导入批次',
  },
  inbound: {
    general: SETTLED_ONCE,
    guide: ACCESS_GUIDE,
    header: {
      description: '核实客户主动提交的需求，确认后创建线索或关联已有销售资料。',
      eyebrow: 'INBOUND LEADS',
      title: '通用主动留资',
    },
    keywordHint: '名称或公司',
    links: [{ label: '接入管理', path: '/sales/inbound-sources' }, LEADS],
    subject: '主动留资',
  },
  sources: {
    general: SETTLED_ONCE,
    guide: ACCESS_GUIDE,
    header: {
      description: '登记留资来源、接入身份与表单范围，按需启用采集接口。',
      eyebrow: 'INBOUND CHANNEL SETUP',
      title: '留资接入管理',
    },
    keywordHint: '接入编号或名称',
    links: [{ label: '主动留资', path: '/sales/inbound' }, LEADS],
    subject: '留资接入',
  },
};

/**
 * A batch goes by the time it was created; only that field is needed, so a partial record will do.
 */
export const importBatchName = ({ createdAt }: Pick<LeadImportBatch, 'createdAt'>): string =>
  `导入批次 · ${formatSalesDateTime(createdAt)}`;
