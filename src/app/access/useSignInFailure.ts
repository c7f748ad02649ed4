import { isCancel } from 'axios';
import { useState } from 'react';
import { errorText } from '../../client/errors';
import { useSessionLimitRecovery } from '../core/session/openSessions/useSessionLimitRecovery';

/** What became of an attempt to get a session: a sentence, or the dialog in which the person can settle it. */
export function useSignInFailure() {
  const [error, setError] = useState('');
  // once there is a session, the pages that show this lead on by themselves
  const { offerRecovery, ...recovery } = useSessionLimitRecovery();

  return {
    ...recovery,
    error,
    clear: () => setError(''),
    async report(failure: unknown) {
      if (!isCancel(failure) && !(await offerRecovery(failure))) setError(errorText(failure));
    },
  };
}
