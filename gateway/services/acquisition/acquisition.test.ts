import { beforeEach, expect, it } from 'vitest';

import type { PublicSubmissionReceipt } from '../../../src/api/public-submission';
import type { InboundSubmission } from '../../../src/api/sales/acquisition-records';
import type { PublishedSourceForm } from '../../../src/api/sales/inbound-forms';
import { directory } from '../../core/directory';
import { staff } from '../../core/people';
import { readTable } from '../../core/table-file';
import { openServices } from '../../testing';
import { registerCustomers } from '../customers';
import { registerLeads } from '../leads';
import { leadBook } from '../leads/lead-book';
import { notificationBook } from '../notifications';
import { registerAcquisition } from '.';
import { humanVerification } from './human-verification';
import { importBook } from './import-book';
import { sourceBook } from './source-book';
import { submissionBook } from './submission-book';

const api = '/crm-api/v1';
const { sales, tenantAdmin: admin } = staff;

const open = () => {
  const { as, gateway } = openServices(
    [registerCustomers, registerLeads, registerAcquisition],
    [sales, admin],
  );
  const sources = gateway.part(sourceBook);
  const [stored] = sources.ofTenant(sales.tenantId);
  if (!stored) throw new Error('No source to work with');
  return { as, call: as(admin), gateway, source: stored.source, sources, stored };
};
let world: ReturnType<typeof open>;
beforeEach(() => {
  world = open();
});

async function publish() {
  const { call, gateway, source } = world;
  const { answer } = await call('POST', `${api}/inbound-sources/${source.id}/forms`, {
    consentNotice: '用于核实需求',
    expectedUpdatedAt: source.updatedAt,
    expiresAt: new Date(gateway.clock.now() + 60_000).toISOString(),
    formCode: source.formCodes[0],
    noticeVersion: '1',
    title: '需求登记',
  });
  return answer as PublishedSourceForm;
}

async function visit(token: string, path = '', key = '', fields?: object) {
  const { gateway } = world;
  const verification = gateway.part(humanVerification);
  const { token: challenge } = verification.challenge();
  const [point] = verification.solution();
  const pass =
    fields &&
    verification.check(
      { captchaType: '', pointJson: JSON.stringify(point), token: challenge },
      token,
    );
  const response = await gateway.fetch(
    new Request(`http://gateway/crm-acquisition/inbound-form${path}`, {
      body: fields && JSON.stringify({ consentGranted: true, externalSubmissionId: key, fields }),
      headers: {
        'X-Human-Verification': pass?.verification ?? '',
        'X-Inbound-Form-Token': token,
        'X-Submission-Key': key,
      },
      method: fields ? 'POST' : 'GET',
    }),
  );
  return { answer: (await response.json()) as object, status: response.status };
}

it('a published link ends with its time, its source and its successor', async () => {
  const { gateway, sources, stored } = world;
  gateway.part(humanVerification).upcoming.splice(0, 9, { key: false, puzzle: true });
  const first = await publish();
  const second = await publish();
  const closed = { answer: { reason: 'INBOUND_FORM_CLOSED' }, status: 403 };
  expect(await visit(first.publicToken)).toMatchObject(closed);
  expect(await visit(second.publicToken)).toMatchObject({ status: 200 });
  const unknown = await visit(second.publicToken, '/receipt', 'none');
  expect([unknown.status, 'reason' in unknown.answer]).toEqual([404, false]);
  expect(await visit('other')).toMatchObject({ status: 403 });

  gateway.clock.advance(60_000);
  expect(await visit(second.publicToken, '/receipt', 'none')).toMatchObject(closed);
  const third = await publish();
  sources.touch(stored);
  expect(await visit(third.publicToken)).toMatchObject(closed);
});

it('the same try is one submission; a full day takes no more', async () => {
  const { gateway, source } = world;
  gateway
    .part(humanVerification)
    .upcoming.splice(0, 9, ...Array.from({ length: 5 }, () => ({ key: false, puzzle: true })));
  source.dailyLimit = 5;
  const { publicToken } = await publish();
  const send = (key: string, mobile = '13861204477') =>
    visit(publicToken, '/submissions', key, { mobile, name: '询价' });
  expect(await send('k1', '12')).toMatchObject({
    answer: { fieldErrors: [{ field: 'fields.mobile' }] },
    status: 400,
  });
  const taken = await send('k1');
  const [told] = gateway.part(notificationBook).of(source.ownerUserId);
  const { submissionId } = taken.answer as PublicSubmissionReceipt;
  expect(told).toMatchObject({ targetPath: `/sales/inbound?focus=${submissionId}` });
  source.dailyLimit = 1;
  expect(await send('k1')).toEqual(taken);
  expect(await send('k2')).toMatchObject({ answer: { reason: 'INBOUND_DAILY_LIMIT_REACHED' } });
});

