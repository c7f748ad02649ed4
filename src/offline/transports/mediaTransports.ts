/** Requests that upload photos, files and signatures, and that download question images. */
import { ApiClient } from '../../client/apiClient';
import { apiPath } from '../../client/apiPath';
import { optionalResponseData, responseData } from '../../client/responses';
import { uploadSession } from '../../form/records/uploadRecords';
import { CodedError } from '../../text/data/codedErrors';
import { MAX_IMAGE_BYTES } from '../illustrations/illustrationRecords';
import { assertConnected, isSelectedServer, offlineRequestOptions } from './requests';

/** Files are uploaded in chunks, so that a lost connection costs one chunk and not the whole file. */
export const mediaUploadTransport = {
  async initSession(executionId: string, body: object, grant: string, serverId: string) {
    assertConnected();
    const path = apiPath`/execucoes/${executionId}/midias-offline/sessoes`;
    return responseData(
      ApiClient.post(path, body, offlineRequestOptions({ grant, serverId })),
      uploadSession,
    );
  },

  async getSession(executionId: string, sessionId: string, grant: string, serverId: string) {
    assertConnected();
    const path = apiPath`/execucoes/${executionId}/midias-offline/sessoes/${sessionId}`;
    return responseData(ApiClient.get(path, offlineRequestOptions({ grant, serverId })), uploadSession);
  },

  /** The server may confirm a chunk without returning the session. */
  async putChunk(
    executionId: string,
    sessionId: string,
    offset: number,
    sha256: string,
    bytes: Uint8Array,
    grant: string,
    serverId: string,
  ) {
    assertConnected();
    return optionalResponseData(
      ApiClient.put(
        apiPath`/execucoes/${executionId}/midias-offline/sessoes/${sessionId}/chunks`,
        // copied, as the client would send the whole buffer of which the chunk is a part
        bytes.slice(),
        {
          headers: {
            ...offlineRequestOptions({ grant, serverId }).headers,
            'Content-Type': 'application/octet-stream',
            'X-Chunk-Offset': String(offset),
            'X-Chunk-Sha256': sha256,
          },
        },
      ),
      uploadSession,
    );
  },
};

/** The image of a question with its response headers. Missing headers are empty strings. */
export interface IllustrationResponse {
  bytes: Uint8Array;
  mime: string;
  contract: string;
  snapshotDigest: string;
  referenceDigest: string;
  sha256: string;
}

export async function downloadIllustration(
  context: { serverId: string; executionId: string; snapshotDigest: string },
  questionId: string,
  referenceDigest: string,
): Promise<IllustrationResponse> {
  const { serverId, executionId, snapshotDigest } = context;
  assertConnected();
  if (!isSelectedServer(serverId)) throw new CodedError('NETWORK_UNAVAILABLE');
  const { data, headers } = await ApiClient.get<ArrayBuffer>(
    apiPath`/execucoes/${executionId}/perguntas/${questionId}/imagem-ilustrativa`,
    {
      ...offlineRequestOptions({ serverId }),
      params: { snapshot_digest: snapshotDigest, reference_digest: referenceDigest },
      responseType: 'arraybuffer',
      maxContentLength: MAX_IMAGE_BYTES,
      // short, as all executions of a page wait for their images
      stallTimeout: 30_000,
    },
  );
  const header = (name: string) => String(headers[name] ?? '');
  return {
    bytes: new Uint8Array(data),
    mime: (header('content-type').split(';', 1)[0] ?? '').trim().toLowerCase(),
    contract: header('x-tovalin-illustration-contract'),
    snapshotDigest: header('x-tovalin-snapshot-digest'),
    referenceDigest: header('x-tovalin-reference-digest'),
    sha256: header('x-tovalin-content-sha256'),
  };
}
