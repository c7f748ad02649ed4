/** The review of a finished execution, as the server describes it. */
import type { ExecutionRecord, ReviewStatus, TargetTexts } from './executionRecords';

/** What the reviewer says of one question, in one round of the review. */
export interface ReviewObservation {
  id: string;
  pergunta_id: string;
  rodada: number;
  observacao: string;
}

export interface ReviewDecision {
  revisado_em: string | null;
  motivo_codigo_snapshot: string | null;
  motivo_nome_snapshot: string | null;
  comentario: string | null;
}

export interface ReviewRound extends ReviewDecision {
  id: string;
  rodada: number;
  status: ReviewStatus;
  revisor_nome: string | null;
}

export interface ReviewRecord extends ReviewDecision {
  id: string;
  execucao_id: string;
  numero_execucao: number | string;
  status: ReviewStatus;
  /** From 1; each correction begins a new one. */
  rodada: number;
  revisor_usuario_id: string;
  revisor_nome: string | null;
  submetedor_efetivo_usuario_id: string;
  formulario_nome: string;
  alvo_nome: string;
  executor_nome: string;
  execucao_finalizada_em: string;
  created_at: string;
  /** Of all rounds. */
  observacoes: ReviewObservation[];
  /** The decided ones, oldest first. */
  rodadas: ReviewRound[];
}

/** A review in the list of reviews, with what its execution says of the target and of who carried it out. */
export interface ReviewListRow
  extends Pick<
      ReviewRecord,
      | 'id'
      | 'numero_execucao'
      | 'status'
      | 'created_at'
      | 'formulario_nome'
      | 'alvo_nome'
      | 'executor_nome'
      | 'revisor_nome'
      | 'execucao_finalizada_em'
      | 'revisado_em'
      | 'comentario'
    >,
    TargetTexts,
    Pick<ExecutionRecord, 'alvo_codigo_externo' | 'finalizado_por_codigo' | 'finalizado_por_nome'> {}

/** Somebody to whom a review can be given. */
export interface EligibleReviewer {
  id: string;
  nome: string;
  /** With the person's code. */
  identificacao_label: string | null;
  /** For the direct superior of whoever carried the execution out. */
  tipo_movimentacao: 'ESCALONAMENTO' | null;
}

/** One of the reasons among which a Portal lets its reviewers choose. */
export interface ReviewReason {
  id: string;
  codigo: string;
  nome: string;
  descricao: string | null;
  permite_aprovacao: boolean;
  permite_reprovacao: boolean;
  permite_solicitar_correcao: boolean;
  exige_comentario: boolean;
  ativo: boolean;
  ordem: number;
}
