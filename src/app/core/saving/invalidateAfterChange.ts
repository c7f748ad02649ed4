/** What a change renews: who has changed what, and which of the server's responses show it. */
import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { cacheKeys, listKeys } from '../cacheKeys';
import { executionQueryKeys } from '../executions/executionQueries';
import { untilAborted } from '../widgets/loading/untilAborted';

const { report, timeline, review, media } = executionQueryKeys;

export type ChangeKind =
  /** Planned, started, filled, reviewed, given to somebody else or cancelled. */
  | 'execution'
  /** Somebody else has taken the next step, or may have. */
  | 'executionElsewhere'
  /** The phone has brought work, or has given some up. */
  | 'phoneWork'
  /** Nothing has changed here: the worker wants to see what may have happened elsewhere. */
  | 'routine'
  | 'target'
  | 'targetFiles'
  | 'classification'
  /** Noted on, decided, or given to another reviewer. */
  | 'review'
  | 'reviewReason'
  /** Its settings, what it asks, or whether it is there at all. */
  | 'form'
  | 'formCategory'
  | 'formAutomation'
  /** Who may execute it. */
  | 'formVisibility'
  /** Who somebody is in the Portal, or whether they may work there. */
  | 'user'
  /** Where it stands in the tree, or who stands in it. */
  | 'team'
  /** What it grants, or to whom. */
  | 'profile'
  /** Who somebody is on the platform, or what they may do there. */
  | 'identity'
  /** A Portal itself, or who gives support in it. */
  | 'portal'
  | 'securityPolicy'
  /** Somebody was signed out. */
  | 'session'
  | 'resource';

/** Whatever names people tells who they are, and mostly their team. */
const PEOPLE: ChangeKind[] = ['user', 'identity', 'team'];
const ALLOWED_PEOPLE: ChangeKind[] = [...PEOPLE, 'profile'];
/** The automation of a finished execution may change its target, too. */
const TARGETS: ChangeKind[] = ['target', 'classification', 'execution'];
/** An execution is shown with the names of its form, its target and its people, and may go with any of them. */
const EXECUTIONS: ChangeKind[] = ['execution', 'executionElsewhere', 'form', 'target', ...PEOPLE];

/** What each list tells of. A change of any of that makes it old. */
const TOLD: Record<keyof typeof listKeys, ChangeKind[] | 'everything'> = {
  executions: EXECUTIONS,
  executionScopes: ALLOWED_PEOPLE,
  targetExecutions: [...EXECUTIONS, 'phoneWork'],
  executionReports: ['phoneWork'],
  // an open result learns by its history what else has changed, and no longer looks at that once it has ended
  executionTimelines: ['phoneWork'],
  planningChoices: ['form', 'formVisibility', 'target', 'classification', ...ALLOWED_PEOPLE],

  routine: [...EXECUTIONS, 'phoneWork', 'routine'],
  routineReviews: [...EXECUTIONS, 'review', 'routine'],
  routineScope: [...ALLOWED_PEOPLE, 'routine'],
  routineWorkIndex: [...EXECUTIONS, 'phoneWork'],

  targets: [...TARGETS, ...PEOPLE],
  target: [...TARGETS, ...PEOPLE],
  targetFilterOptions: [...TARGETS, ...PEOPLE],
  targetPeople: ALLOWED_PEOPLE,
  classifications: TARGETS,

  reviews: [...EXECUTIONS, 'review'],
  reviewReasons: ['reviewReason'],

  forms: ['form', 'formCategory', 'formVisibility', 'execution'],
  formCategories: ['formCategory'],
  formPeople: ALLOWED_PEOPLE,
  automationOptions: ['form', 'formAutomation', 'formVisibility', 'classification', ...ALLOWED_PEOPLE],
  formChains: ['form', 'formAutomation', 'classification', ...PEOPLE],
  processes: ['form', 'formAutomation'],
  formUses: ['form', 'formAutomation'],

  users: PEOPLE,
  teams: [...ALLOWED_PEOPLE, 'target'],
  profiles: ALLOWED_PEOPLE,
  identities: [...ALLOWED_PEOPLE, 'portal'],
  platform: ['portal', ...PEOPLE],
  ownPortals: ['portal', 'identity'],
  portalSessions: [...PEOPLE, 'session'],
  ownSessions: ['session'],

  passwordRequirements: ['securityPolicy'],
  operationalFigures: EXECUTIONS,
  events: 'everything',
  resources: ['resource'],
};

interface RecordQueries {
  /** Read again at once where they are on the screen, else when they are next asked for. */
  now?: (id: string) => QueryKey[];
  /** Read again only when their screens are next opened: on an open one somebody is at work. */
  later?: (id: string) => QueryKey[];
}

/** What tells of the changed record alone. */
const TOLD_OF_ONE: Partial<Record<ChangeKind, RecordQueries>> = {
  execution: { later: (id) => [report(id), timeline(id), review(id)] },
  executionElsewhere: { now: (id) => [report(id), review(id), media(id)] },
  target: { now: (id) => [cacheKeys.targetTimeline(id)] },
  targetFiles: { now: (id) => [cacheKeys.targetFiles(id), cacheKeys.targetTimeline(id)] },
  review: { now: (id) => [cacheKeys.review(id)] },
  form: { now: (id) => [cacheKeys.formStructure(id)] },
  formAutomation: { now: (id) => [cacheKeys.formAutomation(id)] },
  formVisibility: { now: (id) => [cacheKeys.formVisibility(id), cacheKeys.formStructure(id)] },
};

/** In milliseconds. So long a dialog that has done its work stays, for the new rows to be there when it closes. */
const PATIENCE = 8000;

/**
 * To be called once a change has been accepted, or may have been; `ids` are those of the changed records. Whoever
 * waits for it mostly finds the new responses there; on a weak line they come later, and nobody is kept for them. Only
 * those who ask for that wait for all of them, and hear of one that can't be read.
 */
export async function invalidateAfterChange(
  cache: QueryClient,
  change: ChangeKind,
  ids: string[] = [],
  throwOnError = false,
) {
  const { now, later } = TOLD_OF_ONE[change] ?? {};
  for (const queryKey of ids.flatMap((id) => later?.(id) ?? [])) {
    cache.invalidateQueries({ queryKey, exact: true, refetchType: 'none' });
  }
  const invalidation = Promise.all(
    [...listsTelling(change), ...ids.flatMap((id) => now?.(id) ?? [])].map((queryKey) => {
      dropFirstResponses(cache, queryKey);
      return cache.invalidateQueries({ queryKey }, { throwOnError });
    }),
  );
  await (throwOnError ? invalidation : untilAborted(invalidation, AbortSignal.timeout(PATIENCE)));
}

function listsTelling(change: ChangeKind): QueryKey[] {
  const names = Object.keys(listKeys) as (keyof typeof listKeys)[];
  return names
    .filter((name) => (TOLD[name] === 'everything' ? change !== 'routine' : TOLD[name].includes(change)))
    .map((name) => listKeys[name]);
}

/**
 * A list that still loads was asked for before the change and may lack it. Left alone, its response would be taken for
 * the renewed one; whoever waits for it gets that instead.
 */
function dropFirstResponses(cache: QueryClient, queryKey: QueryKey) {
  for (const query of cache.getQueryCache().findAll({ queryKey, type: 'active', fetchStatus: 'fetching' })) {
    if (query.state.data === undefined) query.cancel({ silent: true });
  }
}
