/** Imports executions from a spreadsheet. Users with a global role may do so, too. */
import type { FastifyRequest } from 'fastify';
import type { ExecutionImportRow } from '../../../../src/client/records/executionImport';
import { type Caller, hasPermission } from '../../access';
import type { Execution } from '../../data/executions';
import { createExecution } from '../../executions/creation/assignment';
import { notifyAssignees } from '../../executions/creation/notifyAssignees';
import { runOncePerKey } from '../../executions/creation/runOncePerKey';
import {
  createImportRowPlanner,
  IMPORT_HEADINGS,
  REQUIRED_HEADINGS,
} from '../../executions/creation/sheetRows';
import { digestOf } from '../../field/digest';
import type { Api } from '../../http/api';
import {
  importRows,
  readUploadedSheet,
  type SheetRow,
  sendTemplate,
  streamImport,
} from '../../http/spreadsheets';

/**
 * Preview and confirmation read the sheet and plan its rows with the same functions. Only the
 * confirmation acts on the resulting orders, and it plans the rows again instead of relying on an
 * earlier preview.
 */
export function addExecutionImportRoutes(api: Api): void {
  const { service } = api;
  const mayImport = hasPermission('EXECUCOES_IMPORTAR');

  api.guarded('GET /execucoes/importacao/modelo', mayImport, (_caller, _request, reply) =>
    sendTemplate(reply, IMPORT_HEADINGS),
  );

  api.guarded('POST /execucoes/importacao/preview', mayImport, async (caller, request) => {
    const sent = await readUploadedSheet(request, REQUIRED_HEADINGS);
    // One planner handles all rows in the order of the sheet. Only its reports are kept and the
    // orders are dropped, so the preview creates no executions.
    const rows = sent.map(createImportRowPlanner(service, caller)).map(({ report: told }) => told);
    const count = (status: ExecutionImportRow['status']) =>
      rows.filter((row) => row.status === status).length;
    const summary = {
      total: rows.length,
      prontas: count('PRONTA'),
      aviso: count('AVISO'),
      erro: count('ERRO'),
    };
    return { data: { summary, rows } };
  });

  api.guarded('POST /execucoes/importacao/confirmar', mayImport, async (caller, request, reply) => {
    const rows = await readUploadedSheet(request, REQUIRED_HEADINGS);
    // The digest covers the cells under the known headings, not the bytes of the file. A sheet
    // that was saved again with the same values gives the same digest, even if it has further
    // columns.
    const digest = digestOf(rows.map((row) => IMPORT_HEADINGS.map(row.cell)));
    // idempotency key: if the stream breaks off, the client sends the same file again
    const key = readIdempotencyKey(request) ?? digest;
    return streamImport(reply, async (report) => {
      // `report` is used only while `create` runs; a repeated import passes on the stored result.
      const { result } = await runOncePerKey(caller, key, digest, () => create(caller, rows, report));
      return result;
    });
  });

  async function create(caller: Caller, rows: SheetRow[], report: Parameters<typeof importRows>[2]) {
    const planRow = createImportRowPlanner(service, caller);
    const told: ExecutionImportRow[] = [];
    const created: Execution[] = [];
    const importRow = (row: SheetRow) => {
      const planned = planRow(row);
      // Reports are collected before rows without an order are left out, so the result explains
      // the skipped rows, too. The number set below still reaches the result, because `told` holds
      // the same object.
      told.push(planned.report);
      if (!planned.order) return;
      const execution = createExecution(service, caller, planned.order.assignment, planned.order.plan);
      planned.report.numero_execucao = execution.record.numero_execucao;
      created.push(execution);
    };
    await importRows(rows, importRow, report);
    // One call after the last row, so the assignees' notices are based on the whole import and not
    // on single rows.
    notifyAssignees(service, created);
    // Every row either creates one execution or counts as an error: 10 rows with 7 created give 3,
    // both for `erro` and for `ignoradas`.
    const erro = rows.length - created.length;
    return { summary: { total: rows.length, criadas: created.length, ignoradas: erro, erro }, rows: told };
  }
}

/**
 * Form fields arrive as objects with a `value`, unlike in a JSON body. Surrounding spaces are cut,
 * and a blank key counts as none, which makes the caller use the digest.
 */
function readIdempotencyKey(request: FastifyRequest): string | null {
  const parts = (request.body ?? {}) as Record<string, { value?: unknown } | undefined>;
  const key = parts.chave_idempotencia?.value;
  return typeof key === 'string' && key.trim() ? key.trim() : null;
}
