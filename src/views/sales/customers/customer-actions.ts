/*
 * Holds the rules that decide which customer actions are offered, when a dialog may be confirmed
 * and what is sent. Actions fall into groups: some lead to another page, some just read, and the
 * rest fill an ActionInputs that isIncomplete checks and actionCommand turns into a request body.
 * The functions keep no state, so callers pass in the record, the inputs and the versions they
 * hold.
 */
import type {
  CustomerActionCommand,
  CustomerRecord,
  CustomerRecordMergePreview,
  CustomerWriteAction,
} from '@/api/sales/customer-records';
import type { ShareAccess } from '@/api/sales/customer-access';
import { customerRecordActions, validateActionReason } from '@/api/sales/customer-rules';
import type { CustomerRecordAction } from '@/api/sales/customer-rules';

export const NOT_ALLOWED_TEXT = '最新客户权限不允许此操作。';

/** Actions that open another page on the customer. */
const ROUTES = {
  COLLABORATION: '/sales/customer-operations',
  CONTACTS: '/sales/contacts',
  FOLLOWUP: '/sales/follow-ups',
  OPPORTUNITIES: '/sales/opportunities',
} as const;

type RouteAction = keyof typeof ROUTES;

export const TARGET_USER_ACTIONS: readonly CustomerRecordAction[] = ['ASSIGN', 'TRANSFER', 'SHARE'];
export const REASON_ACTIONS: readonly CustomerRecordAction[] = [
  'ASSIGN',
  'TRANSFER',
  'RELEASE',
  'RECYCLE',
  'MERGE',
];

/** What the dialog of an action is filled in with. */
export interface ActionInputs {
  access: ShareAccess;
  mergeConfirmed: boolean;
  mergeTargetId: string;
  reason: string;
  userId: string;
}

export const emptyInputs = (): ActionInputs => ({
  access: 'READ',
  mergeConfirmed: false,
  mergeTargetId: '',
  reason: '',
  userId: '',
});

/**
 * Tests own keys, so a name inherited from Object.prototype does not pass as a route.
 */
export function isRouteAction(action: CustomerRecordAction): action is RouteAction {
  return Object.hasOwn(ROUTES, action);
}

export function isReading(action: CustomerRecordAction): action is 'HISTORY' | 'SOURCE' {
  return action === 'HISTORY' || action === 'SOURCE';
}

export function actionRoute(action: RouteAction, customerId: string) {
  // The follow-up page takes a typed subject, so customer c2 becomes subjectId=c2 with
  // subjectType=CUSTOMER; the other pages take customerId=c2.
  const query: Record<string, string> =
    action === 'FOLLOWUP' ? { subjectId: customerId, subjectType: 'CUSTOMER' } : { customerId };
  return { path: ROUTES[action], query };
}

/** What the user may start on a customer, without the ways to pages that are not granted. */
export function availableCustomerActions(
  record: Pick<CustomerRecord, 'actions'>,
  granted: (path: string) => boolean,
) {
  return customerRecordActions(record).filter(
    ({ key }) => !isRouteAction(key) || granted(ROUTES[key]),
  );
}

/** Whether something is still to be filled in before the dialog can be confirmed. */
export function isIncomplete(
  action: CustomerRecordAction,
  inputs: ActionInputs,
  { preview, unnamed }: { preview?: CustomerRecordMergePreview; unnamed: boolean },
): boolean {
  // Stands before the shared checks because revoking needs a user but neither a reason nor a
  // directory name, so unnamed does not hold it up.
  if (action === 'REVOKE') return !inputs.userId;
  if (TARGET_USER_ACTIONS.includes(action) && (!inputs.userId || unnamed)) return true;
  if (REASON_ACTIONS.includes(action) && !isReasonGiven(action, inputs.reason)) return true;
  if (action !== 'MERGE') return false;
  // A preview that is absent yields undefined, which differs from true, so a merge stays blocked
  // until a preview says it is executable.
  return !inputs.mergeTargetId || !inputs.mergeConfirmed || preview?.preview.executable !== true;
}

/** The change as it is sent, less its request id. */
export function actionCommand(
  action: CustomerWriteAction,
  inputs: ActionInputs,
  versions: { expectedUpdatedAt: string; targetUpdatedAt?: string },
): Omit<CustomerActionCommand, 'requestId'> {
  const reason = inputs.reason.trim();
  // REVOKE is missing from TARGET_USER_ACTIONS, yet its command must name the user, so it is added
  // here.
  const toUser = action === 'REVOKE' || TARGET_USER_ACTIONS.includes(action);
  // Inputs of other actions are left out through the conditional spreads. A non-blank reason is
  // the exception: it goes along with whichever action is sent.
  return {
    action,
    expectedUpdatedAt: versions.expectedUpdatedAt,
    ...(toUser && { userId: inputs.userId }),
    ...(action === 'SHARE' && { access: inputs.access }),
    ...(reason && { reason }),
    ...(action === 'MERGE' && {
      targetCustomerId: inputs.mergeTargetId,
      targetUpdatedAt: versions.targetUpdatedAt,
    }),
  };
}

function isReasonGiven(action: CustomerRecordAction, reason: string): boolean {
  // Blank text is refused first; after that an empty result from validateActionReason means the
  // reason is accepted for this particular action.
  return reason.trim() !== '' && validateActionReason(action, reason) === '';
}
