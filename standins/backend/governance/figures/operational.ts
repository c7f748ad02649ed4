/** Figures of the operational report, all counted from the same filtered executions. */
import type {
  DayFigures,
  ExecutionFigures,
  OperationalSummary,
  RankedRow,
} from '../../../../src/client/records/figures/operational';
import type { ExecutionRecord } from '../../../../src/form/records/executionRecords';
import { EXECUTION_STATUSES } from '../../../../src/form/statuses';
import { groupBy } from '../../../../src/text/data/groupBy';
import { formatExecutionNumber } from '../../../../src/text/executionNumbers';
import { dayKeyOf, todayInSaoPaulo } from '../../../../src/text/time/dates';
import type { Caller } from '../../access';
import type { BackendData } from '../../data/backendData';
import type { Execution } from '../../data/executions';
import { listVisibleTargets } from '../../targets/targetAccess';
import {
  averageScore,
  countEvidence,
  countWithStatus,
  distinctIdsOfStarted,
  filterExecutions,
  listDaysUpTo,
  type Query,
} from './counting';

const MOST_ROWS = 10;
/**
 * Limits the daily series to its latest days, however long the period of the query is.
 */
const MOST_DAYS = 31;

/**
 * Filters the executions once and derives the cards, lists, rankings and daily series from that
 * selection, so that they agree with each other. The caller provides the Portal and decides which
 * targets count as visible.
 */
export function operationalSummary(
  data: BackendData,
  caller: Caller,
  query: Query,
  now: number,
): OperationalSummary {
  const executions = filterExecutions(caller.portal, query);
  // Sorts a copy. The list of latest executions takes its start, and executionsNeedingAttention
  // reads it from the other end.
  const newest = executions.toSorted((a, b) => (a.record.created_at < b.record.created_at ? 1 : -1));
  const atWork = distinctIdsOfStarted(executions, 'alvo_id');
  // Kept whole here and cut to MOST_ROWS only below, because the targets with the lowest scores
  // may have few executions and so stand far down in this ranking.
  const byTarget = rankByExecutionCount(executions, 'alvo_id', 'alvo_nome');
  // Leaves out targets without a score, so that they don't rank as the worst. The added score has
  // a type without null, which lets the ranking subtract it, and is removed again before the rows
  // are returned.
  const scored = byTarget.flatMap((row) => (row.nota_media == null ? [] : { ...row, score: row.nota_media }));
  return {
    cards: {
      total_execucoes: executions.length,
      finalizadas: countWithStatus(executions, 'FINALIZADA'),
      pendentes: countWithStatus(executions, 'PENDENTE'),
      em_andamento: countWithStatus(executions, 'EM_ANDAMENTO'),
      canceladas: countWithStatus(executions, 'CANCELADA'),
      nota_media: averageScore(executions),
      total_evidencias: countEvidence(executions),
      // only visible targets, as the client shows their share of all visible ones
      alvos_executados: listVisibleTargets(data, caller).filter(({ id }) => atWork.has(id)).length,
      usuarios_executores: distinctIdsOfStarted(executions, 'usuario_id').size,
    },
    por_status: Object.entries(EXECUTION_STATUSES).map(([chave, { label }]) => ({
      ...{ chave, label },
      total: countWithStatus(executions, chave),
      nota_media: null,
    })),
    ultimas_execucoes: newest.slice(0, MOST_ROWS).map(executionRow),
    pontos_atencao: executionsNeedingAttention(newest).map(executionRow),
    rankings: {
      formularios_maior_volume: rankByExecutionCount(executions, 'formulario_id', 'formulario_nome').slice(
        0,
        MOST_ROWS,
      ),
      equipes_maior_volume: rankByExecutionCount(executions, 'equipe_id', 'equipe_nome').slice(0, MOST_ROWS),
      usuarios_maior_volume: rankByExecutionCount(executions, 'usuario_id', 'usuario_nome').slice(
        0,
        MOST_ROWS,
      ),
      alvos_maior_volume: byTarget.slice(0, MOST_ROWS),
      alvos_menor_nota: scored
        .toSorted((a, b) => a.score - b.score)
        .slice(0, MOST_ROWS)
        .map(({ score: _, ...row }) => row),
    },
    serie_diaria: dailySeries(executions, query, todayInSaoPaulo(new Date(now))),
  };
}

