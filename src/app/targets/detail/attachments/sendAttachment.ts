import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { TargetAttachment } from '../../../../client/records/target';
import type { PendingTargetUpload } from './pendingUploads';

/** A large file may take its time, but a line that carries nothing for so long is dead. */
const SILENCE_LIMIT = 60_000;

export async function sendAttachment(
  targetId: string,
  upload: PendingTargetUpload,
  onProgress: (percent: number) => void,
): Promise<TargetAttachment> {
  const form = new FormData();
  form.append('arquivo', upload.file);
  form.append('tipo', upload.type);
  form.append('client_upload_id', upload.id);
  form.append('operacao_upload_id', upload.operationId);

  const abortion = new AbortController();
  const giveUp = () => abortion.abort();
  let silence = setTimeout(giveUp, SILENCE_LIMIT);
  const request = ApiClient.post(apiPath`/alvos/${targetId}/anexos`, form, {
    signal: abortion.signal,
    onUploadProgress({ loaded, total }) {
      clearTimeout(silence);
      silence = setTimeout(giveUp, SILENCE_LIMIT);
      onProgress(total ? Math.round((loaded / total) * 100) : 0);
    },
  });
  return dataOf<TargetAttachment>(request).finally(() => clearTimeout(silence));
}
