/**
 * Screen names of the lists that other screens link to with a filter set. Users' preferences are stored under the same
 * names.
 */
export const LINKED_LISTS = { executions: 'execucoes-grid', reviews: 'revisoes-grid' };
