import { Suspense, useEffect, useSyncExternalStore } from 'react';
import { checkForUpdate, currentUpdateOffer, subscribeUpdateOffer } from '../../../native/applicationUpdates';
import { lazyComponent } from '../lazyLoading/lazyComponent';
// from here on it hears of every requirement, also before the first task is started
import './updateGate';

const UpdatePrompt = lazyComponent(() => import('./UpdatePrompt'), 'UpdatePrompt');

/** In the Android app: tells of a new version, and leads through the update. Nothing is shown without an offer. */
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
