import axios, { type AxiosRequestConfig } from 'axios';
import { getSelectedServer, NATIVE_FETCH_OPTIONS } from '../boot/selectedServer';

/**
 * Inside the Android app requests go out by fetch, the only transport that can refuse to be redirected. It tells of no
 * progress: for that a body would have to go out as a stream, which the web view can't send to most servers.
 */
export function nativeTransport(): AxiosRequestConfig {
  if (!getSelectedServer()) return {};
  return {
    adapter: 'fetch',
    env: { ...axios.defaults.env, fetch: fetchAnswer },
    fetchOptions: NATIVE_FETCH_OPTIONS,
    withCredentials: false,
    onUploadProgress: undefined,
  };
}

/**
 * Chromium gives an answer without content a body all the same. axios can't make an answer of its own with that, and
 * would take the server's word for a lost line.
 */
async function fetchAnswer(...request: Parameters<typeof fetch>): Promise<Response> {
  const answer = await fetch(...request);
  return answer.status === 204 ? new Response(null, answer) : answer;
}
