/** Lists to which other screens lead with a filter, by the names under which their arrangement is kept. */
export const LINKED_LISTS = { executions: 'execucoes-grid', reviews: 'revisoes-grid' };
