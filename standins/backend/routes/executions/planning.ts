/** The planners' list of executions, and the cancellation and export of several at once. */
import { isRecord } from '../../../../src/text/data/records';
import { type Caller, hasPermission, hasPermissionFor } from '../../access';
import { cancelExecution, parseCancelReason } from '../../executions/ending';
import { createExecutionFilter } from '../../executions/planning/filters';
import { buildExecutionsSheet, isKnownColumn, type SheetColumn } from '../../executions/planning/spreadsheet';
import { toExecutionSummary } from '../../executions/planning/summary';
import {
  createVisibilityFilter,
  executionNotFound,
  isPortalUserWith,
  listAllowedScopes,
} from '../../executions/rights';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { Failure, forbidden, refusedValue } from '../../http/failures';
import { SHEET_TYPE } from '../../http/spreadsheets';
import { sendDownload } from '../../http/uploads';

const MOST_EXPORTED = 2000;

export function addPlanningRoutes(api: Api): void {
  const { service } = api;
  const { data, clock } = service;
  const mayList = hasPermissionFor('EXECUCOES_');

  api.guarded('GET /execucoes/escopo-inicial', mayList, (caller) => {
    // The order of the scopes matters, as the last one is recommended: ['PROPRIAS', 'EQUIPE']
    // gives EQUIPE. With an empty list, recommended would be undefined.
    const allowed = listAllowedScopes(caller);
    return { data: { recommended: allowed.at(-1), allowed } };
  });

  api.guarded('GET /execucoes', mayList, (caller, { query }) => {
    // Looking the scope up among the allowed ones both checks it and narrows its type. A missing
    // or empty escopo skips the check, and the visibility filter then gets undefined instead of a
    // scope.
    const reach = query.escopo && listAllowedScopes(caller).find((allowed) => allowed === query.escopo);
    // A scope that the caller may not use is refused outright rather than narrowed, so that a
    // short list isn't mistaken for the full one.
    if (query.escopo && !reach) throw forbidden();
    const isVisible = createVisibilityFilter(data, caller, reach || undefined);
    const isAsked = createExecutionFilter(query);
    // Copying the map's values into an array lets the chain filter and sort without touching the
    // portal's own data. The numbers are compared as numbers, highest first, so 10 comes before 9,
    // which a comparison of texts would reverse.
    return {
      data: [...caller.portal.execucoes.values()]
        .filter((execution) => isAsked(execution.record) && isVisible(execution))
        .map(({ record }) => toExecutionSummary(record))
        .sort((a, b) => Number(b.numero_execucao) - Number(a.numero_execucao)),
    };
  });

  api.guarded(
    'POST /execucoes/cancelar-em-lote',
    isPortalUserWith('EXECUCOES_CANCELAR'),
    (caller, request) => {
      const body = new Body(request.body);
      // Parsed before the loop, so that an unacceptable reason refuses the whole request while no
      // execution has been cancelled yet.
      const reason = parseCancelReason(body.value('motivo_cancelamento'));
      const isVisible = createVisibilityFilter(data, caller);
      const items = readExecutionIds(body).map((id) => {
        const execution = caller.portal.execucoes.get(id);
        const numero_execucao = execution?.record.numero_execucao ?? null;
        // A Failure concerns its own id only and becomes a row with sucesso false, so the loop
        // goes on to the next id. Other exceptions are rethrown and end the request.
        try {
          // An execution that the caller may not see gets the same answer as an unknown id, so the
          // reply doesn't reveal that it exists.
          if (!execution || !isVisible(execution)) throw executionNotFound();
          cancelExecution(service, caller, execution, reason);
          return { id, numero_execucao, sucesso: true, motivo_recusa: null };
        } catch (failure) {
          if (!(failure instanceof Failure)) throw failure;
          return { id, numero_execucao, sucesso: false, motivo_recusa: failure.message };
        }
      });
      // The refused ones are what remains: three items with one success give canceladas 1 and
      // nao_canceladas 2. Repeated ids count once, as readExecutionIds has already merged them.
      const canceladas = items.filter(({ sucesso }) => sucesso).length;
      return { data: { canceladas, nao_canceladas: items.length - canceladas, items } };
    },
  );

  api.guarded(
    'POST /execucoes/exportacao',
    hasPermission('EXECUCOES_EXPORTAR'),
    async (caller, request, reply) => {
      const body = new Body(request.body);
      const ids = readExecutionIds(body);
      // Counts distinct ids: 2001 entries with one repeated make 2000 and are accepted. Ids that
      // the caller can't see still count here, as they are dropped later.
      if (ids.length === 0 || ids.length > MOST_EXPORTED) {
        throw refusedValue(`Exporte de 1 a ${MOST_EXPORTED} registros por vez.`, 'execucao_ids');
      }
      const bytes = await buildExecutionsSheet(
        findVisibleRecords(caller, ids),
        readColumns(body.value('colunas_grid')),
      );
      return sendDownload(
        reply,
        { bytes, tipo: SHEET_TYPE, updated_at: clock.timestamp() },
        'execucoes.xlsx',
      );
    },
  );

  /** In the order of `ids`, without executions that the caller may not see. */
  function findVisibleRecords(caller: Caller, ids: string[]) {
    const isVisible = createVisibilityFilter(data, caller);
    // An unknown id yields an empty array, which flatMap drops, so the sheet skips it without an
    // error.
    const found = ids.flatMap((id) => caller.portal.execucoes.get(id) ?? []);
    return found.filter(isVisible).map(({ record }) => record);
  }
}

function readExecutionIds(body: Body): string[] {
  const ids = body.value('execucao_ids');
  if (!Array.isArray(ids)) throw refusedValue('Informe uma lista.', 'execucao_ids');
  // Ids become text before duplicates are removed, so 5 and "5" count as one. A Set keeps the
  // place of the first occurrence: b, a, b gives b, a.
  return [...new Set(ids.map(String))];
}

function readColumns(value: unknown): SheetColumn[] {
  // Entries that aren't records or whose key is unknown are dropped silently. A value that isn't
  // an array gives no columns, which the check below refuses.
  const columns = (Array.isArray(value) ? value : []).flatMap((column) =>
    isRecord(column) && isKnownColumn(column.key) ? [{ key: column.key, label: String(column.label) }] : [],
  );
  // Checked on the columns that are left: an unknown key in front of numero_execucao does no harm,
  // but a known one does.
  if (columns[0]?.key !== 'numero_execucao') throw refusedValue('Informe as colunas.', 'colunas_grid');
  return columns;
}
