/**
 * Aborts requests on which no byte has moved for a while, as connections may break without an error. The total time
 * isn't limited, as a large file may take long.
 */
import {
  AxiosError,
  type AxiosProgressEvent,
  getAdapter,
  type InternalAxiosRequestConfig,
  isAxiosError,
} from 'axios';
import { expectsFileResponse } from './responses';

declare module 'axios' {
  interface AxiosRequestConfig {
    /** Milliseconds without a byte after which the request is aborted, if the default doesn't fit. */
    stallTimeout?: number;
  }
}

/** In milliseconds. `useIsServerStalled` lets users go on much earlier; the response still counts when it arrives. */
const STALL_TIMEOUT = 60_000;
/**
 * For requests on which the server works without sending anything: creating a file, checking a spreadsheet, changing
 * hundreds of records.
 */
const LONG_STALL_TIMEOUT = 5 * 60_000;
/** Bytes per millisecond on the slowest connection. `fetch` reports no progress until the whole body is sent. */
const SLOWEST_UPLOAD = 5;

type ActivityListener = (isUpload?: boolean) => void;
const activityListeners = new Set<ActivityListener>();

/**
 * Calls `listener` whenever the server responds to a save or a file request, or receives more of its body (`isUpload`),
 * until the returned function is called. Other reads don't count, as lists are refetched in the background.
 */
export function onServerActivity(listener: ActivityListener): () => void {
  activityListeners.add(listener);
  return () => void activityListeners.delete(listener);
}

/** Timers of all requests in flight, in the order in which they were sent. */
const stallTimers = new Set<StallTimer>();

/** Aborts a request on which no byte has moved for `timeout` milliseconds. */
class StallTimer {
  private timer?: ReturnType<typeof setTimeout>;

  /** `sendingTime`: additional milliseconds until the first byte. */
  constructor(
    private readonly timeout: number,
    private sendingTime: number,
    private readonly abort: () => void,
  ) {
    stallTimers.add(this);
    this.scheduleRequestAbort();
  }

  /**
   * Called when a byte has moved. Also restarts the timers of later requests, which may be waiting for one of the
   * browser's six connections to a server. Earlier requests may be stuck, so their timers run on.
   */
  restartStallTimers(): void {
    this.sendingTime = 0;
    let isAffected = false;
    for (const each of stallTimers) {
      isAffected ||= each === this;
      if (isAffected) each.scheduleRequestAbort();
    }
  }

  stopStallTimer(): void {
    clearTimeout(this.timer);
    stallTimers.delete(this);
  }

  private scheduleRequestAbort(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      this.stopStallTimer();
      this.abort();
    }, this.timeout + this.sendingTime);
  }
}

/** Wraps an HTTP transport, so that it aborts stalled requests. */
export function withStallTimeout(transport: InternalAxiosRequestConfig['adapter']) {
  return async (request: InternalAxiosRequestConfig) => {
    const { data, onUploadProgress, onDownloadProgress } = request;
    const signal = request.signal as AbortSignal | undefined;
    const reportsUploadProgress = transport !== 'fetch';
    const sendingTime = reportsUploadProgress ? 0 : countBodyBytes(data) / SLOWEST_UPLOAD;

    const controller = new AbortController();
    const abortRequest = () => controller.abort();
    if (signal?.aborted) abortRequest();
    signal?.addEventListener('abort', abortRequest, { once: true });
    const stallTimer = new StallTimer(getStallTimeout(request), sendingTime, abortRequest);
    const trackProgress = (tell?: (event: AxiosProgressEvent) => void) => (event: AxiosProgressEvent) => {
      stallTimer.restartStallTimers();
      // ignores the end of an upload: the last bytes count as sent even if the server hasn't received them
      if (!event.upload || event.loaded !== event.total) notifyListeners(event.upload);
      tell?.(event);
    };
    function notifyListeners(isUpload?: boolean) {
      if (isSaveRequest(request) || expectsFileResponse(request))
        for (const listener of activityListeners) listener(isUpload);
    }

    const send = getAdapter(transport, request);
    try {
      const response = await send({
        ...request,
        signal: controller.signal,
        onUploadProgress: reportsUploadProgress ? trackProgress(onUploadProgress) : undefined,
        onDownloadProgress: trackProgress(onDownloadProgress),
      });
      // a response without a body reports no progress
      stallTimer.restartStallTimers();
      notifyListeners();
      return response;
    } catch (failure) {
      const isStalled = controller.signal.aborted && !signal?.aborted;
      if (isStalled) throw new AxiosError('timeout', AxiosError.ETIMEDOUT, request);
      // a retry needs the original request, without the signal that was added here
      if (isAxiosError(failure)) failure.config = request;
      throw failure;
    } finally {
      // the body of a stream is still to come, so its timer runs on
      if (request.responseType !== 'stream') stallTimer.stopStallTimer();
    }
  };
}

function getStallTimeout(request: InternalAxiosRequestConfig): number {
  if (request.stallTimeout) return request.stallTimeout;
  const isLongRunning =
    expectsFileResponse(request) || request.data instanceof FormData || BATCH_CHANGES.test(request.url ?? '');
  return isLongRunning ? LONG_STALL_TIMEOUT : STALL_TIMEOUT;
}

/** Requests that only read data, but by POST, as their parameters are too long for an address. */
const READS_BY_POST = /\/(preview|preview-impacto|por-ids|geocodificacao|exportacao)$/;

const BATCH_CHANGES = /\/(lotes|cancelar-em-lote|cancelar-pendentes)$/;

/** Whether the request changes data on the server. If its response gets lost, the change may have been made. */
export const isSaveRequest = ({ method, url = '' }: InternalAxiosRequestConfig): boolean =>
  method !== 'get' && !READS_BY_POST.test(url);

function countBodyBytes(body: unknown): number {
  if (typeof body === 'string') return body.length;
  if (body instanceof ArrayBuffer) return body.byteLength;
  if (!(body instanceof FormData)) return 0;
  return [...body.values()].reduce((sum, part) => sum + (part instanceof Blob ? part.size : part.length), 0);
}
