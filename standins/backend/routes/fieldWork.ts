/**
 * The work package that phones download each day, and the upload of executions that were filled without a connection.
 */
import { isUuid } from '../../../src/text/data/identifiers';
import { isRecord } from '../../../src/text/data/records';
import { type AccessRule, either, hasPermission, signedIn } from '../access';
import { findExecution, isPortalUserWith } from '../executions/rights';
import { findExecutionOnPhone } from '../field/findExecutionOnPhone';
import { findPackageReceipt, processPackage } from '../field/packageUpload';
import { readGrantForPhoneCopy } from '../field/phoneGrant';
import { openUploadSession, storeChunk, toUploadSession } from '../field/phoneUploads';
import { analyseConflict, parseAnalysis } from '../field/reconciliation/analysis';
import { parseResolution, resolveConflict } from '../field/reconciliation/apply';
import { createBaseline } from '../field/reconciliation/baseline';
import { refuseUpload } from '../field/upload/acceptance';
import { processUpload } from '../field/upload/processUpload';
import { assertPackageBelongsToPhone, parsePackage, parseUploadRequest } from '../field/upload/request';
import { buildPreparation } from '../field/workPackage/items';
import { buildWorkPackagePage } from '../field/workPackage/pages';
import type { Api } from '../http/api';
import { Body } from '../http/body';
import { forbidden, notFound, unreadableRequest } from '../http/failures';

/**
 * One of these five permissions is enough, since each of them implies work with executions.
 */
const seesExecutions = either(
  ...['VISUALIZAR', 'INICIAR', 'RESPONDER', 'FINALIZAR', 'EDITAR'].map((action) =>
    hasPermission(`EXECUCOES_${action}`),
  ),
);
/**
 * A caller needs both the permission for activities and one of those for executions, because the
 * package serves both.
 */
const mayDownload: AccessRule = (caller) =>
  hasPermission('ATIVIDADES_VISUALIZAR')(caller) && seesExecutions(caller);
/**
 * Starting and answering are both required, as an upload can bring an execution that was begun and
 * filled on the phone.
 */
const mayUpload: AccessRule = (caller) =>
  isPortalUserWith('EXECUCOES_INICIAR')(caller) && hasPermission('EXECUCOES_RESPONDER')(caller);

/**
 * Extends mayUpload, so whoever may finish may also upload. Routes that can end an execution use
 * this stricter rule.
 */
const mayFinish: AccessRule = (caller) => mayUpload(caller) && hasPermission('EXECUCOES_FINALIZAR')(caller);

