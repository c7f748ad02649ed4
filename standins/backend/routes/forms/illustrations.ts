/*
 * Serves, replaces and removes the picture that illustrates a question of a form. The question
 * holds just a path, and the image itself is in the portal's imagens_perguntas under that path.
 * Both changing routes also clear the form's congelado, as an edit of the form's settings does.
 */
import { hasPermission, hasPermissionFor } from '../../access';
import { toStoredFile } from '../../executions/filling/media';
import { setQuestionImage } from '../../forms/copies';
import { findQuestion } from '../../forms/parts';
import { findForm } from '../../forms/settings';
import type { Api } from '../../http/api';
import { inspectImage, MB, readUploadedFile, sendFile } from '../../http/uploads';

const LARGEST_IMAGE = 10 * MB;

export function addFormIllustrationRoutes(api: Api): void {
  const { clock } = api.service;
  const mayEdit = hasPermission('FORMULARIOS_EDITAR');
  const path = '/formularios/:id/perguntas/:perguntaId/imagem-ilustrativa';

  api.guarded(`GET ${path}`, hasPermissionFor('FORMULARIOS_'), ({ portal }, { params }, reply) => {
    // The question is looked up within the form, and the form within the caller's portal, so both
    // ids in the path have to fit together.
    const question = findQuestion(findForm(portal, params.id), params.perguntaId);
    return sendFile(reply, portal.imagens_perguntas.get(question.imagem_ilustrativa_caminho ?? '') ?? null);
  });

  api.guarded(`POST ${path}`, mayEdit, async ({ portal }, request, reply) => {
    const form = findForm(portal, request.params.id);
    const question = findQuestion(form, request.params.perguntaId);
    const bytes = await readUploadedFile(request, 'arquivo', LARGEST_IMAGE);
    // The upload is read and inspected before anything is stored, so a refused file leaves the
    // question's earlier picture in place.
    await inspectImage(bytes, 'jpeg', 'png', 'webp');
    setQuestionImage(portal, question, toStoredFile(clock, bytes));
    form.congelado = null;
    reply.code(201);
    return { data: question };
  });

  api.guarded(`DELETE ${path}`, mayEdit, ({ portal }, { params }) => {
    const form = findForm(portal, params.id);
    // Removes only the question's reference to the picture; the entry in imagens_perguntas is not
    // touched here.
    findQuestion(form, params.perguntaId).imagem_ilustrativa_caminho = null;
    form.congelado = null;
  });
}
