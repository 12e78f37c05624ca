import type {
  PoolPolicyPublish,
  PoolPolicyReceipt,
  PoolPolicyRecord,
  PoolPreviewPage,
  PoolRecycleRun,
} from '../../../src/api/configuration/pool-policy';
import { validatePoolPolicy } from '../../../src/shared/pool-policy';
import { asked } from '../../core/asked';
import { checkedReason } from '../../core/checked-reason';
import { invalid } from '../../core/error';
import { pageOf } from '../../core/paging';
import { findReceipt } from '../../core/receipt-answer';
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { poolPolicyBook } from './pool-policy-book';

const base = '/crm-api/v1/tenant-configuration/customer-pool';
const previewPath = '/crm-api/v1/customer-pool-preview';
const pages = ['/settings/business'];

export function registerPoolPolicy(gateway: Gateway): void {
  const book = gateway.part(poolPolicyBook);
  const customers = gateway.part(customerBook);

  gateway.get<never, PoolPolicyRecord>(base, ({ tenantId }) => book.answerOf(tenantId), { pages });

  gateway.put<PoolPolicyPublish, PoolPolicyRecord>(
    `${base}/publish`,
    ({ body, user }) => {
      checkedReason(body.reason);
      const fault = validatePoolPolicy(body.policy);
      if (fault) throw invalid({}, fault);
      return book.publish(user, body);
    },
    { buttons: ['CRM_CONFIG_PUBLISH'], pages },
  );

  gateway.get<never, PoolPolicyReceipt>(
    `${base}/requests/:requestId`,
    ({ params, user }) => {
      const wanted = { path: `${base}/publish`, requestId: params.requestId };
      const receipt = findReceipt(gateway, user, wanted);
      const { version } = (receipt?.answer ?? { version: 0 }) as PoolPolicyRecord;
      return { found: Boolean(receipt), version };
    },
    { pages },
  );

  gateway.get<never, PoolRecycleRun[]>(
    `${previewPath}/runs`,
    ({ tenantId }) => book.of(tenantId).runs.slice(0, 20),
    { buttons: ['CRM_CONFIG_MANAGE'], pages },
  );

  gateway.post<Pick<PoolPolicyPublish, 'policy'>, { count: number }>(
    `${previewPath}/due`,
    ({ body, tenantId }) => {
      const fault = validatePoolPolicy(body.policy);
      if (fault) throw invalid({}, fault);
      return { count: book.countDue(tenantId, body.policy) };
    },
    { buttons: ['CRM_CONFIG_PUBLISH'], pages },
  );

  /** Also where those who publish look for a customer to exempt. */
  gateway.get<never, PoolPreviewPage>(
    previewPath,
    ({ query, tenantId, user }) => {
      const { names } = asked(query);
      const found = customers
        .ofTenant(tenantId)
        .filter((customer) => names(customer.name) && customers.accessOf(customer, user).canRead);
      const page = pageOf(found, query);
      return {
        ...page,
        asOf: gateway.clock.iso(),
        items: page.items.map((customer) => book.judge(customer)),
        policyVersion: book.of(tenantId).version,
      };
    },
    { buttons: ['CRM_CONFIG_MANAGE', 'CRM_CONFIG_PUBLISH'], pages },
  );
}
