import type { AxiosRequestConfig } from 'axios';
import { getSelectedServer, NATIVE_FETCH_OPTIONS } from '../boot/selectedServer';

/** Inside the Android app requests go out by fetch, the only transport that can refuse to be redirected. */
export function nativeTransport(): AxiosRequestConfig {
  if (!getSelectedServer()) return {};
  return { adapter: 'fetch', fetchOptions: NATIVE_FETCH_OPTIONS, withCredentials: false };
}
