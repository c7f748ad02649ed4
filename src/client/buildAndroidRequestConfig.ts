import axios, { type AxiosRequestConfig } from 'axios';
import { getSelectedServer, NATIVE_FETCH_OPTIONS } from '../boot/selectedServer';

/**
 * Makes the Android app send requests by `fetch`, the only transport that can refuse redirects. Uploads then report no
 * progress, as the web view can't stream a body to most servers.
 */
export function buildAndroidRequestConfig(): AxiosRequestConfig {
  if (!getSelectedServer()) return {};
  return {
    adapter: 'fetch',
    env: { ...axios.defaults.env, fetch: fetchAndDropEmptyBody },
    fetchOptions: NATIVE_FETCH_OPTIONS,
    withCredentials: false,
    onUploadProgress: undefined,
  };
}

/**
 * Chromium adds a body to responses without content. axios can't copy such a response, and would report a network
 * error.
 */
async function fetchAndDropEmptyBody(...request: Parameters<typeof fetch>): Promise<Response> {
  const response = await fetch(...request);
  return response.status === 204 ? new Response(null, response) : response;
}
