/** What has happened to an execution, as the server tells it. */
import type { AutomationOutcome, ExecutionRef } from '../../../../client/records/automation';
import type { LocationStatus } from '../../../../form/records/executionRecords';
import type { AnswerCell, DbFirstReceipt } from '../../../../form/records/uploadRecords';

/** Each kind brings the members that it needs. */
export interface ExecutionEvent {
  id: string;
  tipo: string;
  ocorrido_em: string;
  ator_tipo: 'USUARIO' | 'SISTEMA';
  ator: { codigo?: string | null; nome: string } | null;
  responsavel_alvo?: { codigo: string | null; nome: string | null } | null;
  /** RETORNO_RETRABALHO for work that goes back to an earlier step. */
  execucao_origem?: (ExecutionRef & { tipo_vinculo?: string | null }) | null;
  /** When several executions had to be finished first. */
  execucoes_origem?: ExecutionRef[] | null;
  geolocalizacao?: EventLocation | null;
  nota_final?: number | null;
  alteracoes?: { campo: string; valor_anterior: string | null; valor_novo: string | null }[] | null;
  motivo_cancelamento?: string | null;
  processamento_mobile?: PhonePackageReport | null;
  /** Of an automation. */
  status?: string | null;
  acoes?: AutomationOutcome[] | null;
  mensagem_automacao?: string | null;
  motivo_dispensa?: string | null;
  motivo_codigo?: string | null;
  motivo_nome?: string | null;
  revisor_anterior_nome?: string | null;
  revisor_novo_nome?: string | null;
}

export interface EventLocation {
  latitude?: number | null;
  longitude?: number | null;
  status?: LocationStatus | null;
  codigo_erro?: string | null;
  precisao_metros?: number | null;
  capturado_em?: string | null;
  tentativa_em?: string | null;
}

/** What the server made of a finished execution that a phone had sent. */
export interface PhonePackageReport
  extends Pick<DbFirstReceipt, 'disposition' | 'counts'>,
    Partial<Pick<DbFirstReceipt, 'finalization'>> {
  media_counts: DbFirstReceipt['media_counts'] | null;
  /** The reader may not see answers. */
  detalhes_restritos: boolean;
  rows: ReportedAnswer[];
  media_rows: ReportedMedia[];
}

export type ReportedDecision =
  'APPLIED' | 'EQUIVALENT' | 'KEEP_DATABASE' | 'DISCARD_TERMINAL' | 'DISCARD_DELETED';

export interface ReportedAnswer {
  question_id: string;
  question_title: string;
  decision: ReportedDecision;
  server: AnswerCell | null;
  server_display: string | null;
  mobile: AnswerCell | null;
  mobile_display: string | null;
}

export interface ReportedMedia {
  client_upload_id: string;
  question_title: string;
  media_type: string;
  filename_sanitized: string;
  decision: ReportedDecision;
}
