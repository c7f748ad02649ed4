/** Evidence of executions, and the images that illustrate their questions. */
import { type Caller, hasPermission, signedIn } from '../../access';
import type { Execution, Media } from '../../data/executions';
import { findQuestion } from '../../executions/filling/answers';
import { parseUploadedMedia, saveUploadedMedia } from '../../executions/filling/browserUploads';
import {
  assertCanFill,
  assertExecutionOpen,
  canFillExecution,
  canFinishExecution,
  canOpenReview,
  findExecution,
  isPortalUser,
} from '../../executions/rights';
import { buildIllustrationHeaders } from '../../field/illustrations';
import type { Api } from '../../http/api';
import { Failure, forbidden, notFound } from '../../http/failures';
import { sendFile } from '../../http/uploads';

/**
 * Removed media stay with the execution in a second list. They can't be downloaded any more, but
 * they let repeated uploads and deletions be recognised.
 */
export function addExecutionMediaRoutes(api: Api): void {
  const { data, clock } = api.service;

  api.guarded('GET /execucoes/:id/midias', signedIn, (caller, { params }) => {
    const execution = findExecution(data, caller, params.id);
    // Being able to find an execution doesn't include its evidence, which has its own rule.
    if (!maySeeMedia(caller, execution)) throw forbidden();
    return { data: execution.midias.map(withoutBytes) };
  });

  api.guarded('POST /midias/upload', isPortalUser, async (caller, request, reply) => {
    const sent = await parseUploadedMedia(request);
    const execution = findExecution(data, caller, sent.execucao_id);
    assertCanFill(caller, execution);
    const { record, midias, midias_removidas } = execution;
    // Removed items are searched as well, so a late retry doesn't bring back a photo that was
    // deleted in the meantime.
    const stored = [...midias, ...midias_removidas].find(
      ({ client_upload_id }) => sent.client_upload_id === client_upload_id,
    );
    // The second condition matters: without an id, `undefined` would match any stored item that
    // has none either, and a new photo would be taken for a repeat. This comes before the check
    // for an open execution, so a retry is still answered after the finish.
    if (stored && sent.client_upload_id) return { data: withoutBytes(stored) };
    const answer = record.respostas.find(({ id }) => id === sent.resposta_id);
    if (!answer) throw notFound();
    assertExecutionOpen(execution);
    const question = findQuestion(record, answer.pergunta_id);
    reply.code(201);
    return { data: withoutBytes(saveUploadedMedia(clock, execution, question, sent)) };
  });

  api.guarded('GET /midias/:id/download', signedIn, (caller, { params }, reply) => {
    const { execution, media, isRemoved } = findMedia(caller, params.id);
    if (isRemoved) throw notFound();
    // Those who may open the review get the file directly. For others, findMedia has checked
    // nothing, so findExecution is called just for its access check and its result is ignored.
    if (!canOpenReview(data, caller, execution)) {
      findExecution(data, caller, execution.record.id);
      if (!maySeeMedia(caller, execution)) throw forbidden();
    }
    return sendFile(reply, media.arquivo);
  });

  api.guarded('DELETE /midias/:id', isPortalUser, (caller, { params }) => {
    const { execution, media, isRemoved } = findMedia(caller, params.id);
    assertCanFill(caller, findExecution(data, caller, execution.record.id));
    // Deleting twice is no error, and a repeat is accepted even if the execution has been closed
    // since.
    if (isRemoved) return;
    assertExecutionOpen(execution);
    // The item moves from one list to the other. Dropping it altogether would make a repeated
    // upload look new.
    execution.midias = execution.midias.filter((other) => other !== media);
    execution.midias_removidas.push(media);
  });

  api.guarded(
    'GET /execucoes/:id/perguntas/:perguntaId/imagem-ilustrativa',
    signedIn,
    (caller, { params }, reply) => {
      const execution = findExecution(data, caller, params.id);
      // The path is taken from the question as held in this execution's record; the image itself
      // comes from the portal.
      const path = findQuestion(execution.record, params.perguntaId).imagem_ilustrativa_caminho ?? '';
      const image = caller.portal.imagens_perguntas.get(path);
      if (!image) throw new Failure(404, 'QUESTION_IMAGE_FILE_NOT_FOUND', 'Esta pergunta não tem imagem.');
      reply.headers(buildIllustrationHeaders(execution, path, image));
      return sendFile(reply, image);
    },
  );
}

/**
 * One of these is enough: the permission to view media, being the assigned or the actual executor,
 * or the right to fill or finish the execution.
 */
function maySeeMedia(caller: Caller, execution: Execution): boolean {
  const { usuario_id, executor_real_usuario_id } = execution.record;
  return (
    hasPermission('MIDIAS_VISUALIZAR')(caller) ||
    [usuario_id, executor_real_usuario_id].includes(caller.account.id) ||
    canFillExecution(caller, execution) ||
    canFinishExecution(caller, execution)
  );
}

/**
 * Keeps the file itself out of JSON responses; it is delivered only by the download route.
 */
export const withoutBytes = ({ arquivo: _, ...item }: Media) => item;

/**
 * Searches every execution of the portal, removed media included, and checks no rights. Callers
 * must do that themselves and decide what `isRemoved` means for them.
 */
function findMedia({ portal }: Caller, id: string) {
  for (const execution of portal.execucoes.values()) {
    const { midias, midias_removidas } = execution;
    const media = [...midias, ...midias_removidas].find((candidate) => candidate.id === id);
    if (media) return { execution, media, isRemoved: midias_removidas.includes(media) };
  }
  throw notFound();
}
