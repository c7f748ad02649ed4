/** Upload states of executions that were filled on the phone, with their labels and colours. */
import { getFailureMeaning } from './failureCodes';
import type { StatusColor } from './statuses';

export type LocalFirstState =
  | 'EM_PREENCHIMENTO_LOCAL'
  | 'FINALIZADA_LOCALMENTE'
  | 'AGUARDANDO_SINCRONIZACAO'
  | 'SINCRONIZANDO'
  | 'CONFIRMADA_SERVIDOR'
  | 'PROCESSADA_SERVIDOR'
  | 'CONFLITO'
  | 'ERRO_RECUPERAVEL';

/** Whether the server has accepted the execution: the phone can then only delete its copy, not change it. */
export const isAcceptedByServer = ({ state }: { state: LocalFirstState }) =>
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

const STATE_COLORS: Readonly<Partial<Record<LocalFirstState, StatusColor>>> = {
  CONFLITO: 'error',
  ERRO_RECUPERAVEL: 'warning',
  CONFIRMADA_SERVIDOR: 'success',
};

export const localFirstStateColor = (state: LocalFirstState | null | undefined): StatusColor =>
  (state && STATE_COLORS[state]) ?? 'info';

/** Label of an entry in the send queue. */
export function localFirstQueueStateLabel(
  state: LocalFirstState | null | undefined,
  conflictCode: string | null | undefined,
): string {
  const reason = state === 'CONFLITO' && getFailureMeaning(conflictCode).queue;
  return reason || localFirstStateLabel(state);
}

/** Explains why the phone's copy is read-only; null while it can be changed. */
export function localFirstReadOnlyNotice(state: LocalFirstState | undefined): string | null {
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
