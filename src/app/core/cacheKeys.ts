/**
 * What a change renews: who has changed what, and which answers of the server show it. The keys of these answers begin
 * as written here; the module that reads one adds whose it is.
 */
import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { executionQueryKeys } from './executions/executionQueries';

export const cacheKeys = {
  /** The worker's lists. */
  routine: ['my-routine'],
  routineReviews: ['my-routine-reviews'],
  routineScope: ['my-routine-scope'],
  /** Which revision of the phone's work index the worker's executions were read from. */
  routineWorkIndex: ['my-routine-work-index'],

  targets: ['alvos', 'grid'],
  target: ['alvos', 'detail'],
  targetTimeline: (id: string) => ['alvos', id, 'timeline'],
  targetFiles: (id: string) => ['alvos', id, 'anexos'],
  targetFilterOptions: ['alvos', 'filter-options'],
  classifications: ['alvos', 'classificacoes'],

  reviews: ['execution-reviews'],
  review: (id: string) => ['execution-review-detail', id],
  /** Why reviewers decide as they do. */
  reviewReasons: ['revisao-motivos'],

  forms: ['forms'],
  formCategories: ['form-categories'],
  formStructure: (id: string) => ['form-builder', id],
  formVisibility: (id: string) => ['form-visibility', id],
  formAutomation: (id: string) => ['form-automation', id],
  /** What the actions of all forms can refer to. */
  automationOptions: ['form-automation', 'options'],
  /** How the automation of forms leads from one to the next. */
  formChains: ['form-process-graph'],

  /** The people of the Portal. */
  users: ['resource', '/usuarios'],
  /** The tree in which they stand. */
  teams: ['resource', '/equipes'],
  /** Permission profiles, and who holds them. */
  profiles: ['perfis'],
  /** Everybody on the platform, across its Portals. */
  identities: ['identidades-globais'],
  /** The Portals themselves, and who gives support in them. */
  platform: ['plataforma'],

  /** What the Portal demands of passwords, sign-ins and sessions, and what the platform does. */
  portalPolicy: ['portal-security-policies'],
  platformPolicy: ['platform-security-policies'],
  /** What a new password needs. */
  passwordRequirements: ['password-requirements'],

  operationalFigures: ['bi-operacional-resumo'],
  /** Records of lists without a screen of their own. */
  resources: ['resource'],
} satisfies Record<string, QueryKey | ((id: string) => QueryKey)>;

interface Renewal {
  /** Read again at once where they are on the screen, else when they are next asked for. */
  lists: QueryKey[];
  /** The same for what belongs to the changed record alone. */
  ofRecord?: (id: string) => QueryKey[];
  /** Read again only when their screens are next opened: on an open one somebody is at work. */
  ofRecordLater?: (id: string) => QueryKey[];
}

const { lists: executions, report, timeline, review, media } = executionQueryKeys;
const { routine, routineWorkIndex, targets, targetFilterOptions } = cacheKeys;

const RENEWALS = {
  /** Planned, started, filled, reviewed, given to somebody else or cancelled. */
  execution: {
    lists: [executions, routine, routineWorkIndex, cacheKeys.operationalFigures],
    ofRecordLater: (id) => [report(id), timeline(id), review(id)],
  },
  /** Somebody else has taken the next step, or may have. */
  executionElsewhere: {
    lists: [executions, routine, routineWorkIndex],
    ofRecord: (id) => [report(id), review(id), media(id)],
  },
  /** The phone has brought work, or has given some up. */
  phoneWork: { lists: [routine, routineWorkIndex] },
  /** Something may have happened elsewhere: the worker wants to see it. */
  routine: { lists: [cacheKeys.routineScope, routine, cacheKeys.routineReviews] },
  target: {
    lists: [targets, targetFilterOptions, cacheKeys.target],
    ofRecord: (id) => [cacheKeys.targetTimeline(id)],
  },
  targetFiles: {
    lists: [],
    ofRecord: (id) => [cacheKeys.targetFiles(id), cacheKeys.targetTimeline(id)],
  },
  /** Targets and their filters show its name and colour. */
  classification: { lists: [cacheKeys.classifications, targets, targetFilterOptions] },
  /** Noted on, decided, or given to another reviewer. */
  review: {
    lists: [cacheKeys.reviews, cacheKeys.routineReviews],
    ofRecord: (id) => [cacheKeys.review(id)],
  },
  reviewReason: { lists: [cacheKeys.reviewReasons] },
  /** The work that was planned with it may go when it does. */
  form: { lists: [cacheKeys.forms, executions, routine, routineWorkIndex, cacheKeys.operationalFigures] },
  /** Its settings, or what it asks. */
  formContent: {
    lists: [cacheKeys.forms, cacheKeys.formChains],
    ofRecord: (id) => [cacheKeys.formStructure(id)],
  },
  /** Forms show its name. */
  formCategory: { lists: [cacheKeys.formCategories, cacheKeys.forms] },
  /** The actions of other forms can join its groups. */
  formAutomation: {
    lists: [cacheKeys.automationOptions, cacheKeys.formChains],
    ofRecord: (id) => [cacheKeys.formAutomation(id)],
  },
  /** Only who may execute a form can be named for it. */
  formVisibility: {
    lists: [cacheKeys.automationOptions],
    ofRecord: (id) => [cacheKeys.formVisibility(id), cacheKeys.formStructure(id)],
  },
  /** Who somebody is in the Portal, or whether they may work there: targets, teams and profiles name them. */
  user: { lists: [cacheKeys.users, cacheKeys.teams, cacheKeys.profiles, targetFilterOptions] },
  /** Where it stands in the tree, or who stands in it. */
  team: { lists: [cacheKeys.teams, cacheKeys.users, targetFilterOptions] },
  /** What it grants, or to whom. */
  profile: { lists: [cacheKeys.profiles] },
  /** Who somebody is on the platform, or what they may do there. */
  identity: { lists: [cacheKeys.identities, cacheKeys.platform] },
  /** A Portal itself, or who gives support in it. */
  portal: { lists: [cacheKeys.platform, cacheKeys.identities] },
  /** The screen on which it was changed has the new one already. */
  securityPolicy: { lists: [cacheKeys.passwordRequirements] },
  resource: { lists: [cacheKeys.resources] },
} satisfies Record<string, Renewal>;

export type Change = keyof typeof RENEWALS;

/**
 * To be called once a change has been accepted, or may have been; `ids` are those of the changed records. Whoever
 * waits for it finds the new answers there. One that can't be read fails only for those who ask for that.
 */
export async function renew(cache: QueryClient, change: Change, ids: string[] = [], throwOnError = false) {
  const { lists, ofRecord, ofRecordLater }: Renewal = RENEWALS[change];
  for (const queryKey of ids.flatMap((id) => ofRecordLater?.(id) ?? [])) {
    cache.invalidateQueries({ queryKey, exact: true, refetchType: 'none' });
  }
  const shown = [...lists, ...ids.flatMap((id) => ofRecord?.(id) ?? [])];
  await Promise.all(
    shown.map((queryKey) => {
      dropFirstAnswers(cache, queryKey);
      return cache.invalidateQueries({ queryKey }, { throwOnError });
    }),
  );
}

/**
 * A list that still loads was asked for before the change and may lack it. Left alone, its answer would be taken for
 * the renewed one; whoever waits for it gets that instead.
 */
function dropFirstAnswers(cache: QueryClient, queryKey: QueryKey) {
  for (const query of cache.getQueryCache().findAll({ queryKey, type: 'active', fetchStatus: 'fetching' })) {
    if (query.state.data === undefined) query.cancel({ silent: true });
  }
}
