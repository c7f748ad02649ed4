import { trackSystemPrompt } from '../../native/systemPrompts';
import type { NativeScope, NotificationOperations } from '../../native/tovalinOffline';
import { readLocalValue, writeLocalValue } from './localValues';
import { pushContextKey } from './pushContextKey';

type PermissionPhone = Pick<
  NotificationOperations,
  'getNotificationPermissionStatus' | 'requestNotificationPermission'
>;

interface PermissionRequest {
  /** Whether the user has signed out or changed meanwhile. */
  isStale(): boolean;
  /** Called when the user has decided. */
  onSettled(): Promise<unknown>;
}

/** Asks for the permission to show notifications, at most once for each user, Portal and server. */
export async function requestNotificationPermissionOnce(
  phone: PermissionPhone,
  scope: NativeScope,
  { isStale, onSettled }: PermissionRequest,
): Promise<string> {
  const flag = `tovalin_notif_perm_asked_v1:${pushContextKey(scope)}`;
  try {
    const { status } = await phone.getNotificationPermissionStatus();
    if (isStale() || status === 'granted' || status === 'denied') return status;
    if (readLocalValue(flag) === '1') return 'denied';
    writeLocalValue(flag, '1');
    const decision = await trackSystemPrompt(phone.requestNotificationPermission());
    if (!isStale()) await onSettled();
    return decision.status;
  } catch {
    return 'denied';
  }
}
