/** Where an execution that was filled on the phone stands on its way to the server, and how people are told. */
export type LocalFirstState =
  | 'EM_PREENCHIMENTO_LOCAL'
  | 'FINALIZADA_LOCALMENTE'
  | 'AGUARDANDO_SINCRONIZACAO'
  | 'SINCRONIZANDO'
  | 'CONFIRMADA_SERVIDOR'
  | 'PROCESSADA_SERVIDOR'
  | 'CONFLITO'
  | 'ERRO_RECUPERAVEL';

/** The server has taken it: nothing on the phone changes it any more, but its disposal. */
export const isSettled = ({ state }: { state: LocalFirstState }) =>
  state === 'CONFIRMADA_SERVIDOR' || state === 'PROCESSADA_SERVIDOR';

export function localFirstStateLabel(state: LocalFirstState | null | undefined): string {
  switch (state) {
    case 'PROCESSADA_SERVIDOR':
      return 'Envio confirmado';
    case 'CONFIRMADA_SERVIDOR':
      return 'Finalização confirmada';
    case 'SINCRONIZANDO':
      return 'Enviando';
    case 'CONFLITO':
      return 'Envio bloqueado';
    case 'ERRO_RECUPERAVEL':
      return 'Falha no envio · dados preservados';
    default:
      return 'Aguardando envio';
  }
}

/** Why the server refused an execution for good. The worker must see at once that nothing was lost. */
const CONFLICT_LABELS: Record<string, string> = {
  LOCALFIRST_EXECUTION_CANCELLED: 'Cancelada no servidor · dados preservados',
  LOCALFIRST_EXECUTION_REMOVED: 'Excluída no servidor · dados preservados',
  LOCALFIRST_EXECUTION_FINALIZED: 'Já finalizada no servidor · dados preservados',
  LOCALFIRST_EXECUTION_AWAITING_REVIEW: 'Já enviada para revisão · dados preservados',
  LOCALFIRST_EXECUTION_REJECTED: 'Reprovada no servidor · dados preservados',
  WORK_PACKAGE_ASSIGNMENT_REMOVED: 'Atribuição removida · dados preservados',
  WORK_PACKAGE_STATUS_CHANGED: 'Alterada no servidor · dados preservados',
  OFFLINE_CREATION_CANCELLED: 'Cancelada no servidor · dados preservados',
  OFFLINE_CREATION_GONE: 'Indisponível no servidor · dados preservados',
  OFFLINE_CREATION_SENT_IN_PART: 'Enviada em parte · dados preservados',
};

/** The label of a row in the list of what waits on the phone. */
export function localFirstQueueStateLabel(
  state: LocalFirstState | null | undefined,
  conflictCode: string | null | undefined,
): string {
  const reason = state === 'CONFLITO' ? CONFLICT_LABELS[conflictCode ?? ''] : undefined;
  return reason ?? localFirstStateLabel(state);
}

/** Why the local copy can be read but no longer changed; null while it can. */
export function localFirstReadOnlyNotice(
  state: LocalFirstState | null | undefined,
  conflictCode: string | null | undefined,
): string | null {
  if (conflictCode === 'LOCALFIRST_EXECUTION_CANCELLED') {
    return 'Execução cancelada no servidor. As respostas e fotografias salvas neste aparelho estão preservadas somente para consulta.';
  }
  if (conflictCode === 'WORK_PACKAGE_ASSIGNMENT_REMOVED') {
    return 'A atribuição desta execução foi removida no servidor. As respostas e fotografias salvas neste aparelho permanecem preservadas somente para consulta.';
  }
  switch (state) {
    case 'PROCESSADA_SERVIDOR':
      return 'Envio confirmado. Esta cópia está disponível somente para consulta. Acompanhe o resultado no Log da execução.';
    case 'CONFIRMADA_SERVIDOR':
      return 'Finalização confirmada pelo servidor. Esta execução está disponível somente para consulta.';
    case 'CONFLITO':
    case 'ERRO_RECUPERAVEL':
      return 'Esta cópia está disponível somente para consulta. O envio precisa ser verificado; as respostas e os anexos permanecem preservados.';
    case 'SINCRONIZANDO':
      return 'Execução finalizada no aparelho. Envio em andamento.';
    case 'FINALIZADA_LOCALMENTE':
    case 'AGUARDANDO_SINCRONIZACAO':
      return 'Execução finalizada no aparelho, aguardando envio.';
    default:
      return null;
  }
}
