/** The page's only sync scheduler, and the events of phone, browser and server that trigger it. */
import type { QueryClient } from '@tanstack/react-query';
import { nativePlatform } from '../../../native/bridge';
import { onAndroidShellEvent, type PushMessage } from '../../../native/events';
import { TovalinOffline } from '../../../native/tovalinOffline';
import { OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { isRecordOwnedBy } from '../../../offline/vault/transactions/offlineScope';
import { brandingQueryKey } from '../branding/portalBranding';
import { executionQueryKeys } from '../executions/executionQueries';
import { invalidateQueriesAfterChange } from '../saving/invalidateQueriesAfterChange';
import { vocabularyQueryKey } from '../vocabulary/vocabulary';
import { NewExecutionNotifier } from './NewExecutionNotifier';
import { restoreVocabularyFromVault } from './phoneVocabulary';
import type { SyncContext } from './syncContext';
import { type SyncResult, SyncScheduler } from './syncScheduler';
import { type RoutineExecutionSnapshot, syncDependencies, syncIdentityOf, syncOutbox } from './syncSteps';

/** Fired on the window after each completed sync. */
export const AUTO_SYNC_EVENT = 'tovalin-auto-sync';

export interface SettledSync {
  result: SyncResult<RoutineExecutionSnapshot>;
  ctx: SyncContext;
}

const isPhone = nativePlatform.isNativePlatform();

export const appSyncScheduler = new SyncScheduler({
  syncOutbox,
  syncDependencies,
  configureBackgroundSync: async (enabled, intervalMinutes) => {
    if (isPhone) await TovalinOffline.configureBackgroundSync({ enabled, intervalMinutes });
  },
  consumeBackgroundWakeup: async () =>
    isPhone ? TovalinOffline.consumeBackgroundSyncWakeup() : { pending: false },
  onSettled: (result, ctx) => {
    const detail: SettledSync = { result, ctx };
    window.dispatchEvent(new CustomEvent(AUTO_SYNC_EVENT, { detail }));
  },
});

const pageSyncEnvironment = () => ({
  online: !offlineNetworkUnavailable(),
  foreground: document.visibilityState !== 'hidden',
});

/**
 * Syncs the signed-in user's data until the returned function is called. `missed` are push messages that arrived while
 * this file was loading.
 */
export function startAppSync(
  context: SyncContext,
  queries: QueryClient,
  missed: readonly PushMessage[],
): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const listen = (target: EventTarget, name: string, react: (event: Event) => void) =>
    target.addEventListener(name, react, { signal });
  const updateEnvironment = () => appSyncScheduler.setEnvironment(pageSyncEnvironment());

  const restoreVocabulary = () => {
    const identity = syncIdentityOf(context);
    if (identity) void restoreVocabularyFromVault(identity, queries);
  };
  const invalidateLists = () => void invalidateQueriesAfterChange(queries, 'routine');
  const invalidateVocabulary = () =>
    queries.invalidateQueries({ queryKey: vocabularyQueryKey(context.empresaId) });

  appSyncScheduler.setContext(context);
  const notifier = isPhone ? new NewExecutionNotifier(context, () => signal.aborted) : null;
  const announceNewExecutions = async (lists: RoutineExecutionSnapshot) => {
    const createdHere = await notifier?.announceNewExecutions(lists);
    if (createdHere) await notifier?.removeSentExecutionsFromPhone(createdHere);
  };
  notifier?.enablePushMessages();
  for (const message of missed) notifier?.onPushMessage(message);
  restoreVocabulary();
  void updateEnvironment();
  void appSyncScheduler.requestSync('boot');

  onAndroidShellEvent(
    'tovalin-connectivity',
    ({ connected: online, foreground }) => {
      const isKnown = online !== undefined && foreground !== undefined;
      void appSyncScheduler.setEnvironment(isKnown ? { online, foreground } : pageSyncEnvironment());
    },
    signal,
  );
  for (const name of ['tovalin-offline-connectivity-state', 'online', 'offline'])
    listen(window, name, updateEnvironment);
  if (!isPhone) listen(document, 'visibilitychange', updateEnvironment);
  listen(window, VAULT_UNLOCKED_EVENT, () => {
    restoreVocabulary();
    // syncs again, as nothing can be sent or stored while the vault is closed
    void appSyncScheduler.requestSync('resume');
  });
  // the phone has sent answers in the background, so the open screen may be outdated
  listen(window, OFFLINE_OUTBOX_SETTLED_EVENT, (event) => {
    const { detail } = event as WindowEventMap[typeof OFFLINE_OUTBOX_SETTLED_EVENT];
    const identity = syncIdentityOf(context);
    // ignores the event at the end of a revalidation (`isRound`), as the changes were already announced
    if (!identity || !isRecordOwnedBy(detail, identity) || detail.isRound) return;
    void invalidateQueriesAfterChange(queries, 'phoneWork');
    // refetched rather than invalidated, as stale rows couldn't be opened until the response arrives
    void queries.refetchQueries({ queryKey: executionQueryKeys.lists, type: 'active' });
  });
  listen(window, 'tovalin-background-sync-wakeup', async () => {
    await updateEnvironment();
    await appSyncScheduler.requestSync('wakeup');
  });
  listen(window, 'tovalin-push-registered', () => void notifier?.registerPhoneForPush());
  onAndroidShellEvent(
    'tovalin-push-message',
    (message) => {
      notifier?.onPushMessage(message);
      invalidateLists();
      void appSyncScheduler.requestSync('wakeup');
    },
    signal,
  );
  listen(window, AUTO_SYNC_EVENT, (event) => {
    const { result } = (event as CustomEvent<SettledSync>).detail;
    // registers again, as the server may not have been reachable before
    notifier?.enablePushMessages();
    // an app stays open for days, and the Portal's vocabulary or branding may have changed
    if (isPhone && result.ok) {
      void invalidateVocabulary();
      void queries.invalidateQueries({ queryKey: brandingQueryKey(context.empresaId) });
    }
    // ignore errors: the next sync announces what was missed
    if (result.executionSnapshot) announceNewExecutions(result.executionSnapshot).catch(() => {});
    if (result.changed) invalidateLists();
  });
  return () => listening.abort();
}
