/*
 * Answers the evidence queue's HTTP calls from memory. Reads and posts are told apart by the end
 * of their path: a post to `/respostas` creates the one answer, and other posts count as uploads
 * that end up in `media`. A test sets `mishap` before an upload, which takes the value and clears
 * it, so one setting affects one upload. With `late`, the request fails once the client aborts it,
 * and the file is stored when the test calls `arrive`.
 */
import { AxiosError, type AxiosResponse, type InternalAxiosRequestConfig } from 'axios';
import { throwNetworkError } from '../../client/responses';
import type { EvidenceDeps } from './sending/evidenceRequests';

interface Request {
  signal?: AbortSignal;
}

/** A server with one execution and one question, whose responses can get lost. */
export class TestServer {
  status = 'EM_ANDAMENTO';
  answers: { id: string; pergunta_id: string }[] = [];
  media: Record<string, unknown>[] = [];
  uploads = 0;
  /**
   * What happens to the next upload:
   * - a status: it is refused; with `page`, by a gateway
   * - `lost`: it is stored, but the response gets lost
   * - `late`: the client aborts it, and it is stored when `arrive` is called
   * - a promise: it waits for that
   */
  mishap: number | 'page' | 'lost' | 'late' | Promise<void> | undefined;
  arrive: (() => void) | null = null;

  readonly http = {
    get: async (path: string) => ({ data: { data: this.read(path) } }),
    post: async (path: string, body: unknown, request: Request) => ({
      data: { data: await this.write(path, body, request) },
    }),
    delete: async (path: string) => {
      // The slash makes the whole last part of the path count. An unknown id removes nothing, and
      // the request still succeeds.
      this.media = this.media.filter(({ id }) => !path.endsWith(`/${id}`));
      return { data: {} };
    },
  } as unknown as EvidenceDeps['http'];

  private read(path: string): unknown {
    if (path.endsWith('/midias')) return this.media;
    if (path.endsWith('/respostas')) return this.answers;
    const execution = { id: 'execution', status: this.status, formulario_versao_id: 'version' };
    const question = { id: 'question', snapshot_id: 'frozen' };
    return { execution, sections: [{ id: 'introduction' }, { id: 'section', questions: [question] }] };
  }

  private async write(path: string, body: unknown, { signal }: Request): Promise<unknown> {
    if (path.endsWith('/respostas')) {
      // There is room for one answer, so a second post is refused whatever its question is.
      if (this.answers.length > 0) throw failure(409, 'ANSWER_EXISTS');
      const answer = { id: 'answer', pergunta_id: 'question' };
      this.answers.push(answer);
      return answer;
    }
    // Refused uploads count too: if the first is refused, the next file becomes `media-2`.
    this.uploads += 1;
    const { mishap } = this;
    // Cleared before the first wait, so that a retry isn't hit again.
    this.mishap = undefined;
    if (typeof mishap === 'number') throw failure(mishap);
    if (mishap === 'page') throwNetworkError({ status: 403 } as AxiosResponse);
    if (mishap instanceof Promise) {
      // If the promise resolves first, the upload goes on and is stored; if the client aborts
      // first, nothing is stored.
      await Promise.race([mishap, new Promise((resolve) => signal?.addEventListener('abort', resolve))]);
      if (signal?.aborted) throw failure();
    }
    const { arquivo: _, ...fields } = Object.fromEntries(body as FormData);
    const item = { id: `media-${this.uploads}`, empresa_id: 'portal', ...fields };
    if (mishap === 'late') {
      // The item is complete by now; only adding it to `media` is put off.
      this.arrive = () => void this.media.push(item);
      await new Promise((resolve) => signal?.addEventListener('abort', resolve));
      throw failure();
    }
    this.media.push(item);
    // Thrown after the file was stored: the client sees a failure, while the next read lists the
    // file.
    if (mishap === 'lost') throw failure();
    return item;
  }
}

export function failure(status?: number, code?: string, message?: string): AxiosError {
  // Without a status the error has no response, as when the connection is lost.
  const response = status ? ({ status, data: { error: { code, message } } } as AxiosResponse) : undefined;
  return new AxiosError('failed', undefined, {} as InternalAxiosRequestConfig, null, response);
}
