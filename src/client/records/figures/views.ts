/** Schemas for a Portal's statistics, with one row for each team, target and so on. */
import { type Infer, record, text, withAliases } from '../../../text/data/schema';
import { figure, validTimestamp } from './figure';

export const executiveSummary = record({
  execucoes_total: figure,
  execucoes_finalizadas: figure,
  execucoes_pendentes: figure,
  /** From 0 to 1, as every `taxa_conclusao`. */
  taxa_conclusao: figure,
  nota_media: figure,
  evidencias_registradas: figure,
});
export type ExecutiveSummary = Infer<typeof executiveSummary>;

export const teamFigures = record({
  equipe_id: text(),
  equipe_nome: text(),
  /** The team and those above it: "A > B". */
  caminho_hierarquico: text('Equipe do Portal'),
  execucoes_total: figure,
  taxa_conclusao: figure,
  nota_media: figure,
});
export type TeamFigures = Infer<typeof teamFigures>;

export const targetFigures = record({
  alvo_id: text(),
  alvo_nome: text(),
  alvo_codigo: text(null),
  alvo_cidade: text(null),
  alvo_estado: text(null),
  execucoes_total: figure,
  evidencias_registradas: figure,
  nota_media: figure,
});
export type TargetFigures = Infer<typeof targetFigures>;

export const formFigures = record({
  formulario_id: text(),
  formulario_nome: text(),
  execucoes_total: figure,
  alvos_executados: figure,
  nota_media: figure,
});
export type FormFigures = Infer<typeof formFigures>;

export const userFigures = record({
  usuario_id: text(),
  usuario_nome: text(),
  usuario_email: text(null),
  /** Name of the role, ready to show. */
  papel_portal: text(null),
  /** All names in one text. */
  equipes_vinculadas: text(null),
  execucoes_total: figure,
  evidencias_registradas: figure,
  taxa_conclusao: figure,
});
export type UserFigures = Infer<typeof userFigures>;

export const evidenceFigures = record({
  execucao_id: text(),
  execucao_status: text('—'),
  alvo_nome: withAliases(text(), 'execucao_id'),
  formulario_nome: text(null),
  usuario_nome: text(null),
  equipe_nome: text(null),
  /** All types in one text. */
  tipos_midia: text(null),
  evidencias_total: figure,
  evidencias_com_pergunta: figure,
  ultima_evidencia_em: validTimestamp,
  execucao_finalizada_em: validTimestamp,
  execucao_iniciada_em: validTimestamp,
  execucao_criada_em: validTimestamp,
});
export type EvidenceFigures = Infer<typeof evidenceFigures>;
