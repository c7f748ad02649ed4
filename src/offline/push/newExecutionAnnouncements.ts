/** Announces new executions to the user, whether they come by push message or appear in the worker's list. */
import type { PushMessage } from '../../native/events';
import type { NativeScope, NotificationOperations } from '../../native/tovalinOffline';
import { pushContextKey } from './pushContextKey';
import { findAndMarkNewExecutions, normaliseIds, recordNotifiedExecutions } from './seenExecutions';

export interface NewExecutionsAnnouncement {
  contextKey: string;
  /** Number of executions that this announcement adds. */
  count: number;
  /** Total number of announced executions, if known. */
  accumulatedCount?: number;
  /** False if there may be more executions. */
  exact?: boolean;
}

/**
 * Returns null if the phone's notification hasn't changed. If the message has no number, its execution ids are counted.
 */
export function receivePushMessage(message: PushMessage): NewExecutionsAnnouncement | null {
  const { contextKey, count, deltaAdded, exact } = message;
  const ids = normaliseIds(message.executionIds);
  recordNotifiedExecutions(contextKey, ids);
  const named = count || ids.length || 1;
  const added = deltaAdded ?? named;
  if (!(message.displayChanged ?? added > 0)) return null;
  const accumulatedCount = message.accumulatedCount || message.minCount || named;
  return { contextKey, count: added || accumulatedCount, accumulatedCount, exact };
}

interface AnnouncementDeps {
  phone: Pick<NotificationOperations, 'consumeDeliveredPushExecutions' | 'showNewExecutionsNotification'>;
  scope: NativeScope;
  /** Whether the user sees the list, and so needs no notification. */
  isListInView(): boolean;
  isStale(): boolean;
}

/**
 * Compares the worker's new list with the one before. `createdHere` are the server's ids of executions that the user
 * created without a connection. Returns null if there is nothing to announce.
 */
export async function announceNewExecutions(
  { phone, scope, isListInView, isStale }: AnnouncementDeps,
  routine: { id: string }[],
  createdHere: string[],
): Promise<NewExecutionsAnnouncement | null> {
  const contextKey = pushContextKey(scope);
  // messages that came while the app was closed; this call also deletes them on the phone
  const delivered = await phone.consumeDeliveredPushExecutions({ contextKey }).catch(() => null);
  recordNotifiedExecutions(contextKey, normaliseIds(delivered?.executionIds));
  if (isStale()) return null;

  const routineIds = normaliseIds(routine.map(({ id }) => id));
  const executionIds = findAndMarkNewExecutions(contextKey, routineIds, createdHere);
  const count = executionIds.length;
  if (count === 0) return null;
  const shown = await phone
    .showNewExecutionsNotification({ count, executionIds, contextKey, suppressTray: isListInView() })
    .catch(() => null);
  if (shown?.displayChanged === false) return null;
  const accumulatedCount = shown?.totalCount || count;
  return {
    contextKey,
    count: (shown?.deltaAdded ?? count) || accumulatedCount,
    accumulatedCount,
    exact: shown?.exact,
  };
}
