/** Filters the planners' list of executions. */
import type { ExecutionRecord } from '../../../../src/form/records/executionRecords';
import { formatExecutionNumber } from '../../../../src/text/executionNumbers';
import { createTextSearch } from '../../../../src/text/textSearch';
import { dayKeyOf } from '../../../../src/text/time/dates';

type Query = Partial<Record<string, string>>;
type Test = (record: ExecutionRecord) => boolean;

/** Query parameters, each with the member of the execution that must have the same value. */
const EXACT_FILTERS: [parameter: string, member: keyof ExecutionRecord][] = [
  ['alvo_id', 'alvo_id'],
  ['numero_execucao', 'numero_execucao'],
  ['usuario_id', 'usuario_id'],
  ['executor_real_id', 'executor_real_usuario_id'],
  ['responsavel_alvo_usuario_id', 'responsavel_alvo_usuario_id'],
];

/**
 * Each entry gives the day that is compared, or null if the record has none. The parameter is a
 * prefix, to which `_de` and `_ate` are added for the two bounds.
 */
const PERIOD_FILTERS: [parameter: string, dayOf: (record: ExecutionRecord) => string | null][] = [
  ['criacao', ({ created_at }) => dayKeyOf(created_at)],
  ['data_programada', ({ data_programada_data }) => data_programada_data],
  ['conclusao', ({ finalizado_em }) => dayKeyOf(finalizado_em)],
];

/**
 * Builds the tests once per query and leaves out those without a parameter. A record must pass all
 * that remain.
 */
export function createExecutionFilter(query: Query): Test {
  const tests = [
    ...EXACT_FILTERS.flatMap(([parameter, member]): Test[] => {
      const wanted = query[parameter];
      // Compares as text, since query values are strings: "42" matches the number 42.
      return wanted === undefined ? [] : [(record) => String(record[member]) === wanted];
    }),
    ...PERIOD_FILTERS.flatMap(([parameter, dayOf]): Test[] => {
      // For "criacao" this reads `criacao_de` and `criacao_ate`. One bound is enough, and the
      // other side then stays open.
      const { [`${parameter}_de`]: first, [`${parameter}_ate`]: last } = query;
      return first || last ? [(record) => isDayWithin(dayOf(record), first, last)] : [];
    }),
    createSearchFilter(query.busca),
  ];
  return (record) => tests.every((test) => test(record));
}

/**
 * Days in ISO form sort as text, so "2024-03-09" comes before "2024-03-10" and both bounds are
 * included. A record without the day never matches, so a period for `conclusao` leaves out
 * executions that have no end date.
 */
const isDayWithin = (day: string | null, first = '', last = '9999-12-31') =>
  day !== null && day >= first && day <= last;

/** The client searches the returned rows again by the same texts, so matches in other texts would be lost. */
const createSearchFilter = (text = ''): Test =>
  createTextSearch((record: ExecutionRecord) => [
    record.numero_execucao,
    formatExecutionNumber(record.numero_execucao),
    record.formulario_nome,
    record.alvo_nome,
    record.alvo_codigo_externo,
    record.equipe_nome,
    record.usuario_nome,
    codeAndName(record.finalizado_por_codigo, record.finalizado_por_nome),
    record.status,
  ])(text);

/**
 * A missing part leaves no stray separator: null and "Ana" give "Ana", and two missing parts give
 * an empty text.
 */
export const codeAndName = (code: string | null, name: string | null) =>
  [code, name].filter(Boolean).join(' - ');
