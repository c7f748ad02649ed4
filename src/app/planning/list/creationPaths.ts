/**
 * Page paths for creating one execution or a whole batch.
 */
export const CREATION_PATHS = { one: '/execucoes/nova/individual', batch: '/execucoes/nova/lote' };
