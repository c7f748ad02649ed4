/** Selects and counts the executions behind the figures of the dashboard and the reports. */
import { dayKeyOf } from '../../../../src/text/time/dates';
import { DAY } from '../../clock';
import type { Portal } from '../../data/backendData';
import type { Execution } from '../../data/executions';

export type Query = Partial<Record<string, string>>;

const CHOICES = ['status', 'equipe_id', 'formulario_id', 'alvo_id', 'usuario_id'] as const;

/** The query's period filters by the day on which an execution was created. */
export function filterExecutions({ execucoes }: Portal, query: Query): Execution[] {
  const { data_inicio: first = '', data_fim: last = '9999-12-31' } = query;
  const chosen = CHOICES.filter((name) => query[name] !== undefined);
  return [...execucoes.values()].filter(({ record }) => {
    if (!chosen.every((name) => record[name] === query[name])) return false;
    const day = dayKeyOf(record.created_at) ?? '';
    return first <= day && day <= last;
  });
}

export const countWithStatus = (executions: Execution[], status: string): number =>
  executions.filter(({ record }) => record.status === status).length;

/** Share of finished executions, from 0 to 1. */
export const completionRate = (executions: Execution[]) =>
  executions.length > 0 ? countWithStatus(executions, 'FINALIZADA') / executions.length : null;

export function averageScore(executions: Execution[]): number | null {
  const scores = executions.flatMap(({ record }) => record.resumo_pontuacao.nota_normalizada_10 ?? []);
  return scores.length > 0 ? scores.reduce((sum, score) => sum + score, 0) / scores.length : null;
}

export const countEvidence = (executions: Execution[]): number =>
  executions.reduce((sum, { midias }) => sum + midias.length, 0);

/** Ids of the different targets, or users, of all executions that were started. */
export const distinctIdsOfStarted = (executions: Execution[], key: 'alvo_id' | 'usuario_id'): Set<string> =>
  new Set(executions.filter(({ record }) => record.iniciado_em).map(({ record }) => record[key]));

/** Returns the dates of `amount` days in a row, of which `last` is the last one. */
export function listDaysUpTo(last: string, amount: number): string[] {
  const end = Date.parse(last);
  return Array.from({ length: amount }, (_, index) =>
    new Date(end - (amount - 1 - index) * DAY).toISOString().slice(0, 10),
  );
}
