/**
 * Lists that other screens link to with preset filters, by the screen name under which users' preferences are stored.
 */
export const LINKED_LISTS = { executions: 'execucoes-grid', reviews: 'revisoes-grid' };
