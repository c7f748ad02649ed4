/** What people are told of new executions, whether a push message names them or the routine has grown. */
import type { PushMessage } from '../../native/events';
import type { NativeScope, NotificationOperations } from '../../native/tovalinOffline';
import { pushContextKey } from './pushContextKey';
import { plainIds, recordNotifiedExecutions, takeNewExecutions } from './seenExecutions';

export interface NewExecutionsAnnouncement {
  contextKey: string;
  /** How many this announcement adds. */
  count: number;
  /** How many there are in all, where the announcer knows. */
  accumulatedCount?: number;
  /** False when there may be more. */
  exact?: boolean;
}

/** Null when the phone shows the same as before. A message that lacks a number stands for what it names. */
export function receivePushMessage(message: PushMessage): NewExecutionsAnnouncement | null {
  const { contextKey, count, deltaAdded, exact } = message;
  const ids = plainIds(message.executionIds);
  recordNotifiedExecutions(contextKey, ids);
  const named = count || ids.length || 1;
  const added = deltaAdded ?? named;
  if (!(message.displayChanged ?? added > 0)) return null;
  const accumulatedCount = message.accumulatedCount || message.minCount || named;
  return { contextKey, count: added || accumulatedCount, accumulatedCount, exact };
}

interface RoutineWatch {
  phone: Pick<NotificationOperations, 'consumeDeliveredPushExecutions' | 'showNewExecutionsNotification'>;
  scope: NativeScope;
  /** Whoever has the list before their eyes needs no notification. */
  isListInView(): boolean;
  isStale(): boolean;
}

/**
 * Compares the routine, as it was just received, with what was there before. `createdHere` are the server's ids of what
 * this person has created without a connection. Null when there is nothing to tell.
 */
export async function findRoutineNews(
  { phone, scope, isListInView, isStale }: RoutineWatch,
  routine: { id: string }[],
  createdHere: string[],
): Promise<NewExecutionsAnnouncement | null> {
  const contextKey = pushContextKey(scope);
  // messages that came while the app was closed; the phone forgets them with this call
  const delivered = await phone.consumeDeliveredPushExecutions({ contextKey }).catch(() => null);
  recordNotifiedExecutions(contextKey, plainIds(delivered?.executionIds));
  if (isStale()) return null;

  const routineIds = plainIds(routine.map(({ id }) => id));
  const executionIds = takeNewExecutions(contextKey, routineIds, createdHere);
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
