/*
 * Holds the state of the overview: the chosen scope, the day, the blocks and whether what is shown
 * has grown old. Granted pages decide the tiles, and the tiles with further grants decide which
 * blocks are read. Every change of scope goes through load, which fixes the day, clears every
 * block and reads the shown ones. Time away or a new day only marks the page as stale; the caller
 * has to call load to read again.
 */
import { computed, onScopeDispose, ref, watch } from 'vue';

import { useIdentityKey } from '@/framework/auth/identity-key';
import { onNewDay } from '@/framework/new-day';
import { useUserStore } from '@/framework/stores';
import type { DataScope } from '@/framework/types';
import { useDataScope } from '@/records/data-scope/use-data-scope';
import { useBlockRead } from '@/records/mobile/detail/use-record-block';
import { usePageTools } from '@/records/use-page-tools';
import { formatAsOfTime, shanghaiToday } from '@/shared/shanghai-time';
import { onMobileSessionRestored } from '@/shell/mobile-shell';
import { useShellSlot } from '@/shell/shell-slot';

import { visibleOverviewTiles } from './overview-figures';
import {
  readApprovals,
  readCustomers,
  readLeadsOfWeek,
  readNewLeads,
  readOpportunities,
  readSchedule,
  readTodos,
  readWorkbench,
} from './overview-reads';
import type { Read } from './overview-reads';
import { overviewScopeOptions } from '../overview-scope';

export type Overview = ReturnType<typeof useOverview>;

const FRESH_MS = 60_000;

/** What each user chose, until the page is loaded anew. */
const rememberedScopes = new Map<string, DataScope>();

/** The blocks of the home page: each is read by itself, all for one scope. */
export function useOverview() {
  const { granted, maintain } = usePageTools('/overview');
  const identity = useIdentityKey('|');
  const user = useUserStore();
  const { departments, tiers } = useDataScope();

  const scopeOptions = computed(() => overviewScopeOptions(tiers.value, departments.value));
  const remembered = rememberedScopes.get(identity.value);
  // A remembered scope counts only while it is still on offer; otherwise the page starts with
  // SELF.
  const scope = ref<DataScope>(
    scopeOptions.value.find(({ value }) => value === remembered)?.value ?? 'SELF',
  );
  const loadedAt = ref(new Date());
  // Follows the last load and not the clock, so that labels and links keep to the day for which
  // the figures were read, even past midnight.
  const today = computed(() => shanghaiToday(loadedAt.value));
  const userId = computed(() => String(user.userInfo?.userId ?? ''));

  // The query is put together when the job runs, so a reload sees the scope and day of that
  // moment.
  const read = <T>(job: Read<T>) =>
    useBlockRead((config) =>
      job({ scope: scope.value, today: today.value, userId: userId.value }, config),
    );
  const blocks = {
    approvals: read(readApprovals),
    customers: read(readCustomers),
    leads: read(readNewLeads),
    leadsWeek: read(readLeadsOfWeek),
    opportunities: read(readOpportunities),
    schedule: read(readSchedule),
    todos: read(readTodos),
    workbench: read(readWorkbench),
  };
  type BlockName = keyof typeof blocks;

  const tiles = computed(() => visibleOverviewTiles(granted));
  const follows = computed(() => granted('/sales/commercial') || granted('/sales/visits'));
  const shown = computed(() => {
    const names: BlockName[] = ['todos'];
    if (granted('/office/approvals')) names.push('approvals');
    if (granted('/office/calendar')) names.push('schedule');
    names.push(...tiles.value.map(({ source }) => source));
    if (granted('/sales/opportunities')) names.push('opportunities');
    if (follows.value) names.push('workbench');
    return new Set(names);
  });
  const shownBlocks = () => [...shown.value].map((name) => blocks[name]);
  const busy = computed(() => shownBlocks().some(({ phase }) => phase.value === 'loading'));
  /** Nothing that the page is for could be read. */
  const lost = computed(() =>
    [...shown.value]
      .filter((name) => name !== 'approvals' && name !== 'schedule')
      .every((name) => {
        // A block without a failure has no kind, so one that was read or is still loading keeps
        // lost false. So does one with an expired session or a missing right.
        const kind = blocks[name].failure.value?.kind;
        return kind !== undefined && kind !== 'session-expired' && kind !== 'forbidden';
      }),
  );

  const choosing = ref(false);
  const stale = ref(false);
  const { active } = useShellSlot();
  const visible = ref(isVisible());
  // Undefined means that the user has not left since the last load.
  let leftAt: number | undefined;

  // load writes loadedAt, stale and leftAt and runs the blocks, so this call must stay below their
  // declarations.
  load();
  // Compares the joined names, since the set is a new object at each computation and would set off
  // a load even with the same blocks in it.
  watch(() => [...shown.value].join(), load);
  watch(scopeOptions, (options) => {
    // Uses apply and not chooseScope, so the fallback does not replace the remembered choice.
    if (!options.some(({ value }) => value === scope.value)) apply('SELF');
  });
  onMobileSessionRestored(() => {
    if (shownBlocks().some(({ failure }) => failure.value?.kind === 'session-expired')) load();
  });

  const noteVisibility = () => (visible.value = isVisible());
  document.addEventListener('visibilitychange', noteVisibility);
  // The document outlives the page, so the listener would otherwise stay behind at each visit.
  onScopeDispose(() => document.removeEventListener('visibilitychange', noteVisibility));
  watch(active, (shows) => {
    if (!shows) choosing.value = false;
  });
  // Hiding the browser tab and leaving the shell slot count alike; judgeAge runs only when the
  // combined answer changes.
  watch(() => active.value && visible.value, judgeAge);
  onNewDay(() => (stale.value = true));

  return {
    asOf,
    blocks,
    busy,
    chooseScope,
    choosing,
    departments,
    follows,
    granted,
    load,
    lost,
    maintain,
    scope,
    scopeOptions,
    shown,
    stale,
    tiles,
    today,
    user,
    userId,
  };

  function load() {
    loadedAt.value = new Date();
    stale.value = false;
    leftAt = undefined;
    // Blocks that are not shown are cleared as well, so that none keeps figures of an earlier
    // scope. loadedAt is set above because the reads take their day from it.
    for (const [name, block] of Object.entries(blocks)) {
      block.clear();
      if (shown.value.has(name as BlockName)) void block.reload();
    }
  }

  function chooseScope(chosen: DataScope) {
    choosing.value = false;
    // Choosing the present scope again just closes the choice and reads nothing.
    if (chosen === scope.value) return;
    rememberedScopes.set(identity.value, chosen);
    apply(chosen);
  }

  function apply(chosen: DataScope) {
    choosing.value = false;
    scope.value = chosen;
    load();
  }

  /** The time of a block's figures; until they are there, that of the page. */
  function asOf(block: { data: { value: { at: string } | undefined } }): string {
    return formatAsOfTime(block.data.value?.at ?? loadedAt.value, loadedAt.value);
  }

  /** Nothing is read anew by itself while the user looks at it. */
  function judgeAge(seen: boolean) {
    // Back after 59 seconds leaves the page as it is; after 61 seconds it is marked stale.
    if (!seen) leftAt = Date.now();
    else if (leftAt !== undefined && Date.now() - leftAt > FRESH_MS) stale.value = true;
  }
}

const isVisible = () => document.visibilityState !== 'hidden';
