/*
 * Puts the operator's book behind four routes: read the workspace, start a sweep, decide about a
 * gate and have its draft written. The handlers check the user and pass the work on; the state is
 * kept by the book. The three that change something refuse whoever is not an administrator.
 */
import type {
  OperatorDecision,
  OperatorDraft,
  OperatorDraftRequest,
  OperatorOrchestrationWorkspace,
  OperatorSweep,
} from '../../../src/api/agent/operator-orchestration';
import { forbidden } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser, RouteOptions } from '../../core/types';
import { operatorBook } from './operator-book';

const root = '/crm-agent/v1/assistant/commander/operator-orchestration';
/**
 * Having the page opens the routes; being an administrator is asked on top of that in the
 * handlers.
 */
const readers: RouteOptions = { pages: ['/agent/operator-orchestration'] };

/** The specialist that works the way of a customer, and the people who let it pass its gates */
export function registerVirtualOperator(gateway: Gateway): void {
  const book = gateway.part(operatorBook);

  // A reader without the right gets an empty workspace instead of an error, so the page can still
  // be shown.
  gateway.get<never, OperatorOrchestrationWorkspace>(
    `${root}/workspace`,
    ({ user }) =>
      isAdministrator(user)
        ? book.workspaceOf(user)
        : {
            actionLedger: [],
            operatorAuthorized: false,
            pendingApprovals: [],
            recentRuns: [],
            stages: [],
          },
    readers,
  );

  gateway.post<OperatorSweep, { summaryText: string }>(
    `${root}/runs`,
    ({ user }) => {
      expectOperator(user);
      return { summaryText: book.sweep(user) };
    },
    readers,
  );

  gateway.post<OperatorDecision, Promise<{ title: string }>>(
    `${root}/approvals/:id/decide`,
    async ({ body, params, user }) => {
      expectOperator(user);
      return { title: await book.decide(params.id, user, body) };
    },
    readers,
  );

  gateway.post<OperatorDraftRequest, OperatorDraft>(
    `${root}/approvals/:id/ai-draft`,
    ({ body, params, user }) => {
      expectOperator(user);
      // A missing hint and one of spaces both become an empty string, which the book takes as no
      // hint.
      return book.draft(params.id, user, body.operatorHint?.trim() ?? '');
    },
    readers,
  );
}

function expectOperator(user: GatewayUser): void {
  if (!isAdministrator(user)) throw forbidden('当前账号不能操作虚拟运营专员。');
}