it('what comes for somebody who has left goes to an administrator', async () => {
  const { call, gateway, source } = world;
  source.ownerUserId = sales.id;
  const people = gateway.part(directory);
  people.changeStaff(people.member(sales.id)?.staffId ?? '', { left: true });
  gateway.part(humanVerification).upcoming.splice(0, 9, { key: false, puzzle: true });
  const { publicToken } = await publish();
  const fields = { mobile: '13861204477', name: '询价' };
  const { answer } = await visit(publicToken, '/submissions', 'k1', fields);
  const { submissionId } = answer as PublicSubmissionReceipt;
  const [told] = gateway.part(notificationBook).of(admin.id);
  expect(told).toMatchObject({ targetPath: `/sales/inbound?focus=${submissionId}` });

  const path = `${api}/inbound-submissions/${submissionId}`;
  const { updatedAt: expectedUpdatedAt } = (await call('GET', path)).answer as InboundSubmission;
  const decision = { action: 'CREATE', expectedUpdatedAt, reason: '已核实', requestId: 'r1' };
  expect((await call('POST', `${path}/resolve`, decision)).status).toBe(200);
  const leads = gateway.part(leadBook).ofTenant(sales.tenantId);
  const made = leads.find(({ lead }) => lead.name === fields.name);
  expect(made?.lead.ownerUserId).toBe(admin.id);

  const own = leads.find(
    ({ lead }) => lead.ownerUserId === sales.id && lead.status === 'QUALIFIED',
  );
  const conversion = {
    action: 'CONVERT',
    customerName: '嘉兴南湖光伏科技有限公司',
    expectedUpdatedAt: own?.lead.updatedAt,
  };
  expect(
    await call('POST', `${api}/leads/${own?.lead.id}/workflow-action`, conversion),
  ).toMatchObject({ answer: { customer: { ownerUserId: admin.id } } });
});

it('what waits at a source goes along to its next owner, who is told once', async () => {
  const { call, gateway, sources } = world;
  const source = sources
    .ofTenant(sales.tenantId)
    .map((stored) => stored.source)
    .find(({ ownerUserId }) => ownerUserId === admin.id);
  if (!source) throw new Error('No source of somebody else');
  const ownersOf = (pending: boolean) =>
    gateway
      .part(submissionBook)
      .ofTenant(sales.tenantId)
      .filter(({ sourceId }) => sourceId === source.id)
      .map(({ submission }) => submission)
      .filter(({ status }) => (status === 'PENDING') === pending)
      .map(({ ownerUserId }) => ownerUserId);
  const settled = ownersOf(false);
  expect(ownersOf(true)).toEqual([admin.id, admin.id]);
  await call('PUT', `${api}/inbound-sources/${source.id}`, {
    ...source,
    expectedUpdatedAt: source.updatedAt,
    ownerUserId: sales.id,
  });
  expect([ownersOf(true), ownersOf(false)]).toEqual([[sales.id, sales.id], settled]);
  const news = gateway.part(notificationBook).of(sales.id);
  expect(news.filter(({ title }) => title.endsWith(source.name))).toHaveLength(1);
});

