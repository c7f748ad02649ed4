/**
 * A line can die without a word. Then no byte moves any more, while a large file on a weak line may take its time: so
 * requests are given up for their silence, not for their length.
 */
import {
  AxiosError,
  type AxiosProgressEvent,
  getAdapter,
  type InternalAxiosRequestConfig,
  isAxiosError,
} from 'axios';
import { bringsFile } from './responses';

declare module 'axios' {
  interface AxiosRequestConfig {
    /** Milliseconds without a byte after which the request is given up, where that isn't for the client to say. */
    stallTimeout?: number;
  }
}

/** In milliseconds. `useIsServerStalled` lets people go on long before; the response counts whenever it comes. */
const STALL_TIMEOUT = 60_000;
/** The server makes a file, looks through one of thousands of rows, or changes hundreds of records, without a word. */
const WORK_STALL_TIMEOUT = 5 * 60_000;
/** Bytes in a millisecond. Requests by fetch tell nothing of a body before all of it has been sent. */
const SLOWEST_LINE = 5;

type Hear = (isUpload?: boolean) => void;
const hearers = new Set<Hear>();

/**
 * Calls `hear` with every sign that the server responds to what people have sent or asked a file for, or is still taking
 * it (`isUpload`), until the returned function is called. Lists that are read again meanwhile say nothing of that.
 */
export function onServerActivity(hear: Hear): () => void {
  hearers.add(hear);
  return () => void hearers.delete(hear);
}

/** Of all requests under way, in the order in which they were sent. */
const stallTimers = new Set<StallTimer>();

/** Gives a request up once no byte has come for so long. */
class StallTimer {
  private timer?: ReturnType<typeof setTimeout>;

  /** `sendingTime` is what it may take longer until the first byte. */
  constructor(
    private readonly timeout: number,
    private sendingTime: number,
    private readonly abort: () => void,
  ) {
    stallTimers.add(this);
    this.begin();
  }

  /**
   * A byte has come. Browsers open six connections to a server and hold back what is sent beyond that, so that requests
   * wait for those before them, too. One that is stuck is not kept alive by what is sent after it.
   */
  restart(): void {
    this.sendingTime = 0;
    let isAffected = false;
    for (const each of stallTimers) {
      isAffected ||= each === this;
      if (isAffected) each.begin();
    }
  }

  end(): void {
    clearTimeout(this.timer);
    stallTimers.delete(this);
  }

  private begin(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      this.end();
      this.abort();
    }, this.timeout + this.sendingTime);
  }
}

/** Sends a request by `transport`, for as long as the line lives. */
export function withStallTimeout(transport: InternalAxiosRequestConfig['adapter']) {
  return async (request: InternalAxiosRequestConfig) => {
    const { data, onUploadProgress, onDownloadProgress } = request;
    const signal = request.signal as AbortSignal | undefined;
    const tellsSending = transport !== 'fetch';
    const sendingTime = tellsSending ? 0 : sizeOf(data) / SLOWEST_LINE;

    const line = new AbortController();
    const cut = () => line.abort();
    if (signal?.aborted) cut();
    signal?.addEventListener('abort', cut, { once: true });
    const stallTimer = new StallTimer(stallTimeoutOf(request), sendingTime, cut);
    const hearing = (tell?: (event: AxiosProgressEvent) => void) => (event: AxiosProgressEvent) => {
      stallTimer.restart();
      // the end of a body leaves this device also where nobody takes it
      if (!event.upload || event.loaded !== event.total) tellResponse(event.upload);
      tell?.(event);
    };
    function tellResponse(isUpload?: boolean) {
      if (isSave(request) || bringsFile(request)) for (const hear of hearers) hear(isUpload);
    }

    const send = getAdapter(transport, request);
    try {
      const response = await send({
        ...request,
        signal: line.signal,
        onUploadProgress: tellsSending ? hearing(onUploadProgress) : undefined,
        onDownloadProgress: hearing(onDownloadProgress),
      });
      // one without a body brings no byte
      stallTimer.restart();
      tellResponse();
      return response;
    } catch (failure) {
      const isDead = line.signal.aborted && !signal?.aborted;
      if (isDead) throw new AxiosError('timeout', AxiosError.ETIMEDOUT, request);
      // whoever sends it once more does so on a line of its own
      if (isAxiosError(failure)) failure.config = request;
      throw failure;
    } finally {
      // a stream has only begun by now
      if (request.responseType !== 'stream') stallTimer.end();
    }
  };
}

function stallTimeoutOf(request: InternalAxiosRequestConfig): number {
  if (request.stallTimeout) return request.stallTimeout;
  const isWork =
    bringsFile(request) || request.data instanceof FormData || CHANGES_MANY.test(request.url ?? '');
  return isWork ? WORK_STALL_TIMEOUT : STALL_TIMEOUT;
}

/** Questions that are too long for an address. */
const ASKED_BY_POST = /\/(preview|preview-impacto|por-ids|geocodificacao|exportacao)$/;

const CHANGES_MANY = /\/(lotes|cancelar-em-lote|cancelar-pendentes)$/;

/** Whether it changes something at the server, which then may have happened although nobody heard the response. */
export const isSave = ({ method, url = '' }: InternalAxiosRequestConfig): boolean =>
  method !== 'get' && !ASKED_BY_POST.test(url);

function sizeOf(body: unknown): number {
  if (typeof body === 'string') return body.length;
  if (body instanceof ArrayBuffer) return body.byteLength;
  if (!(body instanceof FormData)) return 0;
  return [...body.values()].reduce((sum, part) => sum + (part instanceof Blob ? part.size : part.length), 0);
}
