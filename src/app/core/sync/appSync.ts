/** The one scheduler of this page, and what it hears of the phone, the browser and the server. */
import type { QueryClient } from '@tanstack/react-query';
import { nativePlatform } from '../../../native/bridge';
import { onShellEvent, type PushMessage } from '../../../native/events';
import { TovalinOffline } from '../../../native/tovalinOffline';
import { OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { isOwnRecord } from '../../../offline/vault/transactions/offlineScope';
import { brandingQueryKey } from '../branding/portalBranding';
import { executionQueryKeys } from '../executions/executionQueries';
import { invalidateAfterChange } from '../saving/invalidateAfterChange';
import { vocabularyKey } from '../vocabulary/vocabulary';
import { PhoneNews } from './PhoneNews';
import { recallVocabularyFromVault } from './phoneVocabulary';
import type { SyncContext } from './syncContext';
import { type SyncResult, SyncScheduler } from './syncScheduler';
import { type RoutineExecutionSnapshot, syncDependencies, syncIdentityOf, syncOutbox } from './syncSteps';

/** Fired on the window after every completed run. */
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
 * Keeps this person's work up to date until the function that it returns is called. `missed` are the messages that have
 * come before this file was there.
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
  const followPage = () => appSyncScheduler.setEnvironment(pageSyncEnvironment());

  const recallVocabulary = () => {
    const identity = syncIdentityOf(context);
    if (identity) void recallVocabularyFromVault(identity, queries);
  };
  const renewLists = () => void invalidateAfterChange(queries, 'routine');
  const renewVocabulary = () => queries.invalidateQueries({ queryKey: vocabularyKey(context.empresaId) });

  appSyncScheduler.setContext(context);
  const news = isPhone ? new PhoneNews(context, () => signal.aborted) : null;
  const lookForNews = async (lists: RoutineExecutionSnapshot) => {
    const createdHere = await news?.announceNew(lists);
    if (createdHere) await news?.forgetSent(createdHere);
  };
  news?.stayInTouch();
  for (const message of missed) news?.receive(message);
  recallVocabulary();
  void followPage();
  void appSyncScheduler.requestSync('boot');

  onShellEvent(
    'tovalin-connectivity',
    ({ connected: online, foreground }) => {
      const isKnown = online !== undefined && foreground !== undefined;
      void appSyncScheduler.setEnvironment(isKnown ? { online, foreground } : pageSyncEnvironment());
    },
    signal,
  );
  for (const name of ['tovalin-offline-connectivity-state', 'online', 'offline'])
    listen(window, name, followPage);
  if (!isPhone) listen(document, 'visibilitychange', followPage);
  listen(window, VAULT_UNLOCKED_EVENT, () => {
    recallVocabulary();
    // a run that found it closed has sent and brought nothing
    void appSyncScheduler.requestSync('resume');
  });
  // what the phone sends by itself is news for whatever screen is open meanwhile
  listen(window, OFFLINE_OUTBOX_SETTLED_EVENT, (event) => {
    const { detail } = event as WindowEventMap[typeof OFFLINE_OUTBOX_SETTLED_EVENT];
    const identity = syncIdentityOf(context);
    // what a round has sent was told before its end
    if (!identity || !isOwnRecord(detail, identity) || detail.isRound) return;
    void invalidateAfterChange(queries, 'phoneWork');
    // marked as old, these rows couldn't be used until the news are there
    void queries.refetchQueries({ queryKey: executionQueryKeys.lists, type: 'active' });
  });
  listen(window, 'tovalin-background-sync-wakeup', async () => {
    await followPage();
    await appSyncScheduler.requestSync('wakeup');
  });
  listen(window, 'tovalin-push-registered', () => void news?.register());
  onShellEvent(
    'tovalin-push-message',
    (message) => {
      news?.receive(message);
      renewLists();
      void appSyncScheduler.requestSync('wakeup');
    },
    signal,
  );
  listen(window, AUTO_SYNC_EVENT, (event) => {
    const { result } = (event as CustomEvent<SettledSync>).detail;
    // the server may have been out of reach before
    news?.stayInTouch();
    // the Portal may call things differently by now, or look different; an app stays open for days
    if (isPhone && result.ok) {
      void renewVocabulary();
      void queries.invalidateQueries({ queryKey: brandingQueryKey(context.empresaId) });
    }
    // what fails here is made good by the next run
    if (result.executionSnapshot) lookForNews(result.executionSnapshot).catch(() => {});
    if (result.changed) renewLists();
  });
  return () => listening.abort();
}
