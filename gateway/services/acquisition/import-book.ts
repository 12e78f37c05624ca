/*
 * Keeps uploaded lists of rows and turns their rows into leads, a hundred at a time. A batch
 * starts in PREVIEW with its rows already checked, is RUNNING while rows still wait after a run,
 * and ends as DONE or CANCELLED; a retry can open a DONE one again. The shelf holds the batches
 * and is given actionsOf, whose answers also become the flags that recordOf sends out. Runs write
 * to the lead book and note each lead's origin, and these origins let a later run recognise the
 * leads that its own batch already touched.
 */
import type {
  LeadImportBatch,
  LeadImportBatchState,
  LeadImportRow,
} from '../../../src/api/sales/acquisition-records';
import { directory } from '../../core/directory';
import { maskValue } from '../../core/mask';
import { holdsButton } from '../../core/rights';
import { seedId } from '../../core/seed';
import { shelf } from '../../core/shelf';
import type { Gateway, GatewayUser } from '../../core/types';
import { leadBook } from '../leads/lead-book';
import { leadSources } from '../leads/lead-sources';
import { notificationBook } from '../notifications';
import { importCheck } from './import-check';
import type { StoredRow } from './import-check';
import type { ImportRow } from './import-file';
import { createIntakeLead, noteOrigin, sentFieldsOf } from './new-lead';

/**
 * Just these two, because the hourly sweep has an id and a looked-up name but no full user to pass
 * on.
 */
type Actor = Pick<GatewayUser, 'id' | 'name'>;

export type ImportStep = 'cancel' | 'decide' | 'execute' | 'purge' | 'retry';

export interface StoredBatch {
  batch: {
    createdAt: string;
    /**
     * Seven days after createdAt; from that moment the batch can no longer be decided, run,
     * cancelled by hand or retried.
     */
    expiresAt: string;
    id: string;
    ownerUserId: string;
    state: LeadImportBatchState;
    updatedAt: string;
  };
  name: string;
  /** The input is gone; leads and counts stay. */
  purged: boolean;
  rows: StoredRow[];
  tenantId: string;
  /** Of how many leads the owner has heard */
  told?: number;
  /**
   * May differ from the owner of the batch, and is enough by itself to read it.
   */
  uploadedBy: string;
  /**
   * Sent along with the upload; the same key from the same uploader leads back to this batch.
   */
  uploadKey: string;
}

/**
 * A list of 250 rows takes three runs: 100, 100 and 50.
 */
const rowsInARun = 100;
const hour = 60 * 60 * 1000;
const keptFor = 7 * 24 * hour;

