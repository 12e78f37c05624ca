/*
 * Decides which figures a user sees and builds the link from each figure to its list. The page
 * checks passed in by the caller choose the tiles; a tile's key then selects the path and
 * conditions of the link, to which scope, time and value are added. Those conditions have to agree
 * with the ones under which the figure was counted, or the list shows other records than the
 * number promises.
 */
import type { DataScope } from '@/framework/types';
import { toServerDataScope } from '@/framework/auth/data-scope-tiers';
import { buildSalesListEntry, PIPELINE_STATUS } from '@/records/sales/list-entry';
import type { SalesListEntryTarget } from '@/records/sales/list-entry';
import { startOfWeek } from '@/shared/date-range';

import type { SummaryStage } from '../opportunity-summary';

type TileKey =
  'customers-active' | 'leads-new' | 'leads-week' | 'opportunities-pipeline' | 'opportunities-won';

/** A figure with the list behind it. */
export interface OverviewTile {
  key: TileKey;
  label: string;
  path: string;
  /** The block of data that it is taken from. */
  source: 'customers' | 'leads' | 'leadsWeek' | 'opportunities';
}

/**
 * Limits how many fallback tiles are added; the regular ones are not cut.
 */
const MOST_TILES = 4;

const OVERVIEW_TILES: readonly OverviewTile[] = [
  { key: 'leads-new', label: '待跟进线索', path: '/sales/leads', source: 'leads' },
  { key: 'customers-active', label: '合作中客户', path: '/sales/customers', source: 'customers' },
  {
    key: 'opportunities-pipeline',
    label: '进行中商机（元）',
    path: '/sales/opportunities',
    source: 'opportunities',
  },
  {
    key: 'opportunities-won',
    label: '已赢单商机',
    path: '/sales/opportunities',
    source: 'opportunities',
  },
];

/** For users to whom not all of the others are open. */
const OVERVIEW_FALLBACK_TILES: readonly OverviewTile[] = [
  { key: 'leads-week', label: '本周新线索', path: '/sales/leads', source: 'leadsWeek' },
];

/**
 * Regular tiles keep their order and fallbacks fill what is left: with customers closed three
 * remain, so 4 - 3 lets one in. The regular table must not outgrow MOST_TILES, since a negative
 * end makes slice count from the back.
 */
export function visibleOverviewTiles(opens: (path: string) => boolean): OverviewTile[] {
  const shown = (tiles: readonly OverviewTile[]) => tiles.filter(({ path }) => opens(path));
  const own = shown(OVERVIEW_TILES);
  return [...own, ...shown(OVERVIEW_FALLBACK_TILES).slice(0, MOST_TILES - own.length)];
}

/** From Monday to the day itself. */
export function weekSoFar(day: string): { from: string; to: string } {
  // The count of the week's leads and the link behind it both take their range from here, so they
  // cover the same days.
  return { from: startOfWeek(day), to: day };
}

/** The list on the records that the figure counted. */
export function tileLocation(
  key: TileKey,
  scope: DataScope,
  { asOf, today, value }: { asOf?: string; today: string; value?: number },
) {
  return buildSalesListEntry({
    ...tileTarget(key, today),
    scope: toServerDataScope(scope),
    source: { asOf, metric: key, value },
  });
}

/**
 * Passes on no value, unlike a tile's link; the stage itself serves as the status.
 */
export function stageLocation(stage: SummaryStage['stage'], scope: DataScope, asOf?: string) {
  return buildSalesListEntry({
    path: '/sales/opportunities',
    scope: toServerDataScope(scope),
    source: { asOf, metric: 'opportunities-stage' },
    status: stage,
  });
}

function tileTarget(
  key: TileKey,
  today: string,
): Pick<SalesListEntryTarget, 'created' | 'path' | 'status'> {
  // There is no default case: with strict null checks, a new key without a case of its own then
  // fails to compile instead of yielding undefined.
  switch (key) {
    case 'customers-active':
      return { path: '/sales/customers', status: 'ACTIVE' };
    case 'leads-new':
      return { path: '/sales/leads', status: 'NEW' };
    case 'leads-week':
      return { created: weekSoFar(today), path: '/sales/leads' };
    case 'opportunities-pipeline':
      return { path: '/sales/opportunities', status: PIPELINE_STATUS };
    case 'opportunities-won':
      return { path: '/sales/opportunities', status: 'WON' };
  }
}
