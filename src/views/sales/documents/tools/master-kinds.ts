/*
 * Holds the texts and file rules for a master of each document category. Callers look up an entry
 * by category, as the upload does to word its messages.
 */
import type { DocumentCategory } from '@/api/sales/contract-documents';

interface MasterKind {
  accept: string;
  codeHint: string;
  /** Of the rules, behind the required places */
  ending: { codes: readonly string[]; text: string; words: string };
  label: string;
  nameHint: string;
  noun: string;
  program: string;
  required: readonly string[];
  rules: string;
}

/**
 * `places('contract_no')` gives `['{{contract_no}}']`, so the keys below are written without
 * braces.
 */
const places = (...keys: string[]) => keys.map((key) => `{{${key}}}`);

/**
 * The `Record` type demands an entry for each category, so a new category does not compile without
 * one. The codes of `ending` differ in nature: further places for the contract, names of Excel
 * functions without braces for the quotation.
 */
export const MASTER_KINDS: Readonly<Record<DocumentCategory, MasterKind>> = {
  PURCHASE_CONTRACT: {
    accept: '.docx,application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    codeHint: '例如：ENT_PURCHASE_V1',
    ending: {
      codes: places('delivery_terms', 'warranty_terms', 'special_clauses'),
      text: '；可选包含',
      words: '。争议解决、保密与不可抗力等法务条款自动计算 SHA-256 指纹锁定保护。',
    },
    label: '购买合同母版 (.docx)',
    nameHint: '例如：集团标准软件采购合同母版',
    noun: '合同',
    program: 'Word (.docx)',
    required: places(
      'contract_no',
      'buyer_name',
      'seller_name',
      'total_amount',
      'total_amount_uppercase',
    ),
    rules: '自定义 Word (.docx) 合同母版占位符规范',
  },
  QUOTATION: {
    accept: '.xlsx,application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    codeHint: '例如：ENT_QUOTE_XLSX_V1',
    ending: {
      codes: ['ROUND', 'SUM'],
      text: '；生成时自动展开产品明细行并写入原生',
      words: '动态公式。',
    },
    label: '正式产品报价单母版 (.xlsx)',
    nameHint: '例如：集团标准产品报价单母版',
    noun: '报价单',
    program: 'Excel (.xlsx)',
    required: places(
      'quotation_no',
      'buyer_name',
      'seller_name',
      'total_amount',
      'total_amount_uppercase',
      'quotation_lines_anchor',
    ),
    rules: '自定义 Excel (.xlsx) 报价单母版占位符规范',
  },
};
