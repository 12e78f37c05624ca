/*
 * Keeps attachments in memory, on one shelf per record that holds the files, their audit and a
 * version for the whole list. Callers fetch a shelf first and hand it to the other methods, which
 * change it in place and do not check who may do so. Uploads and state changes raise the version
 * and leave a note both on the shelf and in the governance audit. When customers are merged or
 * inherit, files and audit move to the target's shelf. Sample files for the existing customers are
 * put in place when the book is created.
 */
import type {
  RecordEntity,
  RecordFile,
  RecordFileAuditEntry,
  RecordFileChange,
} from '../../../src/api/record-files';
import { CONFIG_ENTITY_LABELS } from '../../../src/shared/configuration-rules';
import { conflict, expectVersion, notFound } from '../../core/error';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { governanceAudit } from '../configuration/governance-audit';
import { governanceBook } from '../configuration/governance-book';
import { customerBook, keeperOf } from '../customers/customer-book';

/**
 * The stored form; restorable is left out because it depends on the current time and is worked out
 * by recordOf on each reading.
 */
interface StoredFile extends Omit<RecordFile, 'restorable' | 'revision'> {
  content: Blob | Uint8Array<ArrayBuffer>;
  /**
   * Counts the changes of this one file, whereas the shelf's version counts those of the whole
   * list.
   */
  revision: number;
  type: string;
}

interface FileShelf {
  /**
   * Newest first as well; note puts its entries at the front.
   */
  audit: RecordFileAuditEntry[];
  entity: RecordEntity;
  /** Newest first. */
  files: StoredFile[];
  version: number;
}

const day = 24 * 60 * 60 * 1000;

export const recordNames = { ...CONFIG_ENTITY_LABELS, FOLLOWUP: '跟进记录' };

