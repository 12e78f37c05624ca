/*
 * Registers the routes that move an opportunity to another stage and those that show what such a
 * move needs: the tenant's gates, usable files, approved contracts, past changes and their
 * evidence. The move runs through all its checks before the book changes anything, then tells of
 * the change if the opportunity has ended. The files and contracts offered to the client come from
 * the same helpers that check the ones sent back, so both sides go by the same rules.
 */
import { validateStageChange } from '../../../src/api/sales/opportunity-rules';
import {
  managesStageGates,
  STAGE_FILE_SLOT_LABELS,
  validateStageEvidence,
} from '../../../src/api/sales/stage-gate-rules';
import type {
  ApprovedContract,
  RecordedStageEvidence,
  StageChange,
  StageFile,
  StageFileSlot,
  StageGates,
  StageGateSettings,
  StageHistoryEntry,
} from '../../../src/api/sales/stage-gates';
import { conflict, expectVersion, forbidden, invalid } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { followUpBook } from '../follow-ups';
import { tellOfChange } from '../owner-news';
import { fileBook } from '../record-files/file-book';
import { tradeBook } from '../trade/trade-book';
import { isOpen, opportunityBook, type StoredOpportunity } from './opportunity-book';

const api = '/crm-api/v1';
const writers = { buttons: ['CRM_OPPORTUNITY_WRITE'] };

/**
 * The order of the label table decides which slot is named first when several files are gone.
 */
const slots = Object.keys(STAGE_FILE_SLOT_LABELS) as StageFileSlot[];

/** What each tenant asks for before an opportunity enters a stage. */
function stageGateBook() {
  const settings = new Map<string, StageGateSettings>();
  // Used by each tenant that has saved nothing yet. The object is shared, so it must not be
  // altered in place; the route that saves builds a new one.
  const strict: StageGateSettings = {
    requireApprovedContract: true,
    requireDemandAttachment: true,
    requireDemandDetails: true,
    requireNegotiationDetails: true,
    requireQuotationAttachment: true,
    requireRevisedQuotation: true,
    requireSolutionAttachment: true,
    version: 1,
  };
  return {
    of: ({ tenantId }: GatewayUser) => settings.get(tenantId ?? '') ?? strict,
    save: ({ tenantId }: GatewayUser, next: StageGateSettings) =>
      void settings.set(tenantId ?? '', next),
  };
}

