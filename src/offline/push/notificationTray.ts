/** The phone's notifications of new executions. In a browser there are none. */
import { isInAndroidApp } from '../../boot/selectedServer';
import { TovalinOffline } from '../../native/tovalinOffline';

export async function clearExecutionNotificationTray(): Promise<void> {
  // what stays in the tray leads to the list, as before
  if (isInAndroidApp()) await TovalinOffline.clearExecutionNotifications().catch(() => {});
}

/** Where a notification leads that was tapped before the pages could listen. Null for none. */
export async function takePendingNotificationRoute(): Promise<string | null> {
  if (!isInAndroidApp()) return null;
  const pending = await TovalinOffline.consumePendingNotificationRoute().catch(() => null);
  return pending?.route || null;
}