export function addFieldWorkRoutes(api: Api): void {
  const { service } = api;
  const { data, serverId, clock } = service;

  api.guarded('POST /execucoes/minha-rotina/pacote', mayDownload, (caller, { headers, body }) => {
    // The grant comes from the headers and is read before the body, so a problem with the phone is
    // reported ahead of a malformed request.
    const phone = readGrantForPhoneCopy(service, headers);
    return { data: buildWorkPackagePage(serverId, caller, phone, readPackageRequest(body)) };
  });

  api.guarded(
    'POST /execucoes/:id/sincronizacao-local/db-first',
    mayUpload,
    (caller, { headers, params, body }) => {
      const phone = readGrantForPhoneCopy(service, headers);
      const request = parseUploadRequest(body);
      // The route's own rule can't cover this, since whether the phone wants to finish is known
      // only after parsing. The check stands before processUpload, so a refused finish doesn't
      // store the answers that came with it.
      if (request.finish_requested && !mayFinish(caller)) throw forbidden();
      return { data: processUpload(service, caller, phone, params.id, request) };
    },
  );

  api.guarded(
    'GET /execucoes/:id/sincronizacao-local/preparacao',
    mayUpload,
    (caller, { headers, params }) => {
      // The grant isn't used further, so the call serves purely as a check of the headers. The
      // same holds for the other handlers that ignore its result.
      readGrantForPhoneCopy(service, headers);
      return { data: buildPreparation(findExecution(data, caller, params.id)) };
    },
  );

  // Unlike the db-first route, this one demands the right to finish from the start, whatever the
  // package holds.
  api.guarded('POST /execucoes/:id/sincronizacao-local', mayFinish, (caller, { headers, params, body }) => {
    const phone = readGrantForPhoneCopy(service, headers);
    return { data: processPackage(service, caller, phone, params.id, parsePackage(body)) };
  });

  api.guarded(
    'GET /execucoes/:id/sincronizacao-local/recibo',
    mayUpload,
    (caller, { headers, params, query }) => {
      readGrantForPhoneCopy(service, headers);
      // The receipt is looked up by execution and package id, which lets a phone that missed the
      // reply ask what became of its package.
      return { data: findPackageReceipt(caller, params.id, query.package_id) };
    },
  );

  api.guarded('POST /execucoes/:id/reconciliacao/preparacao', mayUpload, (caller, request) => {
    const phone = readGrantForPhoneCopy(service, request.headers);
    const execution = findExecution(data, caller, request.params.id);
    // The execution is looked up first, so a missing one is reported before a missing
    // preparation_id.
    return { data: createBaseline(service, phone, execution, new Body(request.body).text('preparation_id')) };
  });

  api.guarded('POST /execucoes/:id/reconciliacao/analise', mayUpload, (caller, { headers, params, body }) => {
    const phone = readGrantForPhoneCopy(service, headers);
    const analysis = parseAnalysis(body);
    // Ties the package to both this phone and the execution in the path before anything is
    // analysed. Without it, a package made for another execution could be compared with this one.
    assertPackageBelongsToPhone(service, phone, params.id, analysis.original_package);
    return { data: analyseConflict(service, caller, findExecutionOnPhone(caller, params.id), analysis) };
  });

  api.guarded('POST /execucoes/:id/reconciliacao/aplicar', mayFinish, (caller, { headers, params, body }) => {
    const phone = readGrantForPhoneCopy(service, headers);
    const resolution = parseResolution(body);
    // A resolution contains the analysis it rests on, so the original package sits one level
    // deeper than in the analysis route. Ownership is checked again, because this request arrives
    // separately and carries its own copy.
    assertPackageBelongsToPhone(service, phone, params.id, resolution.analysis.original_package);
    return { data: resolveConflict(service, caller, findExecutionOnPhone(caller, params.id), resolution) };
  });

  api.guarded(
    'GET /execucoes/:id/sincronizacao-local/diagnostico',
    signedIn,
    (caller, { headers, params }) => {
      readGrantForPhoneCopy(service, headers);
      const { record } = findExecutionOnPhone(caller, params.id);
      // The lookup can return an execution that has since been deleted. The phone then gets the
      // refusal REMOVIDA instead of a status that would suggest that the work can go on.
      if (caller.portal.execucoes_excluidas.has(record.id)) refuseUpload('REMOVIDA');
      return { data: { execution: { status: record.status } } };
    },
  );

  api.guarded(
    'POST /execucoes/:id/midias-offline/sessoes',
    mayUpload,
    (caller, { headers, params, body }) => {
      readGrantForPhoneCopy(service, headers);
      const execution = findExecutionOnPhone(caller, params.id);
      // Opening yields the stored upload, and toUploadSession turns it into the form that the
      // phone sees. The route that reads a session uses the same conversion, so both replies have
      // the same shape.
      return { data: toUploadSession(execution, openUploadSession(clock, execution, new Body(body))) };
    },
  );

  api.guarded(
    'GET /execucoes/:id/midias-offline/sessoes/:sessionId',
    mayUpload,
    (caller, { headers, params }) => {
      readGrantForPhoneCopy(service, headers);
      const execution = findExecutionOnPhone(caller, params.id);
      return { data: toUploadSession(execution, findUpload(execution, params.sessionId)) };
    },
  );

  api.guarded(
    'PUT /execucoes/:id/midias-offline/sessoes/:sessionId/chunks',
    mayUpload,
    (caller, { headers, params, body }) => {
      readGrantForPhoneCopy(service, headers);
      const execution = findExecutionOnPhone(caller, params.id);
      const upload = findUpload(execution, params.sessionId);
      // A chunk has to arrive as raw bytes. A body that was parsed as JSON, or none at all, is not
      // a Buffer and is refused before the session is touched.
      if (!Buffer.isBuffer(body)) throw unreadableRequest();
      // A chunk that is sent again after the session has left RECEIVING is ignored, and the phone
      // simply learns the present status. It can therefore repeat a request whose reply was lost.
      if (toUploadSession(execution, upload).status === 'RECEIVING') {
        // Headers are text, so an offset of "4096" is turned into the number 4096, while the
        // checksum is passed on as it came.
        storeChunk(upload, Number(headers['x-chunk-offset']), headers['x-chunk-sha256'], body);
      }
      // the other members never change, and the phone got them when it opened the upload session
      const { status, upload_needed, received_bytes } = toUploadSession(execution, upload);
      return { data: { status, upload_needed, received_bytes } };
    },
  );
}

/**
 * Searches the uploads of this one execution, so a session id that belongs to another execution is
 * answered as not found.
 */
function findUpload({ campo }: ReturnType<typeof findExecutionOnPhone>, sessionId: string) {
  const upload = campo.envios_midia.find(({ session_id }) => session_id === sessionId);
  if (!upload) throw notFound();
  return upload;
}

/**
 * The limit is inclusive: 1000 known entries are accepted and 1001 are refused.
 */
const MAX_KNOWN = 1000;

function readPackageRequest(body: unknown) {
  // A body that isn't a record is replaced by an empty one, so destructuring can't fail and the
  // missing version leads to the refusal below.
  const { version, known, cursor } = isRecord(body) ? body : {};
  const isReadable =
    version === 1 &&
    Array.isArray(known) &&
    known.length <= MAX_KNOWN &&
    known.every((entry) => isRecord(entry) && isUuid(entry.id) && typeof entry.version === 'string') &&
    (cursor === undefined || typeof cursor === 'string');
  // A single bad entry makes the whole request unreadable, as skipping it would hide from the
  // phone that its list wasn't understood. An empty list of known entries is fine, and the cursor
  // may be left out, but null is refused.
  if (!isReadable) throw unreadableRequest();
  return { version: 1 as const, known, cursor };
}