/** Groups executions by one of their ids, the largest group first. */
function rankByExecutionCount(
  executions: Execution[],
  id: 'formulario_id' | 'equipe_id' | 'usuario_id' | 'alvo_id',
  name: 'formulario_nome' | 'equipe_nome' | 'usuario_nome' | 'alvo_nome',
): RankedRow[] {
  const groups = groupBy(executions, ({ record }) => record[id]);
  return [...groups]
    .flatMap(([key, group]) => {
      // Executions carry their own copy of the name, so those of one group may differ. The label
      // is taken from the last one in the group.
      const label = group.at(-1)?.record[name];
      // Drops the group of executions that have no such id, for example those without a team, and
      // groups without a name to show.
      return key && label ? { id: key, label, total: group.length, nota_media: averageScore(group) } : [];
    })
    .sort((a, b) => b.total - a.total || (a.id < b.id ? -1 : 1));
}

/** Executions that need attention: the longest open ones, and those with the worst scores. */
function executionsNeedingAttention(newest: Execution[]): Execution[] {
  // Expects its input newest first. Each selection below starts from the reversed copy, so that
  // slice keeps the executions that have waited longest.
  const oldest = newest.toReversed();
  const oldestWithStatus = (status: string) => oldest.filter(({ record }) => record.status === status);
  // An execution without a score counts as 10, so it can't be among the poor ones.
  const scoreOf = ({ record }: Execution) => record.resumo_pontuacao.nota_normalizada_10 ?? 10;
  // The bound is exclusive: a score of 5.9 is poor, 6 is not.
  const poor = oldest.filter((execution) => scoreOf(execution) < 6);
  // Gives at most 4 + 3 + 3 = 10 rows, in this order. The sort by score is stable, so of two
  // equally poor executions the older one comes first. It sorts in place, which is harmless as
  // filter has made a new array.
  return [
    ...oldestWithStatus('PENDENTE').slice(0, 4),
    ...oldestWithStatus('EM_ANDAMENTO').slice(0, 3),
    ...poor.sort((a, b) => scoreOf(a) - scoreOf(b)).slice(0, 3),
  ];
}

const executionRow = ({ record }: Execution): ExecutionFigures => ({
  id: record.id,
  label: `${formatExecutionNumber(record.numero_execucao)} · ${record.alvo_nome}`,
  formulario: record.formulario_nome,
  executor: record.usuario_nome,
  equipe: record.equipe_nome,
  status: record.status,
  nota_media: record.resumo_pontuacao.nota_normalizada_10,
  finalizado_em: record.finalizado_em,
  iniciado_em: record.iniciado_em,
  created_at: record.created_at,
});

/** One row for each of the period's last days, even without executions. Empty if the whole period has none. */
function dailySeries(executions: Execution[], query: Query, today: string): DayFigures[] {
  if (executions.length === 0) return [];
  const { data_inicio = '', data_fim = today } = query;
  // Groups the same executions twice, as one may count on two days. If it was created on the 3rd
  // and finished on the 5th, it adds to criadas of the 3rd, but to finalizadas and nota_media of
  // the 5th.
  const byDay = (at: 'created_at' | 'finalizado_em') =>
    groupBy(executions, ({ record }: { record: ExecutionRecord }) => dayKeyOf(record[at]));
  const [created, finished] = [byDay('created_at'), byDay('finalizado_em')];
  // Ends at data_fim or today, whichever is earlier, so that no future days appear. The start of
  // the period only removes days from these 31: a start 5 days before the end leaves 6 rows, one
  // 40 days before it leaves all 31. Dates compare correctly as text because the year comes first
  // and the day last.
  return listDaysUpTo(data_fim < today ? data_fim : today, MOST_DAYS)
    .filter((day) => day >= data_inicio)
    .map((data) => ({
      data,
      criadas: created.get(data)?.length ?? 0,
      finalizadas: countWithStatus(finished.get(data) ?? [], 'FINALIZADA'),
      nota_media: averageScore(finished.get(data) ?? []),
    }));
}