/** The attachments of all records with their states and their audit. */
export function fileBook(gateway: Gateway) {
  const shelves = new Map<string, FileShelf>();
  const audit = gateway.part(governanceAudit);
  const governance = gateway.part(governanceBook);
  // Runs before the const isRetained below is initialised, so the seeding must not use it.
  seedFiles();
  gateway.part(customerBook).belongings.push({
    count: (id) => shelf('CUSTOMER', id).files.length,
    kind: 'attachments',
    // The target takes everything over before the source is emptied. Both versions rise, so a
    // write based on either old list is refused.
    move(from, to) {
      const source = shelf('CUSTOMER', from);
      inherit(source, to);
      source.files = [];
      source.audit = [];
      source.version += 1;
    },
  });

  /** A customer has the files of what it came from, too. */
  function inherit({ audit: earlier, files }: FileShelf, customerId: string): void {
    // The file objects are shared, not copied: if the source keeps its list, a later change shows
    // on both shelves.
    const target = shelf('CUSTOMER', customerId);
    target.files.push(...files);
    // Timestamps are compared as text, which matches their order in time as long as they are ISO
    // strings of one form.
    target.files.sort((one, other) => other.createdAt.localeCompare(one.createdAt));
    target.audit.push(...earlier);
    target.audit.sort((one, other) => other.happened_at.localeCompare(one.happened_at));
    target.version += 1;
  }

  // Creates an empty shelf at version 1 on first use, without asking whether the record exists;
  // that has to be settled before.
  function shelf(entity: RecordEntity, recordId: string): FileShelf {
    const key = `${entity} ${recordId}`;
    const known = shelves.get(key) ?? { audit: [], entity, files: [], version: 1 };
    shelves.set(key, known);
    return known;
  }

  // At the very moment of purgeAfter the file is no longer retained, so restoring ends exactly
  // where purging begins.
  const isRetained = ({ purgeAfter }: StoredFile) =>
    Date.parse(purgeAfter ?? '') > gateway.clock.now();

  // Drops the content and the media type, so that lists carry neither.
  function recordOf(file: StoredFile): RecordFile {
    const { content, type, ...record } = file;
    return { ...record, restorable: file.state === 'DELETED' && isRetained(file) };
  }

  // Looks on the given shelf only; the id of another record's file is not found, even if that file
  // exists.
  function find(from: FileShelf, fileId: string | undefined): StoredFile {
    const file = from.files.find(({ id }) => id === fileId);
    if (!file) throw notFound('附件不存在。');
    return file;
  }

  // Leaves the version alone, so noting a download does not make a list that someone has open
  // outdated.
  function note(into: FileShelf, action: string, user: GatewayUser, reason: string) {
    into.audit.unshift({
      action_type: action,
      actor_user_id: user.id,
      happened_at: gateway.clock.iso(),
      reason,
    });
    audit.note(user, { action_type: action, entity_kind: recordNames[into.entity], reason });
  }

  async function add(
    into: FileShelf,
    file: File,
    user: GatewayUser,
    upload: { reason: string; sensitive: boolean },
  ): Promise<StoredFile> {
    // The content is read before the shelf is touched; if reading fails, neither a file nor a note
    // is left behind.
    const stored: StoredFile = {
      content: new Uint8Array(await file.arrayBuffer()),
      createdAt: gateway.clock.iso(),
      filename: file.name,
      id: crypto.randomUUID(),
      purgeAfter: null,
      revision: 1,
      sensitive: upload.sensitive,
      size: file.size,
      state: 'ACTIVE',
      type: file.type || 'application/octet-stream',
      uploadedBy: user.id,
    };
    into.files.unshift(stored);
    into.version += 1;
    note(into, 'UPLOAD', user, upload.reason);
    return stored;
  }

  function change(
    within: FileShelf,
    fileId: string | undefined,
    user: GatewayUser,
    { action, expectedRevision, reason }: RecordFileChange,
  ): StoredFile {
    // Whatever can refuse the change comes before the counters and the note, so a refused one
    // leaves no trace.
    const file = find(within, fileId);
    expectVersion(file.revision, expectedRevision);
    changeState(file, user, action);
    file.revision += 1;
    within.version += 1;
    note(within, action, user, reason);
    return file;
  }

  // ACTIVE goes to DELETED, and from there back to ACTIVE or on to PURGED, which no action leaves
  // again.
  function changeState(file: StoredFile, user: GatewayUser, action: RecordFileChange['action']) {
    if (action === 'DELETE') {
      if (file.state !== 'ACTIVE') throw conflict('附件已不可用。');
      const { attachmentRetentionDays } = governance.of(user.tenantId ?? '').policy;
      // Fixed at deletion, so a later change of the policy does not move it: with 30 days, a file
      // deleted on 1 March can be restored until the same time on 31 March.
      const purgeAt = gateway.clock.now() + attachmentRetentionDays * day;
      file.state = 'DELETED';
      file.purgeAfter = new Date(purgeAt).toISOString();
    } else if (action === 'RESTORE') {
      if (file.state !== 'DELETED') throw conflict('附件不能恢复。');
      if (!isRetained(file)) {
        throw conflict('附件已超过保留期，不能恢复。', 'RESTORE_RETENTION_EXPIRED');
      }
      file.state = 'ACTIVE';
      file.purgeAfter = null;
    } else {
      // PURGING can still be purged, but not restored, as that asks for DELETED.
      const deleted = file.state === 'DELETED' || file.state === 'PURGING';
      if (!deleted || isRetained(file)) throw conflict('附件仍在保留期内，不能清理。');
      file.state = 'PURGED';
      // Only the bytes go; the entry stays listed with its name and size.
      file.content = new Uint8Array();
    }
  }

  function seedFiles() {
    const samples = [
      {
        lines: 310,
        name: '设备技术参数.txt',
        text: '额定功率 45 kW，工作电压 380 V，防护等级 IP54。\n',
      },
      { lines: 90, name: '年度采购数量.csv', text: '季度,数量\n一季度,120\n二季度,160\n' },
      { lines: 40, name: '付款账户说明.txt', sensitive: true, text: '账户信息以盖章原件为准。\n' },
      {
        days: 200,
        lines: 800,
        name: '旧版报价说明.txt',
        state: 'DELETED',
        text: '已由新版替代。\n',
      },
      { days: -3, lines: 1200, name: '作废合同草稿.txt', state: 'DELETED', text: '双方未签署。\n' },
      { days: -20, lines: 150, name: '过期授权书.txt', state: 'PURGING', text: '授权已到期。\n' },
    ] as const;
    // Encoded once and shared by all customers. Purging replaces a file's content instead of
    // overwriting the bytes, so the others keep theirs.
    const contents = samples.map(({ lines, text }) => new TextEncoder().encode(text.repeat(lines)));
    const customers = [...gateway.part(customerBook).customers.values()];
    customers.forEach((customer, index) => {
      // With six samples the number shown runs from 0 to 6 and starts again: customer 6 has all of
      // them, customer 7 none.
      const shown = samples.slice(0, index % (samples.length + 1));
      const files = shown.map((sample, nth): StoredFile => {
        const content = contents[nth] ?? new Uint8Array();
        // Later samples are older, which keeps the list newest first: for customer 3 the third
        // sample is 3 + 12 + 1 = 16 days old, unless the customer itself is younger.
        const added = gateway.clock.now() - (index + nth * 6 + 1) * day;
        const purgeAt = 'days' in sample ? gateway.clock.now() + sample.days * day : undefined;
        return {
          content,
          createdAt: new Date(Math.max(added, Date.parse(customer.createdAt))).toISOString(),
          filename: sample.name,
          id: seedId('record-file', index * samples.length + nth),
          purgeAfter: purgeAt ? new Date(purgeAt).toISOString() : null,
          revision: 1,
          sensitive: 'sensitive' in sample,
          size: content.byteLength,
          state: 'state' in sample ? sample.state : 'ACTIVE',
          type: sample.name.endsWith('.csv') ? 'text/csv' : 'text/plain',
          uploadedBy: keeperOf(customer),
        };
      });
      // This audit is the shelf's and hides the governance audit of the same name, which gets no
      // entries for samples.
      const { audit, files: stored } = shelf('CUSTOMER', customer.id);
      stored.push(...files);
      audit.push(
        ...files.map(({ createdAt, uploadedBy }) => ({
          action_type: 'UPLOAD',
          actor_user_id: uploadedBy,
          happened_at: createdAt,
          reason: '补充客户资料',
        })),
      );
    });
  }

  return { add, change, find, inherit, note, recordOf, shelf };
}
