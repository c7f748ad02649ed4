/*
 * Reads one execution's local view through the outbox coordinator and holds the outcome as React
 * state. A read runs when the effect starts and again on each listed window event; its outcome
 * counts only if no later read has begun.
 */
import { useEffect, useState } from 'react';
import { MOBILE_WORK_PACKAGE_EVENT, OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import type { LocalExecutionView } from '../../../offline/localFirst/runner/displayedExecution';
import { offlineOutboxCoordinator } from '../../../offline/offlineStores';
import { OFFLINE_LOCAL_PROGRESS_EVENT } from '../../../offline/routine/localProgress';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { isExecutionMissingOnPhone } from './openExecution';

export interface LocalViewRead {
  view: LocalExecutionView | null;
  /**
   * Set only together with a null `view`; a failed read that leaves the known view in place isn't
   * reported here.
   */
  failure: unknown;
}

const EVENTS = [
  MOBILE_WORK_PACKAGE_EVENT,
  OFFLINE_OUTBOX_SETTLED_EVENT,
  OFFLINE_LOCAL_PROGRESS_EVENT,
  'tovalin-offline-authorization',
  VAULT_UNLOCKED_EVENT,
];

/** Returns the execution's state on the phone. Null until it is first read, and always in a browser. */
export function useExecutionStatusOnPhone(
  identity: OfflineIdentity | null,
  id: string,
): LocalViewRead | null {
  const [read, setRead] = useState<LocalViewRead | null>(null);
  useEffect(() => {
    if (!identity) return;
    let latest = 0;
    async function readView(owner: OfflineIdentity) {
      latest += 1;
      const turn = latest;
      // `allSettled` turns a rejection into a value, so the check below drops outdated failures as
      // well as outdated views. If a second event arrives during read 1, `latest` is 2 and read 1
      // is ignored.
      const [outcome] = await Promise.allSettled([
        offlineOutboxCoordinator.readLocalExecutionView(owner, id),
      ]);
      if (turn !== latest) return;
      if (outcome.status === 'fulfilled') setRead({ view: outcome.value, failure: null });
      // keeps the last known state if reading fails, unless the execution is no longer on the phone
      else {
        const failure: unknown = outcome.reason;
        setRead((known) =>
          known?.view && !isExecutionMissingOnPhone(failure) ? known : { view: null, failure },
        );
      }
    }
    const onEvent = () => void readView(identity);
    onEvent();
    for (const event of EVENTS) window.addEventListener(event, onEvent);
    return () => {
      // No turn equals infinity, so a read still pending at cleanup can't set the state.
      latest = Number.POSITIVE_INFINITY;
      for (const event of EVENTS) window.removeEventListener(event, onEvent);
    };
  }, [identity, id]);
  return read;
}
