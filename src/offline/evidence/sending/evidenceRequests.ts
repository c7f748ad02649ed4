/** The way of evidence to the server: under the server, Portal and person that it was taken for, or not at all. */
import type { AxiosInstance } from 'axios';
import type { EvidenceContext } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import type { Schema } from '../../../text/data/schema';
import { sameEvidenceContext } from '../evidenceRecords';

/** What the queue needs of the program around it. */
export interface EvidenceDeps {
  http: Pick<AxiosInstance, 'get' | 'post' | 'delete'>;
  context(): EvidenceContext | null;
  isOnline(): boolean;
  now(): number;
}

/** Milliseconds for which a request may hear nothing. */
export const PATIENCE = 90_000;

export type EvidenceRequests = ReturnType<typeof requestsFor>;

export function requestsFor({ http, context }: EvidenceDeps, owner: EvidenceContext, signal?: AbortSignal) {
  /** Made anew for each request: person and Portal may have changed since the one before. */
  const options = () => {
    const evidenceContext = context();
    if (!evidenceContext || !sameEvidenceContext(owner, evidenceContext)) {
      throw new Error('Sessão/Portal alterado.');
    }
    return { signal, stallTimeout: PATIENCE, evidenceContext };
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
