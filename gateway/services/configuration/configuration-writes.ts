/*
 * Puts three routes on the gateway: storing a configuration draft, publishing it, and looking up
 * whether such a write went through. Both writes pass through the same opening step, which checks
 * the reason and the revision the caller last saw, then change the tenant's stored configuration
 * and move its revision by one. Publishing puts a new version in front of the list, so the newest
 * one is at index 0.
 */
import type {
  ConfigurationReceipt,
  ConfigurationWrite,
  TenantConfiguration,
} from '../../../src/api/configuration/tenant-configuration';
import { checkedReason } from '../../core/checked-reason';
import { conflict, invalid, notFound } from '../../core/error';
import { findReceipt } from '../../core/receipt-answer';
import type { Gateway, GatewayCall } from '../../core/types';
import { configurationBook } from './configuration-book';
import { faultOfDraft } from './configuration-faults';

const base = '/crm-api/v1/tenant-configuration';
const pages = ['/settings/business'];

export function registerConfigurationWrites(gateway: Gateway): void {
  const book = gateway.part(configurationBook);

  function open({ body, tenantId }: GatewayCall<ConfigurationWrite>) {
    const stored = book.of(tenantId);
    const reason = checkedReason(body.reason);
    if (body.expectedRevision !== stored.revision) {
      throw conflict('配置已被他人更新，请刷新核对后再操作。');
    }
    return { reason, stored };
  }

  gateway.put<ConfigurationWrite, TenantConfiguration>(
    `${base}/draft`,
    (call) => {
      const { stored } = open(call);
      const { spec } = call.body;
      if (!spec) throw invalid({ spec: '请提交完整的配置草稿。' });
      const fault = faultOfDraft(spec, stored.versions);
      if (fault) throw invalid({}, fault);
      // The draft is replaced as a whole, never edited in place, because a published version may
      // hold this same object.
      stored.draft = spec;
      stored.revision += 1;
      return book.answerOf(call.tenantId);
    },
    { buttons: ['CRM_CONFIG_MANAGE'], pages },
  );

  gateway.post<ConfigurationWrite, TenantConfiguration>(
    `${base}/publish`,
    (call) => {
      const { reason, stored } = open(call);
      const { restoreVersion } = call.body;
      // A null restoreVersion matches nothing, so the current draft is published; a number that is
      // not in the list is refused below.
      const restored = stored.versions.find(({ version }) => version === restoreVersion);
      if (restoreVersion !== null && !restored) throw notFound('没有这个发布版本。');
      // A restored version becomes the draft as well, or the next publication would undo it.
      stored.draft = restored?.spec ?? stored.draft;
      // Restoring version 2 while version 5 is newest adds version 6 with the old content; the
      // first publication gets 1.
      stored.versions.unshift({
        actor: call.user.name,
        publishedAt: gateway.clock.iso(),
        reason,
        spec: stored.draft,
        version: (stored.versions[0]?.version ?? 0) + 1,
      });
      stored.revision += 1;
      return book.answerOf(call.tenantId);
    },
    { buttons: ['CRM_CONFIG_PUBLISH'], pages },
  );

  gateway.get<never, ConfigurationReceipt>(
    `${base}/requests/:requestId`,
    ({ params, user }) => {
      const path = new RegExp(`^${base}/(draft|publish)$`);
      const receipt = findReceipt(gateway, user, { path, requestId: params.requestId });
      const { revision } = (receipt?.answer ?? { revision: 0 }) as TenantConfiguration;
      return { found: Boolean(receipt), revision };
    },
    { pages },
  );
}
