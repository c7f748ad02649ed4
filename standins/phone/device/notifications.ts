import type { NotificationOperations } from '../../../src/native/tovalinOffline';
import type { OpenActivity } from '../activities';
import { tellPage } from '../connection';
import type { SettingsStore } from '../settings';
import type { Sparing } from '../sparing';

/**
 * Push messages arrive when somebody turns the knob; the phone has an address for them all the same, and asks its user
 * whether notifications may be shown. Those that the pages show are only counted.
 */
export function createNotifications(
  appVersion: string,
  settings: SettingsStore,
  openActivity: OpenActivity,
): Sparing<NotificationOperations> {
  /** The executions counted so far, for each context. */
  const announced = new Map<string, Set<string>>();
  let context = { contextKey: '', pushContextId: '' };
  const read = () => settings.read().push;
  const change = (changes: Partial<ReturnType<typeof read>>) =>
    settings.change({ push: { ...read(), ...changes } });
  const installation = () => ({ configured: true, installationId: read().installationId, fid: read().fid });

  return {
    async getPushRuntimeState() {
      if (!read().installationId) change({ installationId: crypto.randomUUID() });
      return { ...installation(), notificationProtocol: 1, ...context };
    },
    async setPushContext({ contextKey, pushContextId }) {
      context = { contextKey, pushContextId };
    },
    async registerPush() {
      if (!read().fid) {
        change({ fid: crypto.randomUUID() });
        tellPage('tovalin-push-registered', { fid: read().fid });
      }
      const permissionStatus = read().permission;
      return { ...installation(), packageName: 'tovalin.standin', appVersion, permissionStatus };
    },
    async clearPushContext({ unregisterFcm }) {
      context = { contextKey: '', pushContextId: '' };
      if (unregisterFcm) change({ fid: '' });
    },
    getNotificationPermissionStatus: async () => ({ status: read().permission }),
    async requestNotificationPermission() {
      if (read().permission !== 'granted') await openActivity(() => change({ permission: 'granted' }));
      return { status: read().permission };
    },
    consumeDeliveredPushExecutions: async () => ({}),
    consumePendingNotificationRoute: async () => ({}),

    async showNewExecutionsNotification({ contextKey, executionIds }) {
      const before = announced.get(contextKey) ?? new Set();
      const after = new Set([...before, ...executionIds]);
      announced.set(contextKey, after);
      const deltaAdded = after.size - before.size;
      return { deltaAdded, totalCount: after.size, exact: true, displayChanged: deltaAdded > 0 };
    },

    async clearExecutionNotifications() {
      announced.clear();
    },
  };
}
