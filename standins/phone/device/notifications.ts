/*
 * Answers the page's push and notification calls without any push service. The installation id,
 * the fid and the permission answers are kept in the settings store, whereas the current context
 * and the executions announced so far last only as long as this object. Registering creates the
 * fid and tells the page by an event, and clearing the context can drop it again.
 */
import type { NotificationOperations } from '../../../src/native/tovalinOffline';
import type { OpenActivity } from '../activities';
import { dispatchToPage } from '../connection';
import type { PhoneKnobs } from '../knobs';
import type { MinimalResults } from '../minimalResults';
import type { SettingsStore } from '../settings';

interface PhoneNotifications {
  operations: MinimalResults<NotificationOperations>;
  knobs: PhoneKnobs['notifications'];
}

/**
 * Simulates push messages, which only `window.phone.pushMessage` delivers. The phone registers for them and asks for
 * the permission like a real one. Notifications are counted, not shown.
 */
export function createNotifications(
  appVersion: string,
  settings: SettingsStore,
  openActivity: OpenActivity,
): PhoneNotifications {
  /** Ids of the executions in the notification so far, by server, Portal and user. */
  const announced = new Map<string, Set<string>>();
  let context = { contextKey: '', pushContextId: '' };
  const read = () => settings.read().push;
  // `push` is passed on as a whole, so the current members are spread first to keep those that
  // don't change.
  const change = (changes: Partial<ReturnType<typeof read>>) =>
    settings.change({ push: { ...read(), ...changes } });
  // The knob's answer stays hidden until the dialog was shown: with `isAllowed` false, the status
  // goes from 'prompt' to 'denied' only once `isAsked` is set.
  function permission(): PermissionState {
    const { isAsked, isAllowed } = read();
    if (!isAsked) return 'prompt';
    return isAllowed ? 'granted' : 'denied';
  }
  const installation = () => ({ configured: true, installationId: read().installationId, fid: read().fid });

  const operations: MinimalResults<NotificationOperations> = {
    async getPushRuntimeState() {
      if (!read().installationId) change({ installationId: crypto.randomUUID() });
      return { ...installation(), notificationProtocol: 1, ...context };
    },
    async setPushContext({ contextKey, pushContextId }) {
      context = { contextKey, pushContextId };
    },
    async registerPush() {
      // An existing fid is kept and no event is sent; after `clearPushContext` has emptied it, the
      // next registration creates another.
      if (!read().fid) {
        change({ fid: crypto.randomUUID() });
        dispatchToPage('tovalin-push-registered', { fid: read().fid });
      }
      const permissionStatus = permission();
      return { ...installation(), packageName: 'tovalin.standin', appVersion, permissionStatus };
    },
    async clearPushContext({ unregisterFcm }) {
      context = { contextKey: '', pushContextId: '' };
      if (unregisterFcm) change({ fid: '' });
    },
    getNotificationPermissionStatus: async () => ({ status: permission() }),
    async requestNotificationPermission() {
      if (permission() !== 'granted') await openActivity(() => change({ isAsked: true }));
      return { status: permission() };
    },
    consumeDeliveredPushExecutions: async () => ({}),
    consumePendingNotificationRoute: async () => ({}),

    async showNewExecutionsNotification({ contextKey, executionIds }) {
      const before = announced.get(contextKey) ?? new Set();
      const after = new Set([...before, ...executionIds]);
      announced.set(contextKey, after);
      // With a and b announced, b and c add 1 and make 3 in total; repeating them adds 0, so the
      // display doesn't change.
      const deltaAdded = after.size - before.size;
      return { deltaAdded, totalCount: after.size, exact: true, displayChanged: deltaAdded > 0 };
    },

    // Applies to all contexts, so ids announced before count as new again.
    async clearExecutionNotifications() {
      announced.clear();
    },
  };

  return { operations, knobs: { allow: (isAllowed) => change({ isAllowed }) } };
}
