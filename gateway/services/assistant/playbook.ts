/*
 * Keeps the rules of work that each tenant sets for the agent, and serves them over three routes.
 * A tenant's first access creates its playbook with one version, which is active at once. Saving
 * adds a version without touching the active one; publishing then makes a chosen version active.
 * Both changes pass the administrator check first. The playbooks live in memory.
 */
import type { CommanderPlaybook, CommanderPlaybooks } from '../../../src/api/agent/commander';
import { forbidden, invalid, notFound } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';

interface Playbook {
  active: CommanderPlaybook;
  /** Newest first. */
  versions: CommanderPlaybook[];
}

const firstRules = `1. 建立客户前先查同名客户；已有客户只补充联系人。
2. 商机金额以最新报价为准，修改前核对最近一次跟进。
3. 报价与合同不得承诺额外折扣，须由负责人批准。`;

/** Each tenant's own rules for the agent. */
export function playbooks() {
  const stored = new Map<string, Playbook>();
  return (tenantId: string): Playbook => {
    const known = stored.get(tenantId);
    // The same object is handed out each time, so the routes below change the stored playbook in
    // place.
    if (known) return known;
    const first = {
      content: firstRules,
      playbookId: crypto.randomUUID(),
      revision: 1,
      title: '企业CRM智能体作业规范',
    };
    const playbook = { active: first, versions: [first] };
    stored.set(tenantId, playbook);
    return playbook;
  };
}

export function registerPlaybook(gateway: Gateway, root: string): void {
  const of = gateway.part(playbooks);

  function managed(user: GatewayUser): Playbook {
    if (!isAdministrator(user)) throw forbidden('只有企业管理员可以维护作业规范。');
    return of(user.tenantId ?? '');
  }

  gateway.get<never, CommanderPlaybooks>(`${root}/playbook`, ({ tenantId }) => of(tenantId));

  gateway.post<{ content: string; title: string }, CommanderPlaybook>(
    `${root}/playbook`,
    ({ body, user }) => {
      const playbook = managed(user);
      // The title is measured and stored trimmed, the content as it was sent, outer spaces
      // included.
      const title = body.title.trim();
      if (!title || title.length > 160) throw invalid({ title: '标题需填写1至160字。' });
      if (!body.content.trim() || body.content.length > 4000) {
        throw invalid({ content: '正文需填写1至4000字。' });
      }
      // Versions are added but not removed here, so the count gives the next number: after three
      // versions comes revision 4.
      const revision = playbook.versions.length + 1;
      const saved = { content: body.content, playbookId: crypto.randomUUID(), revision, title };
      playbook.versions.unshift(saved);
      return saved;
    },
  );

  gateway.post<{ playbookId: string }, CommanderPlaybook>(
    `${root}/playbook/publish`,
    ({ body, user }) => {
      const playbook = managed(user);
      const version = playbook.versions.find(({ playbookId }) => playbookId === body.playbookId);
      if (!version) throw notFound('作业规范不存在。');
      // An earlier version can be made active again, since publishing leaves the list and its
      // order alone.
      playbook.active = version;
      return version;
    },
  );
}
