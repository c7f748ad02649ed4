/** Cache invalidation: which of the server's responses are stale after which change. */
import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { cacheKeys, listKeys } from '../cacheKeys';
import { executionQueryKeys } from '../executions/executionQueries';
import { waitForResultOrAbort } from '../widgets/loading/waitForResultOrAbort';

const { report, timeline, review, media } = executionQueryKeys;

export type ChangeKind =
  /** An execution was planned, started, filled, reviewed, reassigned or cancelled. */
  | 'execution'
  /** Another user has changed an execution, or may have. */
  | 'executionElsewhere'
  /** The phone has sent work to the server, or has discarded some. */
  | 'phoneWork'
  /** The worker refreshes the routine to see other users' changes, without having changed anything. */
  | 'routine'
  | 'target'
  | 'targetFiles'
  | 'classification'
  /** A review was commented, decided or given to another reviewer. */
  | 'review'
  | 'reviewReason'
  /** A form's settings or questions have changed, or it was created or removed. */
  | 'form'
  | 'formCategory'
  | 'formAutomation'
  /** Who may execute a form has changed. */
  | 'formVisibility'
  /** A user's data in the Portal has changed, or whether they may work there. */
  | 'user'
  /** A team's place in the hierarchy has changed, or its members. */
  | 'team'
  /** The permissions of a profile have changed, or who has it. */
  | 'profile'
  /** A user's data or role on the platform has changed. */
  | 'identity'
  /** A Portal has changed, or who gives support in it. */
  | 'portal'
  | 'securityPolicy'
  /** A user was signed out. */
  | 'session'
  | 'resource';

/** Changes that affect every list with names of users. Most such lists also show their teams. */
const USER_CHANGES: ChangeKind[] = ['user', 'identity', 'team'];
const PERMISSION_CHANGES: ChangeKind[] = [...USER_CHANGES, 'profile'];
/** Changes that affect lists of targets. Finishing an execution may change its target through an automation. */
const TARGET_CHANGES: ChangeKind[] = ['target', 'classification', 'execution'];
/**
 * Changes that affect lists of executions: these show the names of form, target and users, and may be removed with
 * them.
 */
const EXECUTION_CHANGES: ChangeKind[] = [
  'execution',
  'executionElsewhere',
  'form',
  'target',
  ...USER_CHANGES,
];

/** The changes after which each list is stale. */
const STALE_AFTER: Record<keyof typeof listKeys, ChangeKind[] | 'everything'> = {
  executions: EXECUTION_CHANGES,
  executionScopes: PERMISSION_CHANGES,
  targetExecutions: [...EXECUTION_CHANGES, 'phoneWork'],
  executionReports: ['phoneWork'],
  // polling finds all other changes, but stops when the execution has ended
  executionTimelines: ['phoneWork'],
  planningChoices: ['form', 'formVisibility', 'target', 'classification', ...PERMISSION_CHANGES],

  routine: [...EXECUTION_CHANGES, 'phoneWork', 'routine'],
  routineReviews: [...EXECUTION_CHANGES, 'review', 'routine'],
  routineScope: [...PERMISSION_CHANGES, 'routine'],
  routineWorkIndex: [...EXECUTION_CHANGES, 'phoneWork'],

  targets: [...TARGET_CHANGES, ...USER_CHANGES],
  target: [...TARGET_CHANGES, ...USER_CHANGES],
  targetFilterOptions: [...TARGET_CHANGES, ...USER_CHANGES],
  targetPeople: PERMISSION_CHANGES,
  classifications: TARGET_CHANGES,

  reviews: [...EXECUTION_CHANGES, 'review'],
  reviewReasons: ['reviewReason'],

  forms: ['form', 'formCategory', 'formVisibility', 'execution'],
  formCategories: ['formCategory'],
  formPeople: PERMISSION_CHANGES,
  automationOptions: ['form', 'formAutomation', 'formVisibility', 'classification', ...PERMISSION_CHANGES],
  formChains: ['form', 'formAutomation', 'classification', ...USER_CHANGES],
  processes: ['form', 'formAutomation'],
  formUses: ['form', 'formAutomation'],

  users: USER_CHANGES,
  teams: [...PERMISSION_CHANGES, 'target'],
  profiles: PERMISSION_CHANGES,
  identities: [...PERMISSION_CHANGES, 'portal'],
  platform: ['portal', ...USER_CHANGES],
  ownPortals: ['portal', 'identity'],
  portalSessions: [...USER_CHANGES, 'session'],
  ownSessions: ['session'],

  passwordRequirements: ['securityPolicy'],
  operationalFigures: EXECUTION_CHANGES,
  events: 'everything',
  resources: ['resource'],
};

