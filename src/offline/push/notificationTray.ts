/** The phone's notifications of new executions. Browsers have none. */
import { isInAndroidApp } from '../../boot/selectedServer';
import { TovalinOffline } from '../../native/tovalinOffline';

export async function clearExecutionNotificationTray(): Promise<void> {
  // if this fails, the old notifications stay and still open the list
  if (isInAndroidApp()) await TovalinOffline.clearExecutionNotifications().catch(() => {});
}

/** Returns the address of a notification that was tapped before the app had loaded; null if there is none. */
export async function takePendingNotificationRoute(): Promise<string | null> {
  if (!isInAndroidApp()) return null;
  const pending = await TovalinOffline.consumePendingNotificationRoute().catch(() => null);
  return pending?.route || null;
}
