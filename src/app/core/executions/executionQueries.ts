/** Where the query cache keeps executions, and what must be read again once one of them has changed. */
import type { QueryClient } from '@tanstack/react-query';

export const executionQueryKeys = {
  lists: ['executions'] as const,
  detail: (id: string) => ['execution', id] as const,
  /** The structure with its answers, as results show it. */
  report: (id: string) => ['execution-detail-structure', id, 'relatorio'] as const,
  timeline: (id: string) => ['execution-timeline', id] as const,
  media: (id: string) => ['execution-media', id] as const,
  review: (id: string) => ['execution-review', id] as const,
  structure: (id: string) => ['execution-structure', id] as const,
};

/** Wherever a new or changed execution shows among others. */
export const EXECUTION_LISTS = [
  executionQueryKeys.lists,
  ['my-routine'],
  ['my-routine-work-index'],
  ['bi-operacional-resumo'],
];

/**
 * After the server has accepted a change. Lists on the screen are read again at once, and nobody waits for them; the
 * screens of the execution itself read again when they are next opened.
 */
export function invalidateExecutionCaches(cache: QueryClient, ...ids: string[]): void {
  const { detail, report, timeline } = executionQueryKeys;
  for (const queryKey of ids.flatMap((id) => [detail(id), report(id), timeline(id)])) {
    cache.invalidateQueries({ queryKey, exact: true, refetchType: 'none' });
  }
  invalidateExecutionLists(cache);
}

/** After an execution has been created, too. */
export function invalidateExecutionLists(cache: QueryClient): void {
  for (const queryKey of EXECUTION_LISTS) cache.invalidateQueries({ queryKey });
}
