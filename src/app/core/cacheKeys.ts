/**
 * The keys under which the server's responses are cached, as they begin: the module that reads one adds whose it is.
 * What a change renews of them says `saving/invalidateAfterChange.ts`.
 */
import type { QueryKey } from '@tanstack/react-query';
import { executionQueryKeys } from './executions/executionQueries';

/** Lists and figures that tell of many records. */
export const listKeys = {
  executions: executionQueryKeys.lists,
  /** What somebody may see of them. */
  executionScopes: ['executions-initial-scope'],
  targetExecutions: ['alvos', 'execucoes'],
  /** Of all executions: the phone doesn't say of which it has sent something. */
  executionReports: executionQueryKeys.reports,
  executionTimelines: executionQueryKeys.timelines,
  /** What new executions are planned with: forms, targets and people. */
  planningChoices: ['planning-choices'],

  /** The worker's lists. */
  routine: ['my-routine'],
  routineReviews: ['my-routine-reviews'],
  routineScope: ['my-routine-scope'],
  /** Which revision of the phone's work index the worker's executions were read from. */
  routineWorkIndex: ['my-routine-work-index'],

  targets: ['alvos', 'grid'],
  target: ['alvos', 'detail'],
  targetFilterOptions: ['alvos', 'filter-options'],
  /** Who can be responsible for targets. */
  targetPeople: ['alvos', 'responsaveis'],
  classifications: ['alvos', 'classificacoes'],

  reviews: ['execution-reviews'],
  /** Why reviewers decide as they do. */
  reviewReasons: ['revisao-motivos'],

  forms: ['forms'],
  formCategories: ['form-categories'],
  /** Whom forms can be opened to. */
  formPeople: ['form-visibility-user-options'],
  /** What the actions of all forms can refer to. */
  automationOptions: ['form-automation', 'options'],
  /** How the automation of forms leads from one to the next. */
  formChains: ['form-process-graph'],
  processes: ['process-contextual-graph'],
  /** In which processes a form is used. */
  formUses: ['form-dependencies'],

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
  /** The Portals that somebody may enter. */
  ownPortals: ['auth-portais'],
  /** Who is signed in to the Portal. */
  portalSessions: ['portal-sessions'],
  /** Where somebody is signed in, in all Portals. */
  ownSessions: ['my-sessions'],

  /** What a new password needs. */
  passwordRequirements: ['password-requirements'],

  operationalFigures: ['bi-operacional-resumo'],
  /** What has happened in the Portal. */
  events: ['auditoria'],
  /** Records of lists without a screen of their own. */
  resources: ['resource'],
} satisfies Record<string, QueryKey>;

export const cacheKeys = {
  ...listKeys,
  targetTimeline: (id: string) => ['alvos', id, 'timeline'],
  targetFiles: (id: string) => ['alvos', id, 'anexos'],
  review: (id: string) => ['execution-review-detail', id],
  formStructure: (id: string) => ['form-builder', id],
  formVisibility: (id: string) => ['form-visibility', id],
  formAutomation: (id: string) => ['form-automation', id],

  /** What the Portal demands of passwords, sign-ins and sessions, and what the platform does. */
  portalPolicy: ['portal-security-policies'],
  platformPolicy: ['platform-security-policies'],
};
