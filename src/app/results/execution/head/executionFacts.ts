/** Texts for the overview of an execution: target, people, dates and score. */
import type { ExecutionEvent } from '../../../../client/records/executionEvents';
import type { ExecutionRecord } from '../../../../form/records/executionRecords';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { getStatusLabel, REVIEW_STATUSES } from '../../../../form/statuses';
import { type CellText, formatCellValue, joinOrDash, textOrDash } from '../../../../text/cells';
import { formatNumberPtBr } from '../../../../text/numbers';
import { formatScheduledDateTime } from '../../../../text/time/scheduledDateTime';
import { phrase } from '../../../../text/words/agreement';
import { reviewCycleLabel } from '../../../../text/words/reviewCycles';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

/**
 * Ready for display: the name is the label without its colon, which the grid adds.
 */
type Fact = [name: string, text: string];

const joinCodeAndName = (code: CellText, name: CellText) => joinOrDash([code, name], ' — ');

/** Returns an empty text if the execution has no target. */
export function formatTarget(execution: ExecutionRecord): string {
  // Missing parts are dropped along with the separator: code "12" and name "Loja" give "12 —
  // Loja", and the name alone gives "Loja". The result can be empty, which `listExecutionPeople`
  // uses to leave the target out.
  return [execution.alvo_codigo_externo, execution.alvo_nome].filter(Boolean).join(' — ');
}

export const formatTargetResponsible = (execution: ExecutionRecord) =>
  joinCodeAndName(execution.responsavel_alvo_codigo, execution.responsavel_alvo_nome);

export function listExecutionPeople(
  execution: ExecutionRecord,
  events: readonly ExecutionEvent[] | undefined,
  { Target }: PortalWords,
): Fact[] {
  const target = formatTarget(execution);
  // Undefined while the events are missing, if none of them is a finish, or if that event names no
  // actor. The executor then comes from the execution's own fields. With several finish events,
  // the first in the list counts.
  const finisher = events?.find(({ tipo }) => tipo === 'EXECUCAO_FINALIZADA')?.ator;
  // Only the target is optional; the other three entries keep their place, so the grid doesn't
  // change shape when a person is missing.
  return [
    ...(target ? [[Target, target] satisfies Fact] : []),
    [`Responsável ${phrase('da', Target)}`, formatTargetResponsible(execution)],
    ['Designado', textOrDash(execution.usuario_nome)],
    [
      'Executor',
      finisher
        ? joinCodeAndName(finisher.codigo, finisher.nome)
        : joinCodeAndName(execution.finalizado_por_codigo, execution.finalizado_por_nome),
    ],
  ];
}

export function listExecutionDates(execution: ExecutionRecord): Fact[] {
  const { data_programada_data, data_programada_hora, data_programada, iniciado_em, finalizado_em } =
    execution;
  // The scheduled date is there in every case, the other two only once they are set. An execution
  // that hasn't started gives one entry, a finished one up to three.
  return [
    ['Programada', formatScheduledDateTime(data_programada_data, data_programada_hora, data_programada)],
    ...(iniciado_em ? [['Início', formatCellValue(iniciado_em, 'datetime')] satisfies Fact] : []),
    ...(finalizado_em ? [['Finalização', formatCellValue(finalizado_em, 'datetime')] satisfies Fact] : []),
  ];
}

/** A form can have a score and hide it from users. */
export const isScoreVisible = ({ mostrar_pontuacao, resumo_pontuacao }: ExecutionRecord) =>
  mostrar_pontuacao && resumo_pontuacao.tem_pontuacao;

export function formatGradeAndPoints({ resumo_pontuacao }: ExecutionRecord): string[] {
  const { nota_normalizada_10, pontuacao_obtida, pontuacao_maxima_possivel } = resumo_pontuacao;
  const points = [pontuacao_obtida, pontuacao_maxima_possivel];
  // The grade comes first, as callers read the texts by position. Points need both numbers: null
  // and 20 give the grade alone, while 0 and 20 give both texts, as zero is a valid score.
  return [
    `Nota: ${formatCellValue(nota_normalizada_10, 'number')} / 10`,
    ...(points.includes(null)
      ? []
      : [`${points.map((value) => formatNumberPtBr(value, 2)).join(' / ')} pts`]),
  ];
}

/** For example "Revisão: Em análise (Ciclo de revisão 2)". */
export function formatReviewSummary({ status, rodada }: ReviewRecord, { Review }: PortalWords): string {
  // The first cycle is not mentioned: a `rodada` of 1 leaves just the status.
  const cycle = rodada > 1 ? ` (${reviewCycleLabel(rodada)})` : '';
  return `${Review}: ${getStatusLabel(REVIEW_STATUSES, status)}${cycle}`;
}
