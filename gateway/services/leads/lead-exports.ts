/*
 * Prepares lead exports in two steps. The POST checks the purpose, picks leads by id or by list
 * query, and keeps them in memory with their versions under a random id. The file route accepts
 * that id from the same user only, compares access and versions again, and then builds the rows
 * from the live records. The download, not the request, is what goes into the governance audit.
 */
import type {
  AcquisitionFileFormat,
  LeadFileCapabilities,
} from '../../../src/api/sales/lead-files';
import { MOST_EXPORTED_LEADS } from '../../../src/api/sales/lead-rules';
import type { LeadRecordQuery } from '../../../src/api/sales/leads';
import { lookupCrmEnum, recordLifecycleEntry } from '../../../src/shared/crm-enum';
import { formatShanghaiDateTime } from '../../../src/shared/shanghai-time';
import { checkedReason } from '../../core/checked-reason';
import { conflict, forbidden, invalid, notFound } from '../../core/error';
import { maskValue } from '../../core/mask';
import { spreadsheetOf } from '../../core/spreadsheet';
import type { Gateway } from '../../core/types';
import { governanceAudit } from '../configuration/governance-audit';
import type { StoredLead } from './lead-book';
import { leadBook } from './lead-book';
import { matchesLeadQuery } from './lead-query';

interface LeadExport {
  /** The leads with the versions that were asked for. */
  leads: Map<StoredLead, string>;
  purpose: string;
  userId: string;
}

const root = '/crm-api/v1/lead-exports';
const exporters = { buttons: ['CRM_LEAD_EXPORT'] };

/** All that a file may hold. */
const columns: Record<string, (stored: StoredLead, ownerName: string) => string> = {
  // Headers come from the keys of this object and cells from its values, so their order here is
  // the column order of the file. Contact values leave through maskValue only; an empty one stays
  // an empty cell.
  线索名称: ({ lead }) => lead.name,
  企业名称: ({ control }) => control.companyName ?? '',
  '手机号（脱敏）': ({ contactValues: { mobile } }) => mobile && maskValue(mobile),
  '邮箱（脱敏）': ({ contactValues: { email } }) => email && maskValue(email),
  来源: ({ lead }) => lookupCrmEnum('leadSource', lead.sourceType).label,
  业务状态: ({ lead }) => lookupCrmEnum('leadStatus', lead.status).label,
  管理状态: ({ control }) => recordLifecycleEntry(control).label,
  负责人: (_, ownerName) => ownerName,
  建立时间: ({ lead }) => formatShanghaiDateTime(lead.createdAt),
};

/**
 * Joins both timestamps because contact values are versioned apart from the lead: a change to
 * either one makes the string differ.
 */
const versionOf = ({ contactValues, lead }: StoredLead) =>
  `${lead.updatedAt} ${contactValues.updatedAt}`;

/** Masked files of leads; whatever changed since the request is not handed out. */
export function registerLeadExports(gateway: Gateway): void {
  const audit = gateway.part(governanceAudit);
  const book = gateway.part(leadBook);
  const exports = new Map<string, LeadExport>();

  gateway.get<never, LeadFileCapabilities>('/crm-api/v1/lead-file-capabilities', ({ user }) => ({
    canExport: user.pages['/sales/leads']?.includes('CRM_LEAD_EXPORT') ?? false,
    canImport: user.pages['/sales/lead-imports']?.includes('CRM_LEAD_IMPORT') ?? false,
  }));

  gateway.post<{ ids: string[]; purpose: string; query: LeadRecordQuery }, { id: string }>(
    root,
    ({ body, query, tenantId, user }) => {
      const purpose = checkedReason(body.purpose);
      const conditions = new URLSearchParams(
        Object.entries(body.query).map(([key, value]) => [key, String(value)]),
      );
      // Set after the body's conditions are copied, so the scope in the request URL replaces a
      // dataScope sent inside body.query.
      conditions.set('dataScope', query.get('dataScope') ?? '');
      const chosen = new Set(body.ids);
      // Ids, when given, win over the query. inRange is asked for rather than canRead, so a lead
      // that is merely shared with the user does not get through.
      const found = book
        .ofTenant(tenantId)
        .filter((stored) => book.accessOf(stored, user).inRange)
        .filter((stored) =>
          chosen.size > 0
            ? chosen.has(stored.lead.id)
            : matchesLeadQuery(stored, conditions, user, gateway.users),
        );
      // The set has dropped duplicate ids, so a shortfall means that some id was unknown or out of
      // range. With 3 ids chosen and 2 found, the whole request is refused instead of exporting
      // the 2.
      if (found.length < chosen.size) throw forbidden('选中的线索中有您不能导出的记录。');
      if (found.length === 0) throw invalid({}, '当前查询没有可导出的线索。');
      if (found.length > MOST_EXPORTED_LEADS) {
        throw invalid({}, `最多导出${MOST_EXPORTED_LEADS}条线索，请缩小查询范围。`);
      }
      const id = crypto.randomUUID();
      const leads = new Map(found.map((stored) => [stored, versionOf(stored)]));
      // The entry stays after a download, so the same file can be fetched again for as long as the
      // versions hold.
      exports.set(id, { leads, purpose, userId: user.id });
      return { id };
    },
    exporters,
  );

  gateway.get<never, Response>(
    `${root}/:id/file`,
    ({ params, query, user }) => {
      const asked = exports.get(params.id ?? '');
      // An unknown id and another user's export get the same answer, so the reply does not tell
      // whether the id exists.
      if (asked?.userId !== user.id) throw notFound();
      const unchanged = [...asked.leads].every(
        ([stored, version]) => book.accessOf(stored, user).inRange && versionOf(stored) === version,
      );
      if (!unchanged) throw conflict('线索资料或归属在导出期间有变化，请重新导出。');
      const format: AcquisitionFileFormat = query.get('format') === 'csv' ? 'csv' : 'xlsx';
      const rows = [...asked.leads.keys()].map((stored) => {
        const owner = gateway.users.find(({ id }) => id === stored.lead.ownerUserId);
        return Object.values(columns).map((read) => read(stored, owner?.name ?? '未分配'));
      });
      const entry = { action_type: 'LEAD_EXPORT_DOWNLOAD', entity_kind: '线索' };
      audit.note(user, { ...entry, reason: asked.purpose }, rows.length);
      return spreadsheetOf([Object.keys(columns), ...rows], format);
    },
    exporters,
  );
}
