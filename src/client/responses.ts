/**
 * Recognises responses that aren't from the server, but from a proxy or a Wi-Fi login page, with any status and text.
 * They count as network errors: otherwise, users would be signed out, or unsent work marked as sent.
 */
import {
  AxiosError,
  type AxiosInstance,
  type AxiosResponse,
  type InternalAxiosRequestConfig,
  isAxiosError,
} from 'axios';
import { isRecord } from '../text/data/records';
import { parse, type Schema } from '../text/data/schema';

/** Validates and returns the member `data`, in which the server sends single records and whole lists. */
export async function responseData<Data>(
  request: Promise<AxiosResponse>,
  description: Schema<Data>,
): Promise<Data> {
  return parseResponseData(await request, description);
}

/** Like `responseData`, for callers that already have the response. */
export function parseResponseData<Data>(response: AxiosResponse, description: Schema<Data>): Data {
  const data = isRecord(response.data) ? parse(description, response.data.data) : undefined;
  // some servers leave out `data` if it is null, but never if it is a list
  const isComplete = data !== undefined && (hasResponseData(response) || !Array.isArray(data));
  return isComplete ? data : throwNetworkError(response);
}

/** For requests that succeed whatever the response contains. Returns undefined if there is no valid `data`. */
export async function optionalResponseData<Data>(
  request: Promise<AxiosResponse>,
  description: Schema<Data>,
): Promise<Data | undefined> {
  const { data: body } = await request;
  return isRecord(body) ? parse(description, body.data) : undefined;
}

/** For requests about signing in, whose responses have no member `data`. */
export async function responseBody<Body>(
  request: Promise<AxiosResponse>,
  description: Schema<Body>,
): Promise<Body> {
  const response = await request;
  return parse(description, response.data) ?? throwNetworkError(response);
}

/** Whether the response has content, which some servers leave out after a save. */
export const hasResponseData = ({ data }: Pick<AxiosResponse, 'data'>): boolean =>
  isRecord(data) && data.data !== undefined;

/** Makes the client throw a network error for every response that isn't from the server. */
export function rejectProxyResponses(client: AxiosInstance): AxiosInstance {
  client.interceptors.response.use(
    (response) => (isServerResponse(response) ? response : throwNetworkError(response, response.config)),
    async (failure) => {
      if (!isAxiosError(failure) || !failure.response) throw failure;
      await parseErrorBody(failure.response);
      return isServerResponse(failure.response)
        ? Promise.reject(failure)
        : throwNetworkError(failure.response, failure.response.config);
    },
  );
  return client;
}

/**
 * Proxies send these statuses for requests that are too large or too frequent. They count as responses of the server:
 * after a network error, such a request would be repeated forever.
 */
const PROXY_REFUSAL_STATUSES = [413, 429];

/**
 * Checks the status, not whether the request succeeded: some requests accept a 404 for records that are already
 * deleted.
 */
function isServerResponse({ status, data, headers, config }: AxiosResponse): boolean {
  if (PROXY_REFUSAL_STATUSES.includes(status)) return true;
  // gateways send JSON errors of their own, which count as the server's
  if (status >= 300) return isRecord(data);
  if (expectsFileResponse(config)) return !isHtml(headers) || isAttachment(headers) || acceptsHtml(config);
  // the response to a write may be empty, but never that to a read
  return data ? typeof data === 'object' : config.method !== 'get';
}

/**
 * HTML in place of a file usually comes from a Wi-Fi login page. The server marks its own HTML files as attachments.
 */
const isHtml = (headers: AxiosResponse['headers']) => /^text\/html/i.test(String(headers['content-type']));
const isAttachment = (headers: AxiosResponse['headers']) =>
  /^attachment/i.test(String(headers['content-disposition']));

/** Exported forms are HTML files, and some servers don't mark them as attachments. */
const acceptsHtml = ({ headers }: InternalAxiosRequestConfig) => headers.Accept === 'text/html';

export const expectsFileResponse = ({ responseType = 'json' }: InternalAxiosRequestConfig) =>
  responseType !== 'json';

/** Parses the JSON error of a failed file request, which arrives as bytes. */
async function parseErrorBody(response: AxiosResponse): Promise<void> {
  if (!expectsFileResponse(response.config)) return;
  response.data = await new Response(response.data).json().catch(() => null);
}

/**
 * For callers that see from the content that a response isn't from the server. The error keeps the response's status.
 * Only the client's interceptors pass the request, which they remove again, as it contains tokens and passwords.
 */
export function throwNetworkError({ status }: AxiosResponse, request?: InternalAxiosRequestConfig): never {
  throw Object.assign(new AxiosError('Network Error', AxiosError.ERR_NETWORK, request), { status });
}
