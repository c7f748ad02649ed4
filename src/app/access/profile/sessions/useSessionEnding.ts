import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { showFailure, showSuccessNotice } from '../../../core/widgets/notices/notice';
import { useBusyAction } from '../../../core/widgets/useBusyAction';
import { useLeaveForLogin } from '../useLeaveForLogin';
import type { EndedSessions } from './sessionsApi';

/** Ends sessions from a screen that lists them. Whoever ends the session of this very browser is signed out. */
export function useSessionEnding(listKey: QueryKey) {
  const queryClient = useQueryClient();
  const leaveForLogin = useLeaveForLogin();
  const { busy, run } = useBusyAction();
  const refresh = () => queryClient.invalidateQueries({ queryKey: listKey });

  async function end(request: () => Promise<EndedSessions>) {
    try {
      if ((await request()).sessao_atual) {
        await leaveForLogin();
      } else {
        showSuccessNotice('Sessão encerrada.');
        await refresh();
      }
    } catch (failure) {
      showFailure(failure);
      // when only the answer got lost, the session has ended all the same
      refresh();
    }
  }

  return { busy, end: (request: () => Promise<EndedSessions>) => run(() => end(request)) };
}
