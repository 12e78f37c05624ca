type Optional = null | string;

export type ContractComplianceStatus =
  | 'MANUAL_REVIEW_REQUIRED'
  | 'NON_COMPLIANT_BLOCK'
  | 'NOT_APPLICABLE'
  | 'PENDING_SCAN'
  | 'VERIFIED_EFFECTIVE';

/** As sent; money, quantities and percentages are decimal texts. */
export interface ContractLineWrite {
  /** Percentage taken off the price */
  discountRate: string;
  productId: string;
  quantity: string;
  unitPrice: string;
}

export interface ContractLine extends ContractLineWrite {
  displayOrder: number;
  id: string;
  lineAmount: string;
  name?: string;
  productName?: string;
  quantityPrecision?: null | number;
  /** As the catalogue had it */
  specification?: null | string;
  unitName: string;
}

/** The fields of each kind; dates are `YYYY-MM-DD`, times are instants. */
export interface BusinessRecordFields {
  contracts: {
    complianceStatus: ContractComplianceStatus;
    currency: string;
    customerId: string;
    endDate: Optional;
    lines: ContractLine[];
    name: string;
    number: string;
    opportunityId: Optional;
    orderDate: string;
    primaryContactId: Optional;
    remark: Optional;
    startDate: Optional;
  };
  invoices: {
    amount: string;
    applicationDate: string;
    contractId: string;
    currency: string;
    customerId: string;
    invoiceProfileId: string;
    invoiceTitle: string;
    invoiceType: string;
    /** With the number of the invoice itself, once it was issued */
    issuedDate?: Optional;
    issuedInvoiceNumber: Optional;
    issueStatus: 'ISSUED' | 'NOT_ISSUED';
    logisticsNumber?: Optional;
    number: string;
    paymentReceiptId: Optional;
    recipientAddress: Optional;
    recipientName: Optional;
    recipientPhone: Optional;
    remark: Optional;
  };
  payments: {
    amount: string;
    contractId: string;
    currency: string;
    customerId: string;
    number: string;
    paymentDate: string;
    paymentMethod: string;
    paymentPlanId: Optional;
    remark: Optional;
  };
  products: {
    code: string;
    currency: string;
    description: Optional;
    name: string;
    /** None: the unit's default */
    quantityPrecision: null | number;
    specification: Optional;
    standardPrice: string;
    unitName: string;
    validFrom: string;
    validTo: Optional;
  };
  visits: {
    cancelReason?: Optional;
    completedAt?: Optional;
    /** The customer follow-up that the completion wrote */
    completionFollowUpId?: Optional;
    contactId: Optional;
    contractId: Optional;
    customerId: string;
    method: string;
    nextFollowUpAt?: Optional;
    number: string;
    plannedAt: string;
    purpose: string;
    result?: Optional;
    /** The result is kept from this user. */
    resultHidden?: boolean;
    satisfaction?: Optional;
    visibility?: 'OWNER_ONLY' | 'TEAM' | null;
  };
}
