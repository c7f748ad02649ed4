/** The review of a finished execution, as the server describes it. */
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

/** From 1; each correction begins a new one. */
const round = transform(number(), (counted) => counted || 1);

/** What the reviewer says of one question, in one round of the review. */
const reviewObservation = record({ id, pergunta_id: required.text, rodada: round, observacao: text() });
export type ReviewObservation = Infer<typeof reviewObservation>;

/** How far a round has come, and how it was decided. */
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

/** What a review says of its execution. */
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
  /** Of all rounds. */
  observacoes: list(reviewObservation),
  /** The decided ones, oldest first. */
  rodadas: list(reviewRound),
});
export type ReviewRecord = Infer<typeof reviewRecord>;

/** A review in the list of reviews, with what its execution says of the target and of who carried it out. */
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

/** Somebody to whom a review can be given. */
export const eligibleReviewer = record({
  id,
  nome: text(),
  /** With the person's code. */
  identificacao_label: text(),
  /** ESCALONAMENTO for the direct superior of whoever carried the execution out. */
  tipo_movimentacao: text(null),
});

/** One of the reasons among which a Portal lets its reviewers choose. */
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
