/**
 * What counts as the server's word. Networks of hotels and shops, and proxies on the way, respond in its place with any
 * status and any text. That is no response: nobody is signed out for it, and no work given up or taken for sent.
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

/** What the server says, out of the `{ data }` in which it sends single records and whole lists. */
export async function responseData<Data>(
  request: Promise<AxiosResponse>,
  description: Schema<Data>,
): Promise<Data> {
  return parseResponseData(await request, description);
}

/** The same, for whoever has waited for more than the response. */
export function parseResponseData<Data>(response: AxiosResponse, description: Schema<Data>): Data {
  const data = isRecord(response.data) ? parse(description, response.data.data) : undefined;
  // many servers leave out what is null, also where that is all they say; but nobody leaves out a list
  const isSaid = data !== undefined && (hasData(response) || !Array.isArray(data));
  return isSaid ? data : throwNetworkError(response);
}

/** For what is done once the server has responded: what it says of it, if it says anything. */
export async function optionalResponseData<Data>(
  request: Promise<AxiosResponse>,
  description: Schema<Data>,
): Promise<Data | undefined> {
  const { data: body } = await request;
  return isRecord(body) ? parse(description, body.data) : undefined;
}

/** For the calls about signing in, whose responses stand without a `{ data }`. */
export async function responseBody<Body>(
  request: Promise<AxiosResponse>,
  description: Schema<Body>,
): Promise<Body> {
  const response = await request;
  return parse(description, response.data) ?? throwNetworkError(response);
}

/** For calls that the server always responds to with something: an empty body comes from somebody else. */
export const hasData = ({ data }: Pick<AxiosResponse, 'data'>): boolean =>
  isRecord(data) && data.data !== undefined;

/** From now on, whoever asks by this client hears the server or nobody. */
export function rejectForeignResponses(client: AxiosInstance): AxiosInstance {
  client.interceptors.response.use(
    (response) => (isFromServer(response) ? response : throwNetworkError(response)),
    async (failure) => {
      if (!isAxiosError(failure) || !failure.response) throw failure;
      await readRefusal(failure.response);
      return isFromServer(failure.response) ? Promise.reject(failure) : throwNetworkError(failure.response);
    },
  );
  return client;
}

/**
 * Too large, and too many at once: proxies refuse so in the server's name, which never hears of the request. Taken for a
 * lost connection, it would be sent again and again, without a word.
 */
const REFUSED_ON_THE_WAY = [413, 429];

/** Judged by the status and not by success: a few calls are content with a refusal that says "gone already". */
function isFromServer({ status, data, headers, config }: AxiosResponse): boolean {
  if (REFUSED_ON_THE_WAY.includes(status)) return true;
  // gateways refuse in the server's name, with a record of their own
  if (status >= 300) return isRecord(data);
  if (bringsFile(config)) return !isPage(headers) || isAttachment(headers) || wantsPage(config);
  // some writes are accepted without a word, reads never
  return data ? typeof data === 'object' : config.method !== 'get';
}

/** Where a file was asked for, others send a page. The server has few files of that type, and says that they are. */
const isPage = (headers: AxiosResponse['headers']) => /^text\/html/i.test(String(headers['content-type']));
const isAttachment = (headers: AxiosResponse['headers']) =>
  /^attachment/i.test(String(headers['content-disposition']));

/** A form's package is one, and not every server names the file. */
const wantsPage = ({ headers }: InternalAxiosRequestConfig) => headers.Accept === 'text/html';

export const bringsFile = ({ responseType = 'json' }: InternalAxiosRequestConfig) => responseType !== 'json';

/** Whoever asked for a file gets bytes, also when they hold the sentence that says why there is none. */
async function readRefusal(response: AxiosResponse): Promise<void> {
  if (!bringsFile(response.config)) return;
  response.data = await new Response(response.data).json().catch(() => null);
}

/** For whoever finds out by the content that somebody else has responded. The failure keeps the status of that. */
export function throwNetworkError({ config, request, status }: AxiosResponse): never {
  throw Object.assign(new AxiosError('Network Error', AxiosError.ERR_NETWORK, config, request), { status });
}
