import { isCancel } from 'axios';
import { lazy, Suspense, useState } from 'react';
import { errorText } from '../../client/errors';
import type { SessionLimitDetails } from '../../client/records/account';
import { classifySessionLimitError } from './sessionLimit/sessionLimit';

const SessionLimitRecoveryDialog = lazy(async () => ({
  default: (await import('./sessionLimit/SessionLimitRecoveryDialog')).SessionLimitRecoveryDialog,
}));

/** What became of an attempt to get a session: a sentence, or the dialog in which the person can settle it. */
export function useSignInFailure() {
  const [error, setError] = useState('');
  const [sessionLimit, setSessionLimit] = useState<SessionLimitDetails | null>(null);
  const closeDialog = () => setSessionLimit(null);

  return {
    error,
    isRecovering: sessionLimit !== null,
    clear: () => setError(''),
    report(failure: unknown) {
      if (isCancel(failure)) return;
      const limit = classifySessionLimitError(failure);
      if (limit) setSessionLimit(limit.data);
      else setError(errorText(failure));
    },
    // once there is a session, the pages that show this lead on by themselves
    recoveryDialog: sessionLimit && (
      <Suspense fallback={null}>
        <SessionLimitRecoveryDialog open data={sessionLimit} onClose={closeDialog} onSuccess={closeDialog} />
      </Suspense>
    ),
  };
}
