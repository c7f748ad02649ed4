import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import { useLeaveForLogin } from '../useLeaveForLogin';
import type { EndedSessions } from './sessionsApi';

/**
 * Ends sessions from a screen that lists them. Whoever ends the session of this very browser is signed out. A
 * failure is left to the dialog that asked: it stays open to tell it.
 */
export function useSessionEnding(listKey: QueryKey) {
  const queryClient = useQueryClient();
  const leaveForLogin = useLeaveForLogin();
  const refresh = () => queryClient.invalidateQueries({ queryKey: listKey });

  return async (request: () => Promise<EndedSessions>) => {
    try {
      if ((await request()).sessao_atual) return await leaveForLogin();
    } catch (failure) {
      // when only the answer got lost, the session has ended all the same
      refresh();
      throw failure;
    }
    showSuccessNotice('Sessão encerrada.');
    await refresh();
  };
}
