/*
 * Turns the raw data of a statistics page into one nested record, built from small row schemas
 * that several of its lists share. `Infer` derives the exported types from these schemas, so a
 * change to a schema also changes its type. The row schemas stay private, as they are only parsed
 * as parts of the summary.
 */
import { type Infer, list, number, orDefaults, record, text, withAliases } from '../../../text/data/schema';
import { figure, validTimestamp } from './figure';

/**
 * A row without `label` shows its `chave` instead, and the dash only if that is missing, too.
 */
const rankedRow = record({ label: withAliases(text('—'), 'chave'), total: figure, nota_media: figure });
export type RankedRow = Infer<typeof rankedRow>;

const executionFigures = record({
  id: text(),
  label: text('—'),
  formulario: text(null),
  executor: text(null),
  equipe: text(null),
  status: withAliases(text('—'), 'chave'),
  nota_media: figure,
  finalizado_em: validTimestamp,
  iniciado_em: validTimestamp,
  created_at: validTimestamp,
});
export type ExecutionFigures = Infer<typeof executionFigures>;

/**
 * `nota_media` may be null, so that a day without a score isn't taken for a day with score 0.
 */
const dayFigures = record({ data: text(), criadas: number(), finalizadas: number(), nota_media: figure });
export type DayFigures = Infer<typeof dayFigures>;

/** Statistics about all executions of a Portal. */
export const operationalSummary = record({
  cards: orDefaults(
    record({
      total_execucoes: figure,
      finalizadas: figure,
      pendentes: figure,
      em_andamento: figure,
      canceladas: figure,
      nota_media: figure,
      total_evidencias: figure,
      alvos_executados: figure,
      usuarios_executores: figure,
    }),
  ),
  por_status: list(rankedRow),
  ultimas_execucoes: list(executionFigures),
  pontos_atencao: list(executionFigures),
  /** Each list begins with the largest volume, or with the worst score. */
  rankings: orDefaults(
    record({
      formularios_maior_volume: list(rankedRow),
      equipes_maior_volume: list(rankedRow),
      usuarios_maior_volume: list(rankedRow),
      alvos_maior_volume: list(rankedRow),
      alvos_menor_nota: list(rankedRow),
    }),
  ),
  /** One entry for every day; the last day comes last. */
  serie_diaria: list(dayFigures),
});
export type OperationalSummary = Infer<typeof operationalSummary>;
