import type { FastifyRequest } from 'fastify';
import type { TargetImportMode } from '../../../../src/client/records/targetImport';
import { type Caller, holds } from '../../access';
import type { Api } from '../../http/api';
import { refusedValue } from '../../http/failures';
import { streamTakeover } from '../../http/recordImport';
import { readSentSheet, sendTemplate } from '../../http/spreadsheets';
import { carryOut, importPlanner } from '../../targets/import/plan';
import { previewImport } from '../../targets/import/preview';
import { COLUMNS, IMPORT_HEADINGS } from '../../targets/import/rows';

export function targetImportRoutes(api: Api): void {
  const { service } = api;
  const mayImport = holds('LOCAIS_IMPORTAR');

  async function readImport(caller: Caller, request: FastifyRequest) {
    const rows = await readSentSheet(request, [COLUMNS.code, COLUMNS.name]);
    const modes = {
      classifications: readMode(request, 'modo_classificacoes'),
      responsibles: readMode(request, 'modo_responsaveis'),
    };
    return { rows, planRow: importPlanner(service, caller, rows, modes) };
  }

  api.guarded('GET /alvos/importacao/modelo', mayImport, (_caller, _request, reply) =>
    sendTemplate(reply, IMPORT_HEADINGS),
  );

  api.guarded('POST /alvos/importacao/preview', mayImport, async (caller, request) => {
    const { rows, planRow } = await readImport(caller, request);
    return { data: previewImport(service.data, caller.portal, rows, planRow) };
  });

  api.guarded('POST /alvos/importacao/confirmar', mayImport, async (caller, request, reply) => {
    const { rows, planRow } = await readImport(caller, request);
    return streamTakeover(reply, rows, (row) => {
      const plan = planRow(row);
      carryOut(service, caller, plan);
      return plan.acao;
    });
  });
}

function readMode(request: FastifyRequest, field: string): TargetImportMode {
  const parts = (request.body ?? {}) as Record<string, { value?: unknown } | undefined>;
  const mode = parts[field]?.value;
  if (mode !== 'ADICIONAR' && mode !== 'REDEFINIR')
    throw refusedValue('Informe como tratar as listas.', field);
  return mode;
}