/** Files on their way to become leads. */
export function importBook(gateway: Gateway) {
  const batches = shelf<StoredBatch, ImportStep>(gateway, {
    actionsOf,
    canRead: mayRead,
    recordOf: ({ batch }) => batch,
    refusal: '批次当前不能执行此操作。',
    seeds: seedBatches(gateway),
  });
  const check = gateway.part(importCheck);
  const leads = gateway.part(leadBook);
  const people = gateway.part(directory);
  const sources = gateway.part(leadSources);

  // Nothing can be made of it once its input is gone.
  gateway.every(hour, () => {
    for (const stored of batches.records.values()) {
      const { expiresAt, state } = stored.batch;
      // Ended batches are passed over, so one sweep cancels and purges an expired batch and the
      // next does not do it again.
      if (state === 'DONE' || state === 'CANCELLED') continue;
      if (Date.parse(expiresAt) > gateway.clock.now()) continue;
      const { uploadedBy: id } = stored;
      // Cancelling comes first: it closes the waiting rows and tells the owner of leads already
      // made, in the name of the uploader.
      cancel(stored, { id, name: people.nameOf(id) ?? '' });
      purge(stored);
    }
  });

  /** Also whoever uploaded it for somebody else. */
  function mayRead(stored: StoredBatch, user: GatewayUser): boolean {
    return stored.uploadedBy === user.id || batches.accessOf(stored, user).canRead;
  }

  const countOf = ({ rows }: StoredBatch, ...statuses: StoredRow['status'][]) =>
    rows.filter(({ status }) => statuses.includes(status)).length;

  function actionsOf(stored: StoredBatch, user: GatewayUser): Record<ImportStep, boolean> {
    const { expiresAt, state } = stored.batch;
    const writes = holdsButton(user, 'CRM_LEAD_IMPORT');
    // The same comparison as in the sweep, so a batch that expires between two sweeps is closed to
    // these steps at once.
    const readable = !stored.purged && Date.parse(expiresAt) > gateway.clock.now();
    const open = writes && readable && (state === 'PREVIEW' || state === 'RUNNING');
    // A run leaves failed rows behind in a DONE batch, so retry does not depend on the batch being
    // open. Purge does not look at the expiry either: an ended batch can be purged after its seven
    // days.
    return {
      cancel: open,
      decide: open && state === 'PREVIEW',
      execute: open && countOf(stored, 'PENDING') > 0,
      purge: writes && !stored.purged && (state === 'DONE' || state === 'CANCELLED'),
      retry: writes && readable && state !== 'CANCELLED' && countOf(stored, 'ERROR') > 0,
    };
  }

  // Cancelled rows count in total but not in processed: 10 rows with 4 created and 6 cancelled
  // give 4 of 10. Lists leave the rows out; a single batch is sent with them, masked by rowOf.
  function recordOf(stored: StoredBatch, user: GatewayUser, withRows = false): LeadImportBatch {
    const can = actionsOf(stored, user);
    const [failed, skipped] = [countOf(stored, 'ERROR'), countOf(stored, 'SKIPPED')];
    const succeeded = countOf(stored, 'CREATED', 'LINKED');
    return {
      ...stored.batch,
      canCancel: can.cancel,
      canDecide: can.decide,
      canExecute: can.execute,
      canPurge: can.purge,
      canRetry: can.retry,
      failed,
      processed: failed + skipped + succeeded,
      skipped,
      succeeded,
      total: stored.rows.length,
      ...(withRows && { rows: stored.rows.map(rowOf) }),
    };
  }

  function add(
    user: GatewayUser,
    upload: { name: string; ownerUserId: string; rows: ImportRow[]; uploadKey: string },
  ): StoredBatch {
    // One reading of the clock serves all three times. It is taken before the rows are examined,
    // and runRow later uses createdAt as the line between leads known to that check and newer
    // ones.
    const now = gateway.clock.now();
    const createdAt = new Date(now).toISOString();
    return batches.add({
      batch: {
        createdAt,
        expiresAt: new Date(now + keptFor).toISOString(),
        id: crypto.randomUUID(),
        ownerUserId: upload.ownerUserId,
        state: 'PREVIEW',
        updatedAt: createdAt,
      },
      name: upload.name,
      purged: false,
      rows: check.examine(upload.rows, user),
      tenantId: user.tenantId ?? '',
      uploadedBy: user.id,
      uploadKey: upload.uploadKey,
    });
  }

  /** At most a hundred rows; what fails waits for another attempt. */
  function run(stored: StoredBatch, user: GatewayUser) {
    // Picks up where the last run stopped, since rows that have a result are no longer PENDING.
    const due = stored.rows.filter(({ status }) => status === 'PENDING').slice(0, rowsInARun);
    for (const row of due) row.status = runRow(stored, row, user);
    // Failed rows are not PENDING, so a batch with errors still becomes DONE and waits there for a
    // retry.
    if (countOf(stored, 'PENDING') > 0) stored.batch.state = 'RUNNING';
    else end(stored, user, 'DONE');
    batches.touch(stored);
  }

  function cancel(stored: StoredBatch, user: Actor) {
    // Rows that already have a result keep it, errors included.
    for (const row of stored.rows) if (row.status === 'PENDING') row.status = 'CANCELLED';
    end(stored, user, 'CANCELLED');
    batches.touch(stored);
  }

  function purge(stored: StoredBatch) {
    stored.purged = true;
    // Leads hold their own copies of both values, so emptying them in the rows leaves the leads as
    // they are.
    for (const { fields } of stored.rows) Object.assign(fields, { email: '', mobile: '' });
    batches.touch(stored);
  }

  /** Its owner hears of all its leads at once, and of a retry only when it brought others. */
  function end(stored: StoredBatch, user: Actor, state: 'CANCELLED' | 'DONE') {
    stored.batch.state = state;
    const made = countOf(stored, 'CREATED');
    // After 30 created leads told is 30. A retry that only links leaves it at 30 and nobody is
    // told; one that creates 5 more gives 35, and the message names 35, not 5. A batch without
    // created leads stays silent.
    if (made === (stored.told ?? 0)) return;
    stored.told = made;
    gateway.part(notificationBook).tell(user.id, [stored.batch.ownerUserId], {
      category: 'TASK',
      targetPath: '/sales/leads?status=NEW&owner=SELF',
      title: `${user.name}为您导入了 ${made} 条线索`,
    });
  }

  function runRow(
    { batch, name, tenantId }: StoredBatch,
    row: StoredRow,
    user: GatewayUser,
  ): StoredRow['status'] {
    const { action, fields, id, targetLeadId } = row;
    if (action === 'SKIP') return 'SKIPPED';
    // The row's id serves as submission id, and the time is that of the upload, not of the run.
    // seedBatches reads the same entries to build batches from leads.
    const origin = {
      batchId: batch.id,
      formCode: 'lead-import',
      receivedAt: batch.createdAt,
      sourceName: name,
      submissionId: id,
    };
    if (action === 'CREATE') {
      // The check made at upload may be days old, so it is repeated for newer leads only. With a
      // batch of 10:00, a matching lead of 09:00 was known when the decision was made and does not
      // stop the row; one of 10:30 does. Leads that carry this batch as an origin are left out, so
      // two similar rows can both be created when that was decided. The times are compared as
      // text, which needs the same ISO form on both sides.
      const since = check
        .alike(fields, user)
        .filter(
          ({ lead }) =>
            lead.createdAt >= batch.createdAt &&
            !sources.intake.get(lead.id)?.some(({ batchId }) => batchId === batch.id),
        );
      if (since.length > 0) {
        row.candidates = check.candidatesAmong(since, user);
        row.validation = 'CANDIDATES';
        row.validationMessage = '预检之后已有人创建，本行未重复创建';
        // A retry takes up only errors, so this row stays skipped.
        return 'SKIPPED';
      }
      const { ownerUserId } = batch;
      createIntakeLead(gateway, user, { ...fields, origin, ownerUserId, sourceType: 'IMPORT' });
      return 'CREATED';
    }
    const target = leads.records.get(targetLeadId ?? '');
    // Asked again although it was checked at the decision: the lead may since have gone or passed
    // to somebody else. A lead that is not found matches no tenant and ends as an error too.
    const usable = target?.tenantId === tenantId && leads.actionsOf(target, user).edit;
    if (!usable) {
      row.validationMessage = '所关联的线索当前不能维护';
      return 'ERROR';
    }
    // Removes what an earlier failed attempt left here.
    row.validationMessage = '';
    noteOrigin(gateway, target.lead.id, origin);
    return 'LINKED';
  }

  // Names after the spread win over those of the shelf: callers get the add above, which examines
  // rows, while that one itself calls the add of the shelf.
  return { ...batches, add, cancel, mayRead, purge, recordOf, run };
}

