/*
 * Turns execution records into rows for two lists, one for the person who fills the execution and
 * one for its reviewer. Both kinds of row start from the same shared fields and then add an id, a
 * status, a creation date and the action on offer. In the first kind the action follows from the
 * execution's status and the rights passed in; in the second it follows from the review's status
 * alone.
 */
import { type ExecutionRights, executionActionFlags } from '../../../src/form/access/executionAccess';
import type {
  AvailableAction,
  ExecutionRecord,
  ReviewRoutineRow,
  RoutineRow,
} from '../../../src/form/records/executionRecords';
import type { ReviewRecord } from '../../../src/form/records/reviewRecords';
import { type Caller, hasPermission } from '../access';
import { isPortalUser } from '../executions/rights';

/**
 * A right needs both a portal user and the permission, so a caller who is not a portal user gets
 * false for all three, whatever permissions they hold.
 */
export function executionRightsOf(caller: Caller): ExecutionRights {
  const may = (code: string) => isPortalUser(caller) && hasPermission(code)(caller);
  return {
    canStart: may('EXECUCOES_INICIAR'),
    canRespond: may('EXECUCOES_RESPONDER'),
    canFinalize: may('EXECUCOES_FINALIZAR'),
  };
}

export function toRoutineRow(rights: ExecutionRights, record: ExecutionRecord): RoutineRow {
  return {
    ...pickSharedFields(record),
    id: record.id,
    status: record.status,
    created_at: record.created_at,
    geolocalizacao_modo_efetivo: record.geolocalizacao_modo_efetivo,
    acao_disponivel: getAvailableAction(rights, record),
  };
}

/** The execution as a row for its reviewer, with id, status and date of the review. Empty if the review is decided. */
export function toReviewRoutineRows(
  record: ExecutionRecord,
  { id, status, created_at }: ReviewRecord,
): ReviewRoutineRow[] {
  // id and created_at come from the review, while numero_execucao and the other shared fields
  // still describe the execution.
  const row = { ...pickSharedFields(record), id, created_at };
  if (status === 'PENDENTE') return [{ ...row, status, acao_disponivel: 'REVISAR' }];
  return status === 'EM_ANALISE' ? [{ ...row, status, acao_disponivel: 'CONTINUAR_REVISAO' }] : [];
}

/**
 * Names the fields instead of spreading the record, so a new field of ExecutionRecord reaches
 * neither kind of row until it is added to both lists here.
 */
const pickSharedFields = ({
  numero_execucao,
  formulario_id,
  formulario_nome,
  alvo_id,
  alvo_nome,
  alvo_codigo_externo,
  alvo_localizacao,
  usuario_id,
  designado_nome,
  data_programada,
  data_programada_data,
  data_programada_hora,
}: ExecutionRecord) => ({
  numero_execucao,
  formulario_id,
  formulario_nome,
  alvo_id,
  alvo_nome,
  alvo_codigo_externo,
  alvo_localizacao,
  usuario_id,
  designado_nome,
  data_programada,
  data_programada_data,
  data_programada_hora,
});

/**
 * The order of the checks is the precedence: starting wins over correcting, and correcting over
 * continuing. If only canOpenRunner is set and the status is not EM_ANDAMENTO, the result is null
 * and the row offers no action.
 */
function getAvailableAction(rights: ExecutionRights, { status }: ExecutionRecord): AvailableAction | null {
  const { canStart, canResubmit, canOpenRunner } = executionActionFlags(status, rights);
  if (canStart) return 'INICIAR';
  if (canResubmit) return 'CORRIGIR';
  return canOpenRunner && status === 'EM_ANDAMENTO' ? 'CONTINUAR' : null;
}