it('a row fails whose lead is gone by the time of the run, and can be tried again', async () => {
  const { call, gateway } = world;
  const imports = gateway.part(importBook);
  const leads = gateway.part(leadBook);
  const target = leads
    .ofTenant(sales.tenantId)
    .find((stored) => leads.actionsOf(stored, admin).edit);
  if (!target) throw new Error('No lead to link to');
  const values: Record<string, string>[] = [
    { name: target.lead.name },
    { mobile: '139 3000 7711', name: '新需求' },
    { mobile: '+8613930007711', name: '同一个人的另一需求' },
    { mobile: '139 3000 7712', name: '新需求' },
    { name: '' },
  ];
  const stored = imports.add(admin, {
    name: '名单',
    ownerUserId: sales.id,
    rows: values.map((row, index) => ({ rowNumber: index + 2, values: row })),
    uploadKey: 'k',
  });
  const { batch, rows } = stored;
  expect(rows.map(({ action, validation }) => [action, validation])).toEqual([
    ['SKIP', 'CANDIDATES'],
    ['CREATE', 'VALID'],
    ['SKIP', 'FILE_DUPLICATE'],
    ['CREATE', 'VALID'],
    ['SKIP', 'INVALID_FIELDS'],
  ]);
  const path = `${api}/lead-import-batches/${batch.id}`;
  const command = () => ({ expectedUpdatedAt: batch.updatedAt, reason: '核对无误' });
  const link = {
    action: 'LINK_LEAD',
    leadId: target.lead.id,
    reason: '同一需求',
    rowId: rows[0]?.id,
  };
  await call('PUT', `${path}/decisions`, { ...command(), rows: [link] });
  leads.remove(target, admin);
  expect(await call('POST', `${path}/execute`, command())).toMatchObject({
    answer: { canRetry: true, failed: 1, skipped: 2, state: 'DONE', succeeded: 2 },
  });
  const { access_token: token } = gateway.tokens.issue(admin.id);
  const headers = { Authorization: `Bearer ${token}` };
  const report = await gateway.fetch(
    new Request(`http://gateway${path}/report?format=csv`, { headers }),
  );
  expect(await report.text()).toMatch(/所关联的线索当前不能维护[^]*名称不能为空/);
  leads.restore(target);
  await call('POST', `${path}/retry`, command());
  expect(await call('POST', `${path}/execute`, command())).toMatchObject({
    answer: { failed: 0, succeeded: 3 },
  });
  const news = gateway.part(notificationBook).of(sales.id);
  const told = news.filter(({ title }) => title.includes('导入了'));
  expect(told).toMatchObject([{ title: '周明哲为您导入了 2 条线索' }]);
});

it('a list that two colleagues checked becomes leads once, however its numbers are written', async () => {
  const { call, gateway } = world;
  const imports = gateway.part(importBook);
  const upload = (uploadKey: string, mobile: string) =>
    imports.add(admin, {
      name: '展会名单',
      ownerUserId: sales.id,
      rows: [{ rowNumber: 2, values: { mobile, name: `${uploadKey} 的展会客户` } }],
      uploadKey,
    });
  const execute = ({ batch }: ReturnType<typeof upload>) =>
    call('POST', `${api}/lead-import-batches/${batch.id}/execute`, {
      expectedUpdatedAt: batch.updatedAt,
      reason: '核对无误',
    });
  const [first, second] = [upload('甲', '137 5555 0101'), upload('乙', '+8613755550101')];
  expect(await execute(first)).toMatchObject({ answer: { succeeded: 1 } });
  expect(await execute(second)).toMatchObject({
    answer: { rows: [{ status: 'SKIPPED', validation: 'CANDIDATES' }], succeeded: 0 },
  });
  expect(upload('丙', '13755550101').rows).toMatchObject([{ validation: 'CANDIDATES' }]);
  // Somebody else with a need of the same name
  expect(upload('甲', '13755550102').rows).toMatchObject([{ validation: 'VALID' }]);
  // Nothing can be linked to a lead that is done with.
  const leads = gateway.part(leadBook).ofTenant(sales.tenantId);
  const made = leads.find(({ lead }) => lead.name === '甲 的展会客户');
  if (made) made.lead.status = 'CONVERTED';
  const ended = { candidates: [], validationMessage: '已转化、淘汰或停用' };
  const waiting = upload('丙', '13755550101');
  expect(waiting.rows).toMatchObject([ended]);

  for (const time of ['2026-12-18 10:00', '12月18日']) {
    const found = await call('GET', `${api}/lead-import-batches?keyword=${time}`);
    expect(found).toMatchObject({ answer: { total: 5 } });
  }

  // Once its input is gone, nobody is asked to confirm it any more.
  gateway.clock.advance(8 * 24 * 60 * 60 * 1000);
  await call('GET', `${api}/lead-import-batches`);
  expect(waiting).toMatchObject({ batch: { state: 'CANCELLED' }, purged: true });
});

it.each([
  ['屏幕15",甲\r\n屏幕17",乙', ['屏幕15"', '甲'], ['屏幕17"', '乙']],
  ['"甲, ""一""\n二" ,"乙"\r"丙" 丁,', ['甲, "一"\n二', '乙'], ['"丙" 丁', '']],
])('the cells of %j', async (text, ...expected) => {
  const rows = await readTable(new File([text], 'a.csv'), 'csv');
  expect(rows.map(({ cells }) => cells)).toEqual(expected);
});

it('lines of a file are counted as spreadsheet programs count them', async () => {
  const csv = new File(['名称,手机\r\n\r\n甲,1\r\n,\r\n乙,2\r\n'], 'a.csv');
  expect((await readTable(csv, 'csv')).map(({ line }) => line)).toEqual([1, 3, 5]);
});
