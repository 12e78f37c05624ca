/*
 * Adds the route that stores a retrospective for one observation window. The caller chooses the
 * window and writes the texts, while the counts and the known cost come from funnelOf at the
 * moment of the request. They are copied into the record, so it keeps those figures when later
 * leads or visits change the funnel.
 */
import type { CohortRetrospective } from '../../../src/api/agent/new-media/distribution';
import { FUNNEL_WINDOWS } from '../../../src/api/agent/new-media/funnels';
import type { RetrospectiveWrite } from '../../../src/api/agent/new-media/retrospectives';
import { invalid } from '../../core/error';
import type { Gateway } from '../../core/types';
import { funnelOf } from './funnels';
import { mediaRoot, mediaWriters } from './media-access';
import { mediaBook } from './media-book';

/** What a window came to, kept with what the next one changes */
export function registerRetrospectives(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<RetrospectiveWrite, CohortRetrospective>(
    `${mediaRoot}/retrospectives`,
    ({ body, tenantId }) => {
      const desk = book.deskOf(tenantId);
      // Looked up rather than compared, so that the value is narrowed to one of the windows for
      // funnelOf and the record.
      const windowDays = FUNNEL_WINDOWS.find((days) => days === body.windowDays);
      if (!windowDays) throw invalid({ windowDays: '观察窗口须为 14、30 或 60 天。' });
      // Spaces alone do not count as an answer, though the text is stored untrimmed.
      if (!body.singleVariableChange.trim()) {
        throw invalid({ singleVariableChange: '请填写下一轮要调整的单一变量。' });
      }
      const funnel = funnelOf(desk, windowDays, gateway.clock.now());
      const retrospective: CohortRetrospective = {
        attendedDemosCount: funnel.attendedDemosCount,
        bookingsCount: funnel.bookingsCount,
        closedDealsCount: funnel.closedDealsCount,
        cohortTitle: body.cohortTitle ?? `${windowDays}天观察窗口获客复盘`,
        createdVia: body.createdVia,
        id: crypto.randomUUID(),
        knownTotalCostYuan: funnel.knownCostYuan,
        missingCostItems: body.missingCostItems ?? null,
        singleVariableChange: body.singleVariableChange,
        summaryMarkdown: body.summaryMarkdown ?? null,
        validLeads: funnel.validLeads,
        validVisits: funnel.validVisits,
        windowDays,
      };
      // Put in front, so the list runs from newest to oldest.
      desk.retrospectives.unshift(retrospective);
      return retrospective;
    },
    mediaWriters,
  );
}
