import { Suspense, useEffect, useSyncExternalStore } from 'react';
import { checkForUpdate, currentUpdateOffer, subscribeUpdateOffer } from '../../../native/applicationUpdates';
import { lazyComponent } from '../lazyLoading/lazyComponent';
// imported here so that it knows of a required update before the first execution is started
import './updateGate';

const UpdatePrompt = lazyComponent(() => import('./UpdatePrompt'), 'UpdatePrompt');

/**
 * Tells users of the Android app about a new version, and guides them through the update. Renders nothing if there is
 * none.
 */
export function AppUpdatePrompt() {
  const offer = useSyncExternalStore(subscribeUpdateOffer, currentUpdateOffer);
  useEffect(() => {
    void checkForUpdate();
  }, []);

  return (
    offer && (
      <Suspense>
        <UpdatePrompt offer={offer} />
      </Suspense>
    )
  );
}
