/** The push registration of this phone, connected with the Android shell and the server. */
import axios from 'axios';
import { apiBaseUrl, getSelectedServer } from '../../boot/selectedServer';
import { ApiClient } from '../../client/apiClient';
import { buildAndroidRequestConfig } from '../../client/buildAndroidRequestConfig';
import { nativePlatform } from '../../native/bridge';
import { TovalinOffline } from '../../native/tovalinOffline';
import { PushRegistration } from './PushRegistration';

/** Timeout in milliseconds. Short, as a user who changes the Portal waits for it. */
const UNREGISTER_TIMEOUT = 5000;

export const phonePush = new PushRegistration({
  phone: nativePlatform.isNativePlatform() ? TovalinOffline : null,
  serverId: () => getSelectedServer()?.id,
  register: (installation, signal) => ApiClient.post('/mobile/push/register', installation, { signal }),
  // not by `ApiClient`, which would use the session of the next user
  unregister: (call, { access_token }, signal) =>
    axios.post(`${apiBaseUrl()}/mobile/push/unregister`, call, {
      ...buildAndroidRequestConfig(),
      headers: { Authorization: `Bearer ${access_token}` },
      timeout: UNREGISTER_TIMEOUT,
      signal,
    }),
});
