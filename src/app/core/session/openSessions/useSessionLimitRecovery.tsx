import { useState } from 'react';
import type { SessionLimitDetails } from '../../../../client/records/account';
import { lazyComponent } from '../../lazyLoading/lazyComponent';
import { classifySessionLimitError } from './sessionLimit';

const SessionLimitRecoveryDialog = lazyComponent(
  () => import('./SessionLimitRecoveryDialog'),
  'SessionLimitRecoveryDialog',
);

/** For every way into a Portal: when its limit of open sessions refuses one, the person can end another. */
export function useSessionLimitRecovery(onRecovered?: () => void) {
  const [sessionLimit, setSessionLimit] = useState<SessionLimitDetails | null>(null);
  const close = () => setSessionLimit(null);

  return {
    isRecovering: sessionLimit !== null,
    /**
     * Returns false for a failure that no ended session would settle, or when the dialog can't be loaded; that one is
     * the caller's to tell.
     */
    async offerRecovery(failure: unknown): Promise<boolean> {
      const limit = classifySessionLimitError(failure);
      if (!limit) return false;
      try {
        await SessionLimitRecoveryDialog.fetch();
      } catch {
        return false;
      }
      setSessionLimit(limit.data);
      return true;
    },
    recoveryDialog: sessionLimit && (
      <SessionLimitRecoveryDialog
        open
        data={sessionLimit}
        onClose={close}
        onSuccess={() => {
          close();
          onRecovered?.();
        }}
      />
    ),
  };
}
