import { isCancel } from 'axios';
import { useState } from 'react';
import { errorText } from '../../client/errors';
import { useSessionLimitDialog } from '../core/session/openSessions/useSessionLimitDialog';

/** Keeps the error of a failed sign-in: a text, or a dialog if the Portal's session limit was reached. */
export function useSignInError() {
  const [error, setError] = useState('');
  // needs no `onRecovered`: the pages redirect as soon as there is a session
  const { openSessionLimitDialog, ...recovery } = useSessionLimitDialog();

  return {
    ...recovery,
    error,
    clear: () => setError(''),
    async report(failure: unknown) {
      if (!isCancel(failure) && !(await openSessionLimitDialog(failure))) setError(errorText(failure));
    },
  };
}