export function registerStageChanges(gateway: Gateway): void {
  const book = gateway.part(opportunityBook);
  const gates = gateway.part(stageGateBook);
  const files = gateway.part(fileBook);
  const followUps = gateway.part(followUpBook);
  const trade = gateway.part(tradeBook);

  gateway.get<never, StageGateSettings>(`${api}/opportunity-stage-gates`, ({ user }) =>
    gates.of(user),
  );

  gateway.put<StageGates & { expectedVersion: number }, StageGateSettings>(
    `${api}/opportunity-stage-gates`,
    ({ body, user }) => {
      if (!managesStageGates(user.roles.map(({ code }) => code))) throw forbidden();
      // The version is taken out so that only gates are left to go through. Keys in the body that
      // are not gates are ignored, and a gate that is missing or not exactly true is switched off.
      const { version, ...stored } = gates.of(user);
      expectVersion(version, body.expectedVersion);
      const named = Object.keys(stored) as (keyof StageGates)[];
      const changed = Object.fromEntries(named.map((gate) => [gate, body[gate] === true]));
      // The first save of a tenant has to expect version 1 and stores version 2; a second save
      // still expecting 1 then no longer matches.
      const next = { ...stored, ...changed, version: version + 1 };
      gates.save(user, next);
      return next;
    },
    writers,
  );

  /** Attachments of the opportunity, its customer and their follow-ups, by where they are from. */
  function stageFilesOf({ customerId, id }: StoredOpportunity, user: GatewayUser): StageFile[] {
    const filesOf = (entity: 'CUSTOMER' | 'FOLLOWUP' | 'OPPORTUNITY', recordId: string) =>
      files.shelf(entity, recordId).files.filter(({ state }) => state === 'ACTIVE');
    // Files of deleted follow-ups are left out, and those of a follow-up not open to the team are
    // kept only for its owner or an administrator. Two users can therefore be offered different
    // files for one opportunity.
    const talksOf = (subjectType: 'CUSTOMER' | 'OPPORTUNITY', subjectId: string) =>
      followUps
        .timelineOf({ subjectId, subjectType })
        .filter(
          ({ deletedAt, ownerUserId, visibility }) =>
            !deletedAt &&
            (visibility === 'TEAM' || ownerUserId === user.id || isAdministrator(user)),
        )
        .flatMap((record) => filesOf('FOLLOWUP', record.id));
    // The order here is the order in which the files are listed; the label tells the user where
    // each is from.
    const sources = [
      ['商机业务附件', filesOf('OPPORTUNITY', id)],
      ['商机跟进附件', talksOf('OPPORTUNITY', id)],
      ['客户业务附件', filesOf('CUSTOMER', customerId)],
      ['客户跟进附件', talksOf('CUSTOMER', customerId)],
    ] as const;
    return sources.flatMap(([sourceLabel, found]) =>
      found.map(({ filename, id: fileId }) => ({ filename, id: fileId, sourceLabel })),
    );
  }

  const contractsOf = ({ id }: StoredOpportunity): ApprovedContract[] =>
    trade.approvedContractsOf(id).map(({ fields, id: contractId }) => ({
      id: contractId,
      name: fields.name,
      number: fields.number,
    }));

  gateway.post<StageChange>(
    `${api}/opportunities/:id/stage`,
    ({ body, params, user }) => {
      const stored = book.readable(params.id, user);
      // Compared before the rights to edit, so someone whose opportunity was closed meanwhile
      // hears that the stage has changed, not that it can no longer be maintained.
      if (stored.stage !== body.expectedStage) throw conflict('商机阶段已变化，请刷新后重试。');
      book.editable(stored.id, user);
      expectVersion(stored.updatedAt, body.expectedUpdatedAt);
      // The rules get the record as this user sees it, with the stages open to them already worked
      // out.
      const refusal = validateStageChange(book.recordOf(stored, user), body.stage, body.reason);
      if (refusal) throw invalid({ reason: refusal });
      const { evidence } = body;
      const faults = validateStageEvidence(body.stage, evidence, gates.of(user));
      if (Object.keys(faults).length > 0) throw invalid(faults);
      // The files are gathered anew, so one removed since it was picked, or an id from an
      // unrelated record, is refused. Empty slots are passed over; whether one may be empty is
      // left to the gates above.
      const known = new Set(stageFilesOf(stored, user).map(({ id }) => id));
      const lost = slots.find((slot) => evidence[slot] && !known.has(evidence[slot]));
      if (lost) throw invalid({ [lost]: `${STAGE_FILE_SLOT_LABELS[lost]}已不可用，请重新选择。` });
      const contract = evidence.approvedContractId;
      // A contract that is sent has to be among the approved ones of this very opportunity,
      // whatever the target stage.
      if (contract && !contractsOf(stored).some(({ id }) => id === contract)) {
        throw invalid({ approvedContractId: '请选择当前商机已审批的合同。' });
      }
      // The first step that changes anything, so each refusal above leaves the opportunity as it
      // was.
      book.changeStage(stored, user, body);
      const { id, name, ownerUserId } = stored;
      // The stage is read after the change. Moves between open stages send no news from here.
      if (!isOpen(stored)) {
        tellOfChange(gateway, user, {
          done: stored.stage === 'WON' ? '标为赢单' : '标为失单',
          name,
          noun: '商机',
          ownerUserId,
          targetPath: `/sales/opportunities?entityId=${id}`,
        });
      }
      return book.recordOf(stored, user).opportunity;
    },
    writers,
  );

  gateway.get<never, StageHistoryEntry[]>(
    `${api}/opportunities/:id/stage-history`,
    ({ params, user }) => book.readable(params.id, user).history,
  );

  gateway.get<never, RecordedStageEvidence[]>(
    `${api}/opportunities/:id/stage-evidence`,
    ({ params, user }) => book.readable(params.id, user).evidence,
  );

  gateway.get<never, ApprovedContract[]>(
    `${api}/opportunities/:id/approved-contracts`,
    ({ params, user }) => contractsOf(book.readable(params.id, user)),
  );

  gateway.get<never, StageFile[]>(`${api}/opportunities/:id/stage-files`, ({ params, user }) =>
    stageFilesOf(book.readable(params.id, user), user),
  );
}
