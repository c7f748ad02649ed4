import { useState } from 'react';
import type { SessionLimitDetails } from '../../../../client/records/account';
import { lazyComponent } from '../../lazyLoading/lazyComponent';
import { classifySessionLimitError } from './sessionLimit';

const SessionLimitRecoveryDialog = lazyComponent(
  () => import('./SessionLimitRecoveryDialog'),
  'SessionLimitRecoveryDialog',
);

/** If a sign-in would exceed the Portal's session limit, opens a dialog in which the user can end another session. */
export function useSessionLimitDialog(onRecovered?: () => void) {
  const [sessionLimit, setSessionLimit] = useState<SessionLimitDetails | null>(null);
  const close = () => setSessionLimit(null);

  return {
    isRecovering: sessionLimit !== null,
    /**
     * Opens the dialog. Returns false if ending a session wouldn't help or the dialog can't be loaded: the caller then
     * shows the error.
     */
    async openSessionLimitDialog(failure: unknown): Promise<boolean> {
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
