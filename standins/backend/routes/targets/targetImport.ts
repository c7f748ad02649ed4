/*
 * Serves the import of targets from a spreadsheet in three steps: an empty template, a preview
 * that only reports, and a confirmation that saves. Preview and confirmation both read the upload
 * afresh and build the same kind of row planner from it. Nothing is kept between the two requests,
 * so the client has to send the file and its modes again to confirm.
 */
import type { FastifyRequest } from 'fastify';
import type { TargetImportMode } from '../../../../src/client/records/targetImport';
import { type Caller, hasPermission } from '../../access';
import type { Api } from '../../http/api';
import { refusedValue } from '../../http/failures';
import { streamRecordImport } from '../../http/recordImport';
import { readUploadedSheet, sendTemplate } from '../../http/spreadsheets';
import { createTargetImportPlanner, importTarget } from '../../targets/import/plan';
import { previewTargetImport } from '../../targets/import/preview';
import { COLUMNS, IMPORT_HEADINGS } from '../../targets/import/rows';

export function addTargetImportRoutes(api: Api): void {
  const { service } = api;
  const mayImport = hasPermission('LOCAIS_IMPORTAR');

  // The planner gets all rows at once, besides being called for each, because some errors depend
  // on other rows, such as a code that appears twice.
  async function readImport(caller: Caller, request: FastifyRequest) {
    const rows = await readUploadedSheet(request, [COLUMNS.code, COLUMNS.name]);
    const modes = {
      classifications: readImportMode(request, 'modo_classificacoes'),
      responsibles: readImportMode(request, 'modo_responsaveis'),
    };
    return { rows, planRow: createTargetImportPlanner(service, caller, rows, modes) };
  }

  api.guarded('GET /alvos/importacao/modelo', mayImport, (_caller, _request, reply) =>
    sendTemplate(reply, IMPORT_HEADINGS),
  );

  api.guarded('POST /alvos/importacao/preview', mayImport, async (caller, request) => {
    const { rows, planRow } = await readImport(caller, request);
    return { data: previewTargetImport(service.data, caller.portal, rows, planRow) };
  });

  api.guarded('POST /alvos/importacao/confirmar', mayImport, async (caller, request, reply) => {
    const { rows, planRow } = await readImport(caller, request);
    // Plans and saves one row in the same callback. importTarget is called whatever action the
    // plan holds, so this route doesn't sort out the rows with errors itself. The returned action
    // is what the final summary counts.
    return streamRecordImport(reply, rows, (row) => {
      const plan = planRow(row);
      importTarget(service, caller, plan);
      return plan.acao;
    });
  });
}

/**
 * Reads a text part of the multipart form, which arrives as an object with a value. There is no
 * default: a missing or unknown mode is refused and the field is named in the failure.
 */
function readImportMode(request: FastifyRequest, field: string): TargetImportMode {
  const parts = (request.body ?? {}) as Record<string, { value?: unknown } | undefined>;
  const mode = parts[field]?.value;
  if (mode !== 'ADICIONAR' && mode !== 'REDEFINIR')
    throw refusedValue('Informe como tratar as listas.', field);
  return mode;
}
