/** Requests for evidence. They fail if the server, Portal or user has changed since the evidence was taken. */
import type { AxiosInstance } from 'axios';
import type { EvidenceContext } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import type { Schema } from '../../../text/data/schema';
import { sameEvidenceContext } from '../evidenceRecords';

/** What the evidence queue needs from the rest of the app. */
export interface EvidenceDeps {
  http: Pick<AxiosInstance, 'get' | 'post' | 'delete'>;
  context(): EvidenceContext | null;
  isOnline(): boolean;
  now(): number;
}

/** Milliseconds without any data after which a request is aborted. */
export const STALL_TIMEOUT = 90_000;

export type EvidenceRequests = ReturnType<typeof createEvidenceRequests>;

export function createEvidenceRequests(
  { http, context }: EvidenceDeps,
  owner: EvidenceContext,
  signal?: AbortSignal,
) {
  /** Created for each request, as the user or Portal may have changed since the last one. */
  const options = () => {
    const evidenceContext = context();
    if (!evidenceContext || !sameEvidenceContext(owner, evidenceContext)) {
      throw new Error('Sessão/Portal alterado.');
    }
    return { signal, stallTimeout: STALL_TIMEOUT, evidenceContext };
  };
  return {
    get: async <Data>(path: string, description: Schema<Data>) =>
      responseData(http.get(path, options()), description),
    post: async <Data>(path: string, body: unknown, description: Schema<Data>) =>
      responseData(http.post(path, body, options()), description),
    async delete(path: string): Promise<void> {
      await http.delete(path, options());
    },
  };
}
