/** The review of a finished execution, as the server sends it. */
import {
  flag,
  type Infer,
  id,
  list,
  number,
  record,
  required,
  text,
  transform,
} from '../../text/data/schema';
import { executionNumber } from '../../text/executionNumbers';
import { targetTexts } from './executionRecords';

/** Starts at 1; each correction begins a new round. */
const round = transform(number(), (counted) => counted || 1);

/** The reviewer's remark on one question, in one round of the review. */
const reviewObservation = record({ id, pergunta_id: required.text, rodada: round, observacao: text() });
export type ReviewObservation = Infer<typeof reviewObservation>;

/** Status and decision of a review round. */
const roundMembers = {
  id,
  rodada: round,
  status: text(),
  revisor_nome: text(null),
  revisado_em: text(null),
  motivo_codigo_snapshot: text(null),
  motivo_nome_snapshot: text(null),
  comentario: text(null),
};
const reviewRound = record(roundMembers);
export type ReviewRound = Infer<typeof reviewRound>;

/** Details of the reviewed execution. */
const reviewedMembers = {
  numero_execucao: executionNumber,
  formulario_nome: text(),
  alvo_nome: text(),
  executor_nome: text(),
  execucao_finalizada_em: text(),
};

export const reviewRecord = record({
  ...roundMembers,
  ...reviewedMembers,
  execucao_id: text(),
  revisor_usuario_id: text(),
  submetedor_efetivo_usuario_id: text(),
  created_at: text(),
  /** Remarks of all rounds. */
  observacoes: list(reviewObservation),
  /** Rounds that have a decision, oldest first. */
  rodadas: list(reviewRound),
});
export type ReviewRecord = Infer<typeof reviewRecord>;

/** A row in the list of reviews, with details of the execution's target and worker. */
export const reviewListRow = record({
  ...reviewedMembers,
  id,
  status: text(),
  created_at: text(),
  revisor_nome: text(null),
  revisado_em: text(null),
  comentario: text(null),
  alvo_codigo_externo: text(null),
  ...targetTexts.members,
  finalizado_por_codigo: text(null),
  finalizado_por_nome: text(null),
});
export type ReviewListRow = Infer<typeof reviewListRow>;

/** A user to whom a review can be assigned. */
export const eligibleReviewer = record({
  id,
  nome: text(),
  /** Name and code of the user. */
  identificacao_label: text(),
  /** ESCALONAMENTO for the direct superior of the worker who carried out the execution. */
  tipo_movimentacao: text(null),
});

/** A reason that reviewers of the Portal can choose for their decision. */
export const reviewReason = record({
  id,
  codigo: text(),
  nome: text(),
  descricao: text(null),
  permite_aprovacao: flag(),
  permite_reprovacao: flag(),
  permite_solicitar_correcao: flag(),
  exige_comentario: flag(),
  ativo: flag(),
  ordem: number(),
});
export type ReviewReason = Infer<typeof reviewReason>;
