/**
 * The work package that phones download each day, and the upload of executions that were filled without a connection.
 */
import { isUuid } from '../../../src/text/data/identifiers';
import { isRecord } from '../../../src/text/data/records';
import { type AccessRule, either, hasPermission, signedIn } from '../access';
import { operatorWith } from '../executions/rights';
import { findHeldExecution } from '../field/heldExecution';
import { phoneWithCopy } from '../field/phone';
import { openUpload, receiveChunk, uploadSession } from '../field/phoneUploads';
import { refuseUpload } from '../field/upload/outcome';
import { readUploadRequest } from '../field/upload/request';
import { processUpload } from '../field/upload/upload';
import { workPackagePage } from '../field/workPackage/pages';
import type { Api } from '../http/api';
import { Body } from '../http/body';
import { Failure, forbidden, notFound } from '../http/failures';

const seesExecutions = either(
  ...['VISUALIZAR', 'INICIAR', 'RESPONDER', 'FINALIZAR', 'EDITAR'].map((action) =>
    hasPermission(`EXECUCOES_${action}`),
  ),
);
const mayDownload: AccessRule = (caller) =>
  hasPermission('ATIVIDADES_VISUALIZAR')(caller) && seesExecutions(caller);
const mayUpload: AccessRule = (caller) =>
  operatorWith('EXECUCOES_INICIAR')(caller) && hasPermission('EXECUCOES_RESPONDER')(caller);

export function addFieldWorkRoutes(api: Api): void {
  const { service } = api;
  const { serverId, clock } = service;

  api.guarded('POST /execucoes/minha-rotina/pacote', mayDownload, (caller, { headers, body }) => {
    const phone = phoneWithCopy(service, headers);
    return { data: workPackagePage(serverId, caller, phone, readPackageRequest(body)) };
  });

  api.guarded(
    'POST /execucoes/:id/sincronizacao-local/db-first',
    mayUpload,
    (caller, { headers, params, body }) => {
      const phone = phoneWithCopy(service, headers);
      const request = readUploadRequest(body);
      if (request.finish_requested && !hasPermission('EXECUCOES_FINALIZAR')(caller)) throw forbidden();
      return { data: processUpload(service, caller, phone, params.id, request) };
    },
  );

  api.guarded(
    'GET /execucoes/:id/sincronizacao-local/diagnostico',
    signedIn,
    (caller, { headers, params }) => {
      phoneWithCopy(service, headers);
      const { record } = findHeldExecution(caller, params.id);
      if (caller.portal.execucoes_excluidas.has(record.id)) refuseUpload('REMOVIDA');
      return { data: { execution: { status: record.status } } };
    },
  );

  api.guarded(
    'POST /execucoes/:id/midias-offline/sessoes',
    mayUpload,
    (caller, { headers, params, body }) => {
      phoneWithCopy(service, headers);
      const execution = findHeldExecution(caller, params.id);
      return { data: uploadSession(execution, openUpload(clock, execution, new Body(body))) };
    },
  );

  api.guarded(
    'GET /execucoes/:id/midias-offline/sessoes/:sessionId',
    mayUpload,
    (caller, { headers, params }) => {
      phoneWithCopy(service, headers);
      const execution = findHeldExecution(caller, params.id);
      return { data: uploadSession(execution, findUpload(execution, params.sessionId)) };
    },
  );

  api.guarded(
    'PUT /execucoes/:id/midias-offline/sessoes/:sessionId/chunks',
    mayUpload,
    (caller, { headers, params, body }) => {
      phoneWithCopy(service, headers);
      const execution = findHeldExecution(caller, params.id);
      const upload = findUpload(execution, params.sessionId);
      if (!Buffer.isBuffer(body)) throw unreadableRequest();
      if (uploadSession(execution, upload).status === 'RECEIVING') {
        receiveChunk(upload, Number(headers['x-chunk-offset']), headers['x-chunk-sha256'], body);
      }
      // the other members never change, and the phone got them when it opened the upload session
      const { status, upload_needed, received_bytes } = uploadSession(execution, upload);
      return { data: { status, upload_needed, received_bytes } };
    },
  );
}

const unreadableRequest = () => new Failure(400, 'INVALID_REQUEST', 'A requisição não pôde ser lida.');

function findUpload({ campo }: ReturnType<typeof findHeldExecution>, sessionId: string) {
  const upload = campo.envios_midia.find(({ session_id }) => session_id === sessionId);
  if (!upload) throw notFound();
  return upload;
}

const MAX_KNOWN = 1000;

function readPackageRequest(body: unknown) {
  const { version, known, cursor } = isRecord(body) ? body : {};
  const isReadable =
    version === 1 &&
    Array.isArray(known) &&
    known.length <= MAX_KNOWN &&
    known.every((entry) => isRecord(entry) && isUuid(entry.id) && typeof entry.version === 'string') &&
    (cursor === undefined || typeof cursor === 'string');
  if (!isReadable) throw unreadableRequest();
  return { version: 1 as const, known, cursor };
}
