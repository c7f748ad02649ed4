import { useSyncExternalStore } from 'react';
import { CONNECTIVITY_STATE_EVENT } from '../../../offline/vault/connectivity';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';

const CONNECTIVITY_EVENTS = ['online', 'offline', CONNECTIVITY_STATE_EVENT];

function subscribeToConnectivity(onChange: () => void) {
  for (const event of CONNECTIVITY_EVENTS) window.addEventListener(event, onChange);
  return () => {
    for (const event of CONNECTIVITY_EVENTS) window.removeEventListener(event, onChange);
  };
}

/** Whether the device is offline, for screens that can do less or nothing without the server. */
export function useNetworkUnavailable(): boolean {
  return useSyncExternalStore(subscribeToConnectivity, offlineNetworkUnavailable);
}
