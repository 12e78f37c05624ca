/*
 * Keeps the exports of tenants in memory and derives the state of each from its age by the
 * gateway's clock, so nothing has to move a job along. A request starts packing its files at once
 * through exportContent and stores the promises; jobOf later turns a stored export into what the
 * API returns. A download takes two steps: partOf finds a file of a READY export and ticketFor
 * files it under a token, which redeem exchanges for the content.
 */
import type { TenantExportFile, TenantExportJob } from '../../../src/api/tenant-exports';
import { shanghaiToday } from '../../../src/shared/date-range';
import { conflict } from '../../core/error';
import { randomToken } from '../../core/random-token';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { exportContent } from './export-content';

interface StoredExport {
  at: number;
  failed: boolean;
  id: string;
  parts: { content: Promise<Blob>; file: TenantExportFile }[];
  reason: string;
  requestNo: string;
  summary: string;
  tenantId: string;
}

const second = 1000;
const day = 24 * 60 * 60 * second;
/** An export waits, is made, and can be fetched for some days. */
const begins = 30 * second;
const ends = 90 * second;
const kept = 7 * day;
/** Projects, logs and reports stay with their members and recipients. */
const holds = '客户、线索、商机、跟进与交易资料';

const states = {
  EXPIRED: '已过期',
  FAILED: '生成失败',
  QUEUED: '排队中',
  READY: '可下载',
  RUNNING: '生成中',
} as const;

/** The exports of each tenant, of which one at a time is made, and the tickets that open their files. */
export function exportBook(gateway: Gateway) {
  const content = gateway.part(exportContent);
  const tickets = new Map<string, StoredExport['parts'][number]>();
  // Users without a tenant drop out, and the Set keeps a tenant with several users from getting
  // its samples twice.
  const exports = [...new Set(gateway.users.flatMap(({ tenantId }) => tenantId ?? []))].flatMap(
    samples,
  );

  return { activeOf, add, jobOf, of, partOf, redeem, ticketFor };

  function samples(tenantId: string): StoredExport[] {
    const at = (daysAgo: number) => gateway.clock.now() - daysAgo * day;
    const sample = (nth: number, daysAgo: number, reason: string): StoredExport => ({
      at: at(daysAgo),
      failed: nth === 0,
      id: seedId(`tenant export ${tenantId}`, nth),
      parts: [],
      reason,
      requestNo: numberOf(at(daysAgo), 2 - nth),
      summary: holds,
      tenantId,
    });
    // At 12 days the first is past its making and marked failed, so it shows as FAILED; at 40 days
    // the second is beyond the 7 days and shows as EXPIRED. The older one gets serial 001, the
    // other 002.
    return [sample(0, 12, '季度资料核对'), sample(1, 40, '年中归档备份')];
  }

  /** The newest first */
  function of(tenantId: string): StoredExport[] {
    // The filter yields a new array, so sorting it leaves the shared list as it is.
    return exports
      .filter((stored) => stored.tenantId === tenantId)
      .sort((one, other) => other.at - one.at);
  }

  function stateOf({ at, failed }: StoredExport): keyof typeof states {
    const age = gateway.clock.now() - at;
    // The order counts: an export marked as failed still passes through QUEUED and RUNNING, and
    // shows its failure only from 90 seconds on.
    if (age < begins) return 'QUEUED';
    if (age < ends) return 'RUNNING';
    if (failed) return 'FAILED';
    return age < ends + kept ? 'READY' : 'EXPIRED';
  }

  function activeOf(tenantId: string): StoredExport | undefined {
    return of(tenantId).find((stored) => ['QUEUED', 'RUNNING'].includes(stateOf(stored)));
  }

  function add(
    user: GatewayUser,
    { attachments, reason }: { attachments: boolean; reason: string },
  ): void {
    const tenantId = user.tenantId ?? '';
    // Nothing is awaited between this check and the push below, so two requests of one tenant
    // cannot both get through.
    if (activeOf(tenantId)) throw conflict('已有一个导出任务正在处理，请等它完成。');
    // The serial counts all exports of the tenant, not those of the day: after the two samples the
    // first request gets 003.
    const requestNo = numberOf(gateway.clock.now(), of(tenantId).length + 1);
    const part = (label: string, packed: Promise<Blob>): StoredExport['parts'][number] => ({
      content: packed,
      file: {
        fileName: `企业资料-${label}-${requestNo}.zip`,
        id: crypto.randomUUID(),
        partLabelZh: label,
        sizeText: '',
      },
    });
    // Both packings read the records as they are called, so changes made while the job shows as
    // QUEUED or RUNNING do not reach the files.
    exports.push({
      at: gateway.clock.now(),
      failed: false,
      id: crypto.randomUUID(),
      parts: [
        part('业务数据', content.business(user)),
        ...(attachments ? [part('企业附件', content.attachments(user))] : []),
      ],
      reason,
      requestNo,
      summary: attachments ? `${holds}、企业附件` : holds,
      tenantId,
    });
  }

  // Only a READY job waits for its packed files to learn their sizes; in other states the list of
  // files is empty and the answer does not depend on the packing.
  async function jobOf(stored: StoredExport): Promise<TenantExportJob> {
    const { at, id, parts, reason, requestNo, summary } = stored;
    const code = stateOf(stored);
    const files = parts.map(async ({ content: packed, file }) => ({
      ...file,
      sizeText: sizeText((await packed).size),
    }));
    return {
      actions: { canDownload: code === 'READY' },
      createdAt: new Date(at).toISOString(),
      downloadExpiresAt: code === 'READY' ? new Date(at + ends + kept).toISOString() : null,
      failureMessageZh: code === 'FAILED' ? '附件存储暂时不可用，请重新申请。' : null,
      files: code === 'READY' ? await Promise.all(files) : [],
      id,
      reason,
      requestNo,
      scope: { summaryZh: summary },
      status: { code, labelZh: states[code] },
    };
  }

  /** A file that can be fetched now */
  function partOf(tenantId: string, exportId: string | undefined, fileId: string | undefined) {
    const stored = of(tenantId).find(({ id }) => id === exportId);
    if (!stored || stateOf(stored) !== 'READY') return undefined;
    return stored.parts.find(({ file }) => file.id === fileId);
  }

  function ticketFor(part: StoredExport['parts'][number]): string {
    const ticket = randomToken();
    tickets.set(ticket, part);
    return ticket;
  }

  /** Each ticket opens its file once. */
  function redeem(ticket: string | undefined): Promise<Blob> | undefined {
    // The ticket goes before the content is awaited, so a second call with it finds nothing.
    const part = tickets.get(ticket ?? '');
    tickets.delete(ticket ?? '');
    return part?.content;
  }
}

const numberOf = (at: number, serial: number): string =>
  `DC-${shanghaiToday(at).replaceAll('-', '')}-${String(serial).padStart(3, '0')}`;

/**
 * Small files never show as 0 KB: 0 bytes give 1 KB, 1536 bytes give 2 KB, and 1572864 bytes give
 * 1.5 MB.
 */
export const sizeText = (bytes: number): string =>
  bytes < 1024 * 1024
    ? `${Math.max(1, Math.round(bytes / 1024))} KB`
    : `${(bytes / 1024 / 1024).toFixed(1)} MB`;
