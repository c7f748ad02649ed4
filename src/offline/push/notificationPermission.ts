import { trackSystemPrompt } from '../../native/systemPrompts';
import type { NativeScope, NotificationOperations } from '../../native/tovalinOffline';
import { keepNote, readNote } from './deviceNotes';
import { pushContextKey } from './pushContextKey';

type PermissionPhone = Pick<
  NotificationOperations,
  'getNotificationPermissionStatus' | 'requestNotificationPermission'
>;

interface Asking {
  /** Whoever would be asked has gone. */
  isStale(): boolean;
  /** The person has decided. */
  onSettled(): Promise<unknown>;
}

/** Asks whether notifications may be shown, at most once for each person, Portal and server. */
export async function requestNotificationPermissionOnce(
  phone: PermissionPhone,
  scope: NativeScope,
  { isStale, onSettled }: Asking,
): Promise<string> {
  const flag = `tovalin_notif_perm_asked_v1:${pushContextKey(scope)}`;
  try {
    const { status } = await phone.getNotificationPermissionStatus();
    if (isStale() || status === 'granted' || status === 'denied') return status;
    if (readNote(flag) === '1') return 'denied';
    keepNote(flag, '1');
    const decision = await trackSystemPrompt(phone.requestNotificationPermission());
    if (!isStale()) await onSettled();
    return decision.status;
  } catch {
    return 'denied';
  }
}