interface RecordQueries {
  /** Queries that are refetched at once if they are on screen, otherwise when they are next needed. */
  now?: (id: string) => QueryKey[];
  /** Queries that are refetched when their screen is next opened: on an open one, new data would disturb the user. */
  later?: (id: string) => QueryKey[];
}

/** Queries that show only the changed record. */
const RECORD_QUERIES: Partial<Record<ChangeKind, RecordQueries>> = {
  execution: { later: (id) => [report(id), timeline(id), review(id)] },
  executionElsewhere: { now: (id) => [report(id), review(id), media(id)] },
  target: { now: (id) => [cacheKeys.targetTimeline(id)] },
  targetFiles: { now: (id) => [cacheKeys.targetFiles(id), cacheKeys.targetTimeline(id)] },
  review: { now: (id) => [cacheKeys.review(id)] },
  form: { now: (id) => [cacheKeys.formStructure(id)] },
  formAutomation: { now: (id) => [cacheKeys.formAutomation(id)] },
  formVisibility: { now: (id) => [cacheKeys.formVisibility(id), cacheKeys.formStructure(id)] },
};

/** Milliseconds that a dialog may stay open after its work, so that the list behind it is up to date when it closes. */
const MAX_WAIT = 8000;

/**
 * Refetches stale data after a change of the records `ids`, also if its response was lost. Waits until the new data has
 * loaded, but at most `MAX_WAIT`. With `throwOnError`, it waits for all data, and rejects if some can't be loaded.
 */
export async function invalidateQueriesAfterChange(
  cache: QueryClient,
  change: ChangeKind,
  ids: string[] = [],
  throwOnError = false,
) {
  const { now, later } = RECORD_QUERIES[change] ?? {};
  for (const queryKey of ids.flatMap((id) => later?.(id) ?? [])) {
    cache.invalidateQueries({ queryKey, exact: true, refetchType: 'none' });
  }
  const invalidation = Promise.all(
    [...findStaleLists(change), ...ids.flatMap((id) => now?.(id) ?? [])].map((queryKey) => {
      cancelInitialFetches(cache, queryKey);
      return cache.invalidateQueries({ queryKey }, { throwOnError });
    }),
  );
  await (throwOnError ? invalidation : waitForResultOrAbort(invalidation, AbortSignal.timeout(MAX_WAIT)));
}

function findStaleLists(change: ChangeKind): QueryKey[] {
  const names = Object.keys(listKeys) as (keyof typeof listKeys)[];
  return names
    .filter((name) =>
      STALE_AFTER[name] === 'everything' ? change !== 'routine' : STALE_AFTER[name].includes(change),
    )
    .map((name) => listKeys[name]);
}

/**
 * Cancels lists that are loading for the first time: their responses may be from before the change, but would count as
 * new. Callers that wait for them get the next response.
 */
function cancelInitialFetches(cache: QueryClient, queryKey: QueryKey) {
  for (const query of cache.getQueryCache().findAll({ queryKey, type: 'active', fetchStatus: 'fetching' })) {
    if (query.state.data === undefined) query.cancel({ silent: true });
  }
}
