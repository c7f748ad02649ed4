import { isInAndroidApp } from '../../../../boot/selectedServer';
import { dataIfAny } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { type TargetAttachment, targetAttachment } from '../../../../client/records/target';
import type { PendingTargetUpload } from './pendingUploads';

/** A large file may take its time, but a line that carries nothing for so long is dead. */
const SILENCE_LIMIT = 60_000;
/** Bytes in a millisecond. The Android app hears nothing before the whole file has been sent. */
const SLOWEST_LINE = 50;

/** What the server has stored, if it says so. */
export async function sendAttachment(
  targetId: string,
  upload: PendingTargetUpload,
  onProgress: (percent: number) => void,
): Promise<TargetAttachment | undefined> {
  const form = new FormData();
  form.append('arquivo', upload.file);
  form.append('tipo', upload.type);
  form.append('client_upload_id', upload.id);
  form.append('operacao_upload_id', upload.operationId);

  const abortion = new AbortController();
  const giveUp = () => abortion.abort();
  const timeToSend = isInAndroidApp() ? upload.file.size / SLOWEST_LINE : 0;
  let silence = setTimeout(giveUp, SILENCE_LIMIT + timeToSend);
  const request = ApiClient.post(apiPath`/alvos/${targetId}/anexos`, form, {
    signal: abortion.signal,
    onUploadProgress({ loaded, total }) {
      clearTimeout(silence);
      silence = setTimeout(giveUp, SILENCE_LIMIT);
      onProgress(total ? Math.round((loaded / total) * 100) : 0);
    },
  });
  return dataIfAny(request, targetAttachment).finally(() => clearTimeout(silence));
}
