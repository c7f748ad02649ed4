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
    env: { ...axios.defaults.env, fetch: fetchResponse },
    fetchOptions: NATIVE_FETCH_OPTIONS,
    withCredentials: false,
    onUploadProgress: undefined,
  };
}

/**
 * Chromium gives a response without content a body all the same. axios can't make a response of its own with that, and
 * would take the server's word for a lost line.
 */
async function fetchResponse(...request: Parameters<typeof fetch>): Promise<Response> {
  const response = await fetch(...request);
  return response.status === 204 ? new Response(null, response) : response;
}
