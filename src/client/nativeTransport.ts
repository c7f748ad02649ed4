import type { AxiosRequestConfig } from 'axios';
import { getSelectedServer, NATIVE_FETCH_OPTIONS } from '../boot/selectedServer';

/**
 * Inside the Android app requests go out by fetch, the only transport that can refuse to be redirected. It tells of no
 * progress: for that a body would have to go out as a stream, which the web view can't send to most servers.
 */
export function nativeTransport(): AxiosRequestConfig {
  if (!getSelectedServer()) return {};
  return {
    adapter: 'fetch',
    fetchOptions: NATIVE_FETCH_OPTIONS,
    withCredentials: false,
    onUploadProgress: undefined,
  };
}
