import { CanceledError } from 'axios';
import type { ReactNode } from 'react';
import { type EndedSessions, userSession } from '../../../../client/records/account';
import { useRecordChanges } from '../../../core/saving/useRecordChanges';
import { mayLeave } from '../../../core/session/leaving/mayLeave';
import { useLeaveForLogin } from '../useLeaveForLogin';

interface SessionEnding {
  question: { title: string; subject?: string; message: ReactNode };
  /** The session of this very browser is among them. */
  isOwn: boolean;
  send: () => Promise<EndedSessions | undefined>;
  onDone?: () => void;
}

/** Ends sessions from a screen that lists them. Whoever ends the session of this very browser is signed out. */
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
        // with this session ends whatever would follow
        if ((await send())?.sessao_atual) await leaveForLogin();
      },
      doneText: () => 'Sessão encerrada.',
      onDone,
    });
  }

  return { end, confirmation };
}
