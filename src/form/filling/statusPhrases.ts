import type { ExecutionStatus } from '../executionRecords';

/** Ends the sentence "A execução está …". */
export const EXECUTION_STATUS_PHRASES: Readonly<Record<ExecutionStatus, string>> = {
  PENDENTE: 'pendente',
  EM_ANDAMENTO: 'em andamento',
  AGUARDANDO_REVISAO: 'aguardando revisão',
  CORRECAO_SOLICITADA: 'com correção solicitada',
  FINALIZADA: 'finalizada',
  REPROVADA: 'reprovada',
  CANCELADA: 'cancelada',
};
