/*
 * Supplies the creation page with its starting values and with a target that was registered just
 * before. The first hook reads the navigation state once and then clears it; the `createdTargetId`
 * in its result drives the second hook, which hands the loaded target to the caller's callback
 * instead of keeping it.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate, useSearchParams } from 'react-router';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { type TargetChoice, targetChoice } from '../../../../client/records/targetChoice';
import { responseData } from '../../../../client/responses';
import { offlineManualCreationCoordinator } from '../../../../offline/offlineStores';
import {
  type OfflineIdentity,
  offlineNetworkUnavailable,
} from '../../../../offline/vault/offlineAvailability';
import { todayInSaoPaulo } from '../../../../text/time/dates';
import { useOfflineIdentity } from '../../../core/session/useOfflineIdentity';
import { CREATION_PAGE, registeredTarget } from '../../../targets/list/targetCreationRequest';
import { type InitialCreation, readInitialExecutionFields } from './initialCreation';

/** Reads the initial values from the navigation state, then removes all but the return path from it. */
export function useInitialExecutionFields(): InitialCreation {
  const { state } = useLocation();
  const [address] = useSearchParams();
  const navigate = useNavigate();
  // State keeps the first result, so the values survive when `clearAddress` replaces the
  // navigation state they came from.
  const [initial] = useState(() =>
    readInitialExecutionFields(state, address, todayInSaoPaulo(), registeredTarget.id),
  );

  const clearAddress = useEffectEvent(() => {
    // The replacement state has no `source`, so a later mount on the same history entry stops
    // here.
    if (!state?.source) return;
    navigate(CREATION_PAGE, { replace: true, state: { creationReturnTo: initial.returnPath } });
  });
  useEffect(() => clearAddress(), []);
  return initial;
}

/**
 * Loads the target that the user has just registered and passes it to `onRead`. Returns whether it is still loading.
 */
export function useLoadNewlyRegisteredTarget(
  { createdTargetId }: InitialCreation,
  onRead: (target: TargetChoice) => void,
  onFailure: () => void,
): boolean {
  const identity = useOfflineIdentity();
  // Starts as true if there is an id, so the first render already reports loading, before the
  // effect runs.
  const [isReading, setIsReading] = useState(createdTargetId !== '');
  const onLoaded = useEffectEvent(onRead);
  const fail = useEffectEvent(onFailure);
  const read = useEffectEvent(() => loadTarget(createdTargetId, identity));

  useEffect(() => {
    if (!createdTargetId) return;
    let isMounted = true;
    // Both handlers belong to one `then`, so an error thrown by `onLoaded` doesn't also call
    // `fail`.
    read()
      .then(
        (target) => isMounted && onLoaded(target),
        () => isMounted && fail(),
      )
      .finally(() => isMounted && setIsReading(false));
    return () => {
      // Also runs when the id changes, so a late response for the former id reaches neither
      // callback.
      isMounted = false;
    };
  }, [createdTargetId]);
  return isReading;
}

async function loadTarget(id: string, identity: OfflineIdentity | null): Promise<TargetChoice> {
  if (identity && offlineNetworkUnavailable()) {
    const kept = await offlineManualCreationCoordinator.readCachedTargets(identity);
    const target = kept.find((candidate) => candidate.id === id);
    // A target missing from the cached ones is still requested below, even offline; a failed cache
    // read rejects at once.
    if (target) return target;
  }
  return responseData(ApiClient.get(apiPath`/alvos/${id}`), targetChoice);
}
