import { CanceledError } from 'axios';
import type { ReactNode } from 'react';
import { type EndedSessions, userSession } from '../../../../client/records/account';
import { useRecordChanges } from '../../../core/saving/useRecordChanges';
import { mayLeave } from '../../../core/session/leaving/mayLeave';
import { useLeaveForLogin } from '../useLeaveForLogin';

interface SessionEnding {
  question: { title: string; subject?: string; message: ReactNode };
  /** Whether the current session is ended, too. */
  isOwn: boolean;
  send: () => Promise<EndedSessions | undefined>;
  onDone?: () => void;
}

/** Asks for confirmation and ends sessions. If the current one is among them, the user is signed out. */
export function useSessionEnding() {
  const leaveForLogin = useLeaveForLogin();
  const { act, confirmation } = useRecordChanges({
    endpoint: '/auth/sessions',
    record: userSession,
    changes: 'session',
  });

  function end({ question, isOwn, send, onDone }: SessionEnding) {
    act([], {
      question: { ...question, confirmText: 'Encerrar', closesOnFailure: true },
      async send() {
        if (isOwn && !(await mayLeave())) throw new CanceledError();
        // `sessao_atual` means that the current session was ended, too
        if ((await send())?.sessao_atual) await leaveForLogin();
      },
      doneText: () => 'Sessão encerrada.',
      onDone,
    });
  }

  return { end, confirmation };
}
