/*
 * Builds one object through which the runner reaches the query cache, the phone's stores, the
 * notices and the router. It is made on the first render and stays the same until the screen is
 * closed, so other code can hold on to it. Values that may change meanwhile are read from a ref at
 * each call, while the execution's id, the identity, the rights and the return path stay as they
 * first were. Another execution therefore needs a new mount.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { DB_FIRST_ENABLED, RECONCILIATION_ENABLED } from '../../../boot/buildSettings';
import { isInAndroidApp } from '../../../boot/selectedServer';
import type { ExecutionStructure, MediaItem } from '../../../form/records/executionRecords';
import { addMedia } from '../../../offline/evidence/mediaReader';
import { announceLocalWorkChange, announceStoredAnswer } from '../../../offline/localChanges';
import {
  localFirstRunnerCoordinator,
  mobileWorkPackageCoordinator,
  offlineManualCreationCoordinator,
  offlineOutboxCoordinator,
  reconcileServerCancelledExecution,
} from '../../../offline/offlineStores';
import { openRecoveryStore } from '../../../offline/recoveryStore';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { CONNECTIVITY_STATE_EVENT } from '../../../offline/vault/connectivity';
import { isVaultOpen } from '../../../offline/vault/nativeOfflineStore';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { phrase } from '../../../text/words/agreement';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { createLocationDeps } from '../../core/location/locationDeps';
import { protectedImageQueryKey } from '../../core/media/useProtectedImage';
import { invalidateQueriesAfterChange } from '../../core/saving/invalidateQueriesAfterChange';
import { getFillingRights } from '../../core/session/access/fillingRights';
import { useAuth } from '../../core/session/authContext';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { hideOutdatedNotice, showErrorNotice, showSuccessNotice } from '../../core/widgets/notices/notice';
import { ServerConflictAlert } from '../dormant/conflict/ServerConflictAlert';
import type { RunnerDeps } from '../opened/runnerDeps';
import { runnerEvidence } from '../opened/runnerEvidence';
import { runnerServer } from '../opened/runnerServer';
import type { PhonePreparation } from '../route/phonePreparation';
import { scrollToPageTop, scrollToQuestion } from './page/scrollToQuestion';

/**
 * After the first render, only `prefersPhone`, `words` and `bringUpToDate` are read anew. A
 * changed `executionId`, `identity`, `returnTo` or `preparation` doesn't reach the object that was
 * already built.
 */
interface RunnerDepsOptions {
  executionId: string;
  identity: OfflineIdentity | null;
  prefersPhone: boolean;
  returnTo: string;
  words: PortalWords;
  bringUpToDate: () => Promise<unknown>;
  preparation: PhonePreparation;
}

