/*
 * Tests the configuration routes and the audit archive through real calls to a gateway opened for
 * each test. The helpers form a chain: `read` fetches the current state, `write` builds a request
 * with its revision, and `save` changes a copy of the draft and sends it. The expected numbers
 * start from the seed, which has revision 4 and published version 2.
 */
import { beforeEach, expect, test } from 'vitest';

import type {
  ConfigurationWrite,
  TenantConfiguration,
} from '../../../src/api/configuration/tenant-configuration';
import type { BusinessConfiguration } from '../../../src/shared/business-configuration';
import { cloneConfiguration } from '../../../src/shared/configuration-rules';
import { grant } from '../../core/pages';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { registerRecordFiles } from '../record-files';
import { registerConfiguration } from '.';
import { governanceAudit } from './governance-audit';

const administrator: GatewayUser = {
  dataScopes: ['SELF', 'DEPT', 'TENANT'],
  department: '信息管理部',
  id: '1',
  name: '周明哲',
  pages: grant(['/settings/business']),
  roles: [],
  tenantId: '1',
  username: 'one',
};
/**
 * The same rights except publishing: the first test expects this user's attempt to be refused with
 * 403.
 */
const editor = {
  ...administrator,
  id: '2',
  pages: grant(['/settings/business'], ['CRM_CONFIG_PUBLISH']),
};
const path = '/crm-api/v1/tenant-configuration';

function open() {
  const services = [registerConfiguration, registerRecordFiles];
  const { as, gateway } = openServices(services, [administrator, editor]);
  const call = as(administrator);
  const read = async () => (await call('GET', path)).answer as TenantConfiguration;
  // The revision is read afresh each time, so a request is up to date unless a test overrides it
  // through `rest`.
  const write = async (rest: Partial<ConfigurationWrite> = {}): Promise<ConfigurationWrite> => ({
    expectedRevision: (await read()).revision,
    reason: '调整字段',
    requestId: crypto.randomUUID(),
    restoreVersion: null,
    spec: null,
    ...rest,
  });
  const save = async (change: (draft: BusinessConfiguration) => void) => {
    // The change is made on a copy of the draft, so the stored one moves only if the service
    // accepts the request.
    const spec = cloneConfiguration((await read()).draft);
    change(spec);
    return call('PUT', `${path}/draft`, await write({ spec }));
  };
  return { as, call, gateway, read, save, write };
}

let world: ReturnType<typeof open>;
beforeEach(() => {
  // A fresh world for each test keeps the fixed revision and version numbers valid in any order of
  // tests.
  world = open();
});

test('a draft takes effect when it is published, an old version when it is restored', async () => {
  const { as, call, read, save, write } = world;
  const before = await read();
  await save(({ fields }) => fields[0] && (fields[0].label = '行业'));
  expect(await read()).toMatchObject({ effective: before.effective, revision: 5 });

  const publish = await write();
  // The refused attempt must leave no trace: the same request, with the same id and revision 5, is
  // then sent by the administrator and has to succeed.
  expect((await as(editor)('POST', `${path}/publish`, publish)).status).toBe(403);
  await call('POST', `${path}/publish`, publish);
  const published = await read();
  expect(published).toMatchObject({ publishedVersion: 3, revision: 6 });
  expect(published.effective.fields[0]?.label).toBe('行业');
  expect(await call('GET', `${path}/requests/${publish.requestId}`)).toMatchObject({
    answer: { found: true, revision: 6 },
  });
  // Publishing has raised the revision to 6, so a request made for 5 is out of date.
  const late = await write({ expectedRevision: 5 });
  expect((await call('POST', `${path}/publish`, late)).status).toBe(409);

  // Restoring does not go back in the history: the content of version 2 is published again as
  // version 4, and version 3 stays listed.
  await call('POST', `${path}/publish`, await write({ restoreVersion: 2 }));
  const restored = await read();
  expect(restored).toMatchObject({ effective: before.effective, publishedVersion: 4 });
  expect(restored.history.map(({ version }) => version)).toEqual([4, 3, 2, 1]);
});

test('what was published keeps its key and type; numbers and scopes must make sense', async () => {
  const { read, save } = world;
  const { revision } = await read();
  // Each change breaks one rule of the seeded draft. A minimum of 2000000, for instance, exceeds
  // the seeded maximum of 1000000, and removing all teams leaves `credit_limit` pointing at a
  // scope that is gone.
  const changes: [(draft: BusinessConfiguration) => void, string][] = [
    [({ fields }) => fields[2] && (fields[2].key = 'products'), '业务域和键不能修改'],
    [({ fields }) => fields[2] && (fields[2].type = 'DATE'), '“主营产品”的类型不能修改'],
    [({ fields }) => fields[2] && (fields[2].maxLength = -5), '长度上限须为正整数'],
    [({ fields }) => fields[3] && (fields[3].minimum = '2000000'), '最小值不能大于最大值'],
    [({ fields }) => fields[6] && (fields[6].defaultValue = '否'), '“默认值”须为是或否'],
    [({ numbering }) => numbering.push(...numbering.slice(0, 1)), '只能有一条编号规则'],
    [({ numbering }) => numbering[0] && (numbering[0].timeZone = 'Mars'), '编号时区不存在'],
    [({ dictionaries }) => dictionaries.push(...dictionaries.slice(0, 1)), '字典键不能重复'],
    [({ teams }) => teams.splice(0), '引用的部门范围不存在'],
  ];
  for (const [change, message] of changes) {
    const refused = { answer: { message: expect.stringContaining(message) }, status: 400 };
    expect(await save(change)).toMatchObject(refused);
  }
  // After all the refusals the revision is unchanged, so none of the broken drafts was stored.
  expect((await read()).revision).toBe(revision);
});

test('expired audit entries are copied out in batches and stay', async () => {
  const { as, gateway } = world;
  const audit = gateway.part(governanceAudit);
  const entry = { action_type: 'UPLOAD', entity_kind: '客户', reason: '补充资料' };
  // Entries that exist from the start will expire too, so they are counted before the test adds
  // its own.
  const expired = audit.of('1').length;
  for (let count = 0; count < 2100; count += 1) audit.note(administrator, entry);
  // The clock is moved instead of waiting, far enough for all entries noted so far to count as
  // expired.
  gateway.clock.advance(731 * 24 * 60 * 60 * 1000);
  const call = as(administrator);

  const sizes: number[] = [];
  let cursor: null | string = null;
  do {
    const body = { cursor, reason: '年度归档' };
    const { answer } = await call('POST', '/crm-api/v1/governance-audit/archive-expired', body);
    const batch = answer as { entries: unknown[]; nextCursor: null | string };
    sizes.push(batch.entries.length);
    cursor = batch.nextCursor;
  } while (cursor);
  // The 2100 added entries fill two batches of 1000 and leave 100, joined in the last batch by
  // those that were there before.
  expect(sizes).toEqual([1000, 1000, 100 + expired]);
  const { answer } = await call('GET', '/crm-api/v1/governance-audit');
  // The list still returns 200 entries after the archiving, and the archiving itself is now noted
  // at the top.
  expect(answer).toHaveLength(200);
  expect(answer).toMatchObject({ 0: { action_type: 'AUDIT_ARCHIVE_PREPARED' } });
});
