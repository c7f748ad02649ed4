/*
 * Offers the import of users from a spreadsheet in three steps: download a template, preview the
 * result, confirm. Preview and confirmation read the upload and plan its rows through the same
 * function, so they judge a row by the same rules. Nothing is kept between the two, so the client
 * has to send the file again to confirm it.
 */
import type { FastifyRequest } from 'fastify';
import { type Caller, hasPermission } from '../../access';
import type { Api } from '../../http/api';
import { streamRecordImport } from '../../http/recordImport';
import { readUploadedSheet, sendTemplate } from '../../http/spreadsheets';
import {
  createUserImportPlanner,
  IMPORT_HEADINGS,
  importUser,
  previewUserImport,
  REQUIRED_HEADINGS,
} from '../../people/users/import';

export function addUserImportRoutes(api: Api): void {
  const { service } = api;
  const mayImport = hasPermission('USUARIOS_CRIAR');

  // The planner is given all rows at once, as some errors, such as an email that occurs twice,
  // can't be seen from a single row.
  async function readImport(caller: Caller, request: FastifyRequest) {
    const rows = await readUploadedSheet(request, REQUIRED_HEADINGS);
    return { rows, planRow: createUserImportPlanner(service, caller, rows) };
  }

  api.guarded('GET /usuarios/importacao/modelo', mayImport, (_caller, _request, reply) =>
    sendTemplate(reply, IMPORT_HEADINGS),
  );

  api.guarded('POST /usuarios/importacao/preview', mayImport, async (caller, request) => {
    const { rows, planRow } = await readImport(caller, request);
    return { data: previewUserImport(rows, planRow) };
  });

  api.guarded('POST /usuarios/importacao/confirmar', mayImport, async (caller, request, reply) => {
    const { rows, planRow } = await readImport(caller, request);
    // Planning happens inside the callback, when a row's turn comes, and its outcome goes straight
    // to importUser.
    return streamRecordImport(reply, rows, (row) => importUser(service, caller, planRow(row)));
  });
}
