/** Photos and files that are attached to a target, not to an execution. */
import { type Caller, either, hasPermission } from '../../access';
import type { Attachment } from '../../data/targets';
import type { Api } from '../../http/api';
import { notFound } from '../../http/failures';
import { sendDownload, sendFile } from '../../http/uploads';
import {
  activeAttachments,
  attachmentLimits,
  attachmentRecord,
  readAttachment,
  removeAttachment,
  storeAttachment,
} from '../../targets/attachments';
import { findTarget } from '../../targets/targetAccess';

const mayChange = hasPermission('LOCAIS_ANEXOS_GERENCIAR');
/**
 * The permission to change attachments also opens the read routes, so a role that has only
 * LOCAIS_ANEXOS_GERENCIAR can still list and download.
 */
const mayRead = either(hasPermission('LOCAIS_ANEXOS_VISUALIZAR'), mayChange);

export function addTargetAttachmentRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  // Goes through findTarget first, so an attachment is only reached by way of a target that the
  // caller can reach. Removed attachments are found too, which is why the reading routes use
  // findPresent instead.
  function findAttachment(caller: Caller, { id, attachmentId }: { id: string; attachmentId: string }) {
    const target = findTarget(data, caller, id);
    const attachment = target.anexos.find((candidate) => candidate.id === attachmentId);
    if (!attachment) throw notFound();
    return { target, attachment };
  }

  function findPresent(caller: Caller, ids: { id: string; attachmentId: string }): Attachment {
    const { attachment } = findAttachment(caller, ids);
    // A removed attachment stays in the target's list with its mark, but answers just like an id
    // that never existed.
    if (attachment.removido) throw notFound();
    return attachment;
  }

  // Lists the attachments in the reverse of their stored order. The reversal works on the new
  // array that map returns, so the stored order stays as it was.
  api.guarded('GET /alvos/:id/anexos', mayRead, (caller, { params }) => ({
    data: activeAttachments(findTarget(data, caller, params.id))
      .map(attachmentRecord)
      .reverse(),
  }));

  api.guarded('GET /alvos/:id/anexos/limites', mayRead, (caller, { params }) => ({
    data: attachmentLimits(caller.portal, findTarget(data, caller, params.id)),
  }));

  api.guarded('GET /alvos/:id/anexos/:attachmentId/visualizar', mayRead, (caller, { params }, reply) => {
    const { arquivo } = findPresent(caller, params);
    // Only images can be viewed in place. A PDF answers 404 here, although the download route
    // sends it.
    if (!arquivo.tipo.startsWith('image/')) throw notFound();
    return sendFile(reply, arquivo);
  });

  api.guarded('GET /alvos/:id/anexos/:attachmentId/download', mayRead, (caller, { params }, reply) => {
    const { arquivo, nome_original } = findPresent(caller, params);
    return sendDownload(reply, arquivo, nome_original);
  });

  // The target is looked up before the upload is read, so an unknown id ends the request before
  // anything is stored.
  api.guarded('POST /alvos/:id/anexos', mayChange, async (caller, request, reply) => {
    const target = findTarget(data, caller, request.params.id);
    const sent = await readAttachment(request, caller.portal);
    reply.code(201);
    return { data: attachmentRecord(storeAttachment(service, caller, target, sent)) };
  });

  api.guarded('DELETE /alvos/:id/anexos/:attachmentId', mayChange, (caller, { params }) => {
    const { target, attachment } = findAttachment(caller, params);
    removeAttachment(service, caller, target, attachment);
  });
}
