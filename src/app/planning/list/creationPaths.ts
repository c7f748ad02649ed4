export const CREATION = { one: '/execucoes/nova/individual', batch: '/execucoes/nova/lote' };
