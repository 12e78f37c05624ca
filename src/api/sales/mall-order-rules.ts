import type { ExternalMallOrderLine } from './contract-documents';

const readable: Readonly<Partial<Record<keyof ExternalMallOrderLine, RegExp>>> = {
  discountRate: /^\d{1,2}(\.\d{1,2})?$/,
  productName: /\S/,
  quantity: /^(?=.*[1-9])\d{1,12}(\.\d{1,4})?$/,
  skuCode: /\S/,
  unitPrice: /^\d{1,12}(\.\d{1,2})?$/,
};

/** Whether a value of an order's line is one that a contract can be made of */
export const isSoundInLine = (
  line: Partial<ExternalMallOrderLine>,
  key: keyof ExternalMallOrderLine,
): boolean => readable[key]?.test(line[key] ?? '') ?? true;

export const isSoundLine = (line: Partial<ExternalMallOrderLine>): boolean =>
  (Object.keys(readable) as (keyof ExternalMallOrderLine)[]).every((key) =>
    isSoundInLine(line, key),
  );
