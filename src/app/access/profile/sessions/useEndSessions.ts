import { CanceledError } from 'axios';
import type { ReactNode } from 'react';
import { type EndedSessions, userSession } from '../../../../client/records/account';
import { useRecordActions } from '../../../core/saving/useRecordActions';
import { confirmLeavingWithUnsentWork } from '../../../core/session/leaving/confirmLeavingWithUnsentWork';
import { useLogoutWithoutConfirmation } from '../useLogoutWithoutConfirmation';

interface EndSessionsRequest {
  question: { title: string; subject?: string; message: ReactNode };
  /** Whether the current session is one of those to end. */
  isOwn: boolean;
  send: () => Promise<EndedSessions | undefined>;
  onDone?: () => void;
}

/** Asks for confirmation and ends sessions. If the current one is among them, the user is signed out. */
export function useEndSessions() {
  const logoutWithoutConfirmation = useLogoutWithoutConfirmation();
  const { runAction, confirmation } = useRecordActions({
    endpoint: '/auth/sessions',
    record: userSession,
    changes: 'session',
  });

  function end({ question, isOwn, send, onDone }: EndSessionsRequest) {
    runAction([], {
      question: { ...question, confirmText: 'Encerrar', closesOnFailure: true },
      async send() {
        if (isOwn && !(await confirmLeavingWithUnsentWork())) throw new CanceledError();
        // `sessao_atual` means that the server has ended the current session
        if ((await send())?.sessao_atual) await logoutWithoutConfirmation();
      },
      doneText: () => 'Sessão encerrada.',
      onDone,
    });
  }

  return { end, confirmation };
}
