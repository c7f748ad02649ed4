/*
 * Posts one pending file as a form to the target's `anexos` path, sending both ids of the upload
 * along with it, and resolves to the attachment read from the response.
 */
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { type TargetAttachment, targetAttachment } from '../../../../client/records/target';
import { optionalResponseData } from '../../../../client/responses';
import type { PendingTargetUpload } from './pendingUploads';

/** Returns the stored attachment, if the response contains it. */
export async function uploadAttachment(
  targetId: string,
  upload: PendingTargetUpload,
  onProgress: (percent: number) => void,
): Promise<TargetAttachment | undefined> {
  const form = new FormData();
  form.append('arquivo', upload.file);
  form.append('tipo', upload.type);
  form.append('client_upload_id', upload.id);
  form.append('operacao_upload_id', upload.operationId);
  const request = ApiClient.post(apiPath`/alvos/${targetId}/anexos`, form, {
    // `total` is missing if the length is unknown, and 0 is reported then: 512 of 2048 bytes give
    // 25.
    onUploadProgress: ({ loaded, total }) => onProgress(total ? Math.round((loaded / total) * 100) : 0),
  });
  return optionalResponseData(request, targetAttachment);
}
