/**
 * Prefixes of the query keys of cached server responses: queries append the user or the Portal.
 * `saving/invalidateQueriesAfterChange.ts` lists which keys a change invalidates.
 */
import type { QueryKey } from '@tanstack/react-query';
import { executionQueryKeys } from './executions/executionQueries';

/** Query keys of lists, options and figures, which contain many records each. */
export const listKeys = {
  executions: executionQueryKeys.lists,
  /** Which executions the user may list: their own, or also those of their team. */
  executionScopes: ['executions-initial-scope'],
  targetExecutions: ['alvos', 'execucoes'],
  /**
   * Reports of all executions, which are invalidated together: the phone doesn't tell to which execution sent answers
   * belong.
   */
  executionReports: executionQueryKeys.reports,
  executionTimelines: executionQueryKeys.timelines,
  /** Forms, targets and users to choose from when executions are planned. */
  planningChoices: ['planning-choices'],

  /** The lists on the worker's routine screen. */
  routine: ['my-routine'],
  routineReviews: ['my-routine-reviews'],
  routineScope: ['my-routine-scope'],
  /** Revision of the list of executions that the phone has stored. */
  routineWorkIndex: ['my-routine-work-index'],

  targets: ['alvos', 'grid'],
  target: ['alvos', 'detail'],
  targetFilterOptions: ['alvos', 'filter-options'],
  /** Users who can be responsible for targets. */
  targetPeople: ['alvos', 'responsaveis'],
  classifications: ['alvos', 'classificacoes'],

  reviews: ['execution-reviews'],
  /** Reasons that reviewers can give for a decision. */
  reviewReasons: ['revisao-motivos'],

  forms: ['forms'],
  formCategories: ['form-categories'],
  /** Users to whom a form can be made visible. */
  formPeople: ['form-visibility-user-options'],
  /** Records that the automation of any form can refer to. */
  automationOptions: ['form-automation', 'options'],
  /** Which form's automation creates executions of which other form. */
  formChains: ['form-process-graph'],
  processes: ['process-contextual-graph'],
  /** The processes in which a form is used. */
  formUses: ['form-dependencies'],

  users: ['resource', '/usuarios'],
  teams: ['resource', '/equipes'],
  /** Permission profiles, and the users who hold them. */
  profiles: ['perfis'],
  /** Users of the whole platform, across Portals. */
  identities: ['identidades-globais'],
  /** The platform's Portals, and who gives support in them. */
  platform: ['plataforma'],
  /** Portals that the signed-in user may enter. */
  ownPortals: ['auth-portais'],
  /** Sessions of all users of the Portal. */
  portalSessions: ['portal-sessions'],
  /** The signed-in user's sessions, in all Portals. */
  ownSessions: ['my-sessions'],

  passwordRequirements: ['password-requirements'],

  operationalFigures: ['bi-operacional-resumo'],
  /** The audit log. */
  events: ['auditoria'],
  /** Lists that are shown by the generic `ResourceListPage`. */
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

  /** Rules for passwords, sign-ins and sessions: those of the Portal, and those of the whole platform. */
  portalPolicy: ['portal-security-policies'],
  platformPolicy: ['platform-security-policies'],
};
