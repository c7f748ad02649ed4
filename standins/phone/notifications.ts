/*
 * Answers the notification operations with fixed results, apart from the executions that were
 * announced. `showNewExecutionsNotification` collects those by context in memory, and
 * `clearExecutionNotifications` forgets them for all contexts, after which counting starts again
 * from zero.
 */
import type { NotificationOperations } from '../../src/native/tovalinOffline';

/** This phone has no push service; notifications that the pages themselves show are only counted. */
export function createNotifications(appVersion: string): NotificationOperations {
  /** The executions counted so far, for each context. */
  const announced = new Map<string, Set<string>>();
  // Shared by the runtime state and the registration, so that the two can't contradict each other.
  const installation = { configured: false, installationId: '', fid: '' };

  return {
    getPushRuntimeState: async () => ({
      ...installation,
      notificationProtocol: 1,
      contextKey: '',
      pushContextId: '',
    }),
    setPushContext: async () => {},
    registerPush: async () => ({
      ...installation,
      packageName: 'tovalin.standin',
      appVersion,
      permissionStatus: 'granted',
    }),
    clearPushContext: async () => {},
    getNotificationPermissionStatus: async () => ({ status: 'granted' }),
    requestNotificationPermission: async () => ({ status: 'granted' }),
    consumeDeliveredPushExecutions: async () => ({ executionIds: [] }),
    consumePendingNotificationRoute: async () => ({ route: '' }),

    async showNewExecutionsNotification({ contextKey, executionIds }) {
      const before = announced.get(contextKey) ?? new Set();
      const after = new Set([...before, ...executionIds]);
      announced.set(contextKey, after);
      // Sets count a repeated ID once: if `a` and `b` are known, announcing `b` and `c` gives a
      // `deltaAdded` of 1 and a total of 3. Announcing them again gives 0, and `displayChanged` is
      // false.
      const deltaAdded = after.size - before.size;
      return { deltaAdded, totalCount: after.size, exact: true, displayChanged: deltaAdded > 0 };
    },

    async clearExecutionNotifications() {
      announced.clear();
    },
  };
}
