import type { FastifyRequest } from 'fastify';
import { type Caller, holds } from '../../access';
import type { Api } from '../../http/api';
import { streamTakeover } from '../../http/recordImport';
import { readSentSheet, sendTemplate } from '../../http/spreadsheets';
import {
  IMPORT_HEADINGS,
  importPlanner,
  previewUsers,
  REQUIRED_HEADINGS,
  takeOverUser,
} from '../../people/users/import';

export function userImportRoutes(api: Api): void {
  const { service } = api;
  const mayImport = holds('USUARIOS_CRIAR');

  async function readImport(caller: Caller, request: FastifyRequest) {
    const rows = await readSentSheet(request, REQUIRED_HEADINGS);
    return { rows, planRow: importPlanner(service, caller, rows) };
  }

  api.guarded('GET /usuarios/importacao/modelo', mayImport, (_caller, _request, reply) =>
    sendTemplate(reply, IMPORT_HEADINGS),
  );

  api.guarded('POST /usuarios/importacao/preview', mayImport, async (caller, request) => {
    const { rows, planRow } = await readImport(caller, request);
    return { data: previewUsers(rows, planRow) };
  });

  api.guarded('POST /usuarios/importacao/confirmar', mayImport, async (caller, request, reply) => {
    const { rows, planRow } = await readImport(caller, request);
    return streamTakeover(reply, rows, (row) => takeOverUser(service, caller, planRow(row)));
  });
}