/** Connects the runner to the server, the phone's stores and the browser, as long as the screen is open. */
export function useRunnerDeps(visit: RunnerDepsOptions): RunnerDeps {
  const navigate = useNavigate();
  const cache = useQueryClient();
  const rights = getFillingRights(useAuth());
  const latest = useRef({ visit, navigate });
  // Has no dependency list, so it runs after each render. React also runs the cleanup before each
  // new run, which at once puts the real `navigate` back; only after the unmount does the empty
  // one stay.
  useEffect(() => {
    latest.current = { visit, navigate };
    return () => {
      // a finish that completes after the worker has left must not navigate away from the next screen
      latest.current = { visit, navigate: () => {} };
    };
  });

  // `useState` keeps the object of the first render, whereas `useMemo` may drop its value and
  // build a second one.
  const [deps] = useState((): RunnerDeps => {
    const { executionId, identity } = visit;
    const mediaKey = executionQueryKeys.media(executionId);
    return {
      executionId,
      identity,
      prefersPhone: () => latest.current.visit.prefersPhone,
      isInAndroidApp: isInAndroidApp(),
      returnTo: visit.returnTo,
      rights,
      theExecution: () => phrase('a', latest.current.visit.words.execution),
      isOffline: offlineNetworkUnavailable,
      onConnectionChange,
      recoveryStore: openRecoveryStore(identity, runnerEvidence.evidenceContext()),
      // While the page is hidden, the vault is asked for with 'local', whatever the caller wanted.
      // Without an identity, nothing is opened and the result is null.
      openVault: async (access) =>
        identity && ensureOfflineScopeUnlocked(identity, document.hidden ? 'local' : access),
      localFirst: localFirstRunnerCoordinator,
      outbox: offlineOutboxCoordinator,
      created: offlineManualCreationCoordinator,
      server: runnerServer,
      evidence: runnerEvidence,
      location: createLocationDeps(),
      cache: {
        serverMedia: () => cache.getQueryData<MediaItem[]>(mediaKey) ?? [],
        refreshServerMedia: () => cache.refetchQueries({ queryKey: mediaKey }),
        // Waits only if the cache holds no media list; an empty list counts as read.
        // `refetchQueries` doesn't reject when the request fails, so `serverMedia` can still
        // return [] afterwards.
        async serverMediaRead() {
          if (cache.getQueryData(mediaKey) === undefined) await cache.refetchQueries({ queryKey: mediaKey });
        },
        confirmed(media, preview) {
          if (preview) cache.setQueryData(protectedImageQueryKey(`/midias/${media.id}/download`), preview);
          cache.setQueryData<MediaItem[]>(mediaKey, (known = []) => addMedia(known, media));
        },
        executionChanged: () => void invalidateQueriesAfterChange(cache, 'execution', [executionId]),
        endedElsewhere: () =>
          void cache.invalidateQueries({ queryKey: executionQueryKeys.structure(executionId) }),
        // Starts the invalidation before writing the report, as `setQueryData` also clears a
        // query's invalidated mark. The rest needs an open vault and isn't awaited: the outbox is
        // blocked only after the removal has succeeded, and a failure of either is dropped, so the
        // finish doesn't depend on them.
        finished(structure: ExecutionStructure) {
          void invalidateQueriesAfterChange(cache, 'execution', [executionId]);
          cache.setQueryData(executionQueryKeys.report(executionId), structure);
          if (!identity || !isVaultOpen(identity)) return;
          // a finished execution leaves the worker's list as a discarded one does. That comes first: if the phone has
          // just closed the vault, it fails instead of asking for the screen lock
          mobileWorkPackageCoordinator
            .removeDiscardedExecution(identity, executionId)
            .then(() => offlineOutboxCoordinator.blockRunnerStructure(identity, executionId))
            .catch(() => {});
        },
      },
      stage: {
        succeed: showSuccessNotice,
        fail: showErrorNotice,
        clear: hideOutdatedNotice,
        showQuestion: scrollToQuestion,
        showTop: scrollToPageTop,
        // Replaces the history entry, so that going back doesn't reopen the form that was left.
        leaveTo: (path, state) => void latest.current.navigate(path, { replace: true, state }),
      },
      bringUpToDate: () => latest.current.visit.bringUpToDate(),
      preparation: visit.preparation,
      announceLocalProgress: () => identity && announceLocalWorkChange(identity),
      announceStoredAnswer: () => identity && announceStoredAnswer(identity),
      reconcileCancelled: reconcileServerCancelledExecution,
      ...(RECONCILIATION_ENABLED && !DB_FIRST_ENABLED ? { ResolvableServerState: ServerConflictAlert } : {}),
    };
  });
  return deps;
}

const CONNECTION_EVENTS = ['online', 'offline', CONNECTIVITY_STATE_EVENT];

/**
 * The listener gets no state by its type, so it has to ask for the connection itself. The returned
 * function ends the subscription to all three events.
 */
function onConnectionChange(listener: () => void): () => void {
  for (const event of CONNECTION_EVENTS) window.addEventListener(event, listener);
  return () => {
    for (const event of CONNECTION_EVENTS) window.removeEventListener(event, listener);
  };
}
