import { Suspense, useEffect, useSyncExternalStore } from 'react';
import {
  checkForAppUpdate,
  getAvailableUpdate,
  subscribeAvailableUpdate,
} from '../../../native/applicationUpdates';
import { lazyComponent } from '../lazyLoading/lazyComponent';
// loaded early, so that a required update is known before the first execution is started
import './updateGate';

const UpdatePrompt = lazyComponent(() => import('./UpdatePrompt'), 'UpdatePrompt');

/**
 * Tells users of the Android app about a new version, and guides them through the update. Renders nothing if there is
 * none.
 */
export function AppUpdatePrompt() {
  const offer = useSyncExternalStore(subscribeAvailableUpdate, getAvailableUpdate);
  useEffect(() => {
    void checkForAppUpdate();
  }, []);

  return (
    offer && (
      <Suspense>
        <UpdatePrompt offer={offer} />
      </Suspense>
    )
  );
}
