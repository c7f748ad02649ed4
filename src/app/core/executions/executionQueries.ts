/** Where the query cache keeps executions. */
export const executionQueryKeys = {
  lists: ['executions'] as const,
  /** The execution with its structure, as results show it. */
  report: (id: string) => ['execution-detail-structure', id, 'relatorio'] as const,
  timeline: (id: string) => ['execution-timeline', id] as const,
  media: (id: string) => ['execution-media', id] as const,
  review: (id: string) => ['execution-review', id] as const,
  structure: (id: string) => ['execution-structure', id] as const,
};