/**
 * Contact values leave only as masks, and of the other fields only the name goes out. Empty values
 * stay empty.
 */
function rowOf({ fields: { email, mobile, name }, ...row }: StoredRow): LeadImportRow {
  return {
    ...row,
    emailMask: email && maskValue(email),
    mobileMask: mobile && maskValue(mobile),
    name,
  };
}

/** Those that leads came from. */
function seedBatches(gateway: Gateway): StoredBatch[] {
  const { leads } = gateway.part(leadBook);
  const batches = new Map<string, StoredBatch>();
  for (const [leadId, entries] of gateway.part(leadSources).intake) {
    // Only the first origin counts, which is the latest, as noteOrigin puts new ones in front.
    const [entry] = entries;
    const stored = leads.get(leadId);
    if (!entry?.batchId || !stored) continue;
    const { batchId: id, receivedAt: createdAt, sourceName, submissionId } = entry;
    const { lead, tenantId } = stored;
    // The first lead found for a batch settles its owner, tenant and times; later ones only add
    // rows.
    const batch = batches.get(id) ?? {
      batch: {
        createdAt,
        expiresAt: new Date(Date.parse(createdAt) + keptFor).toISOString(),
        id,
        ownerUserId: lead.ownerUserId ?? '',
        state: 'DONE' as const,
        updatedAt: createdAt,
      },
      name: sourceName,
      purged: false,
      rows: [],
      tenantId,
      uploadedBy: lead.ownerUserId ?? '',
      uploadKey: seedId('lead-import-upload', batches.size),
    };
    batches.set(id, batch);
    // Numbering starts at 2, as in a file whose first line holds the headers.
    batch.rows.push({
      action: 'CREATE',
      candidates: [],
      fields: sentFieldsOf(stored),
      id: submissionId,
      rowNumber: batch.rows.length + 2,
      status: 'CREATED',
      validation: 'VALID',
      validationMessage: '',
    });
  }
  return [...batches.values()];
}
