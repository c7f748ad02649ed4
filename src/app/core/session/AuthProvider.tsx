import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { checkSelectedServerHealth } from '../../../boot/serverHealth';
import { ApiClient } from '../../../client/apiClient';
import { SessionStore } from '../../../client/session/sessionStore';
import { phonePush } from '../../../offline/push/phonePush';
import { useProtectedExitCoordinator } from '../exit/ProtectedExit';
import { accessOf } from './access/access';
import { AuthContext, type AuthContextValue } from './authContext';
import { portalSelectionStore } from './portalSelectionStore';
import { SessionKeeper } from './sessionKeeper';

/** Lets every screen inside it know who is signed in and what they may do. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const queries = useQueryClient();
  const { postpone } = useProtectedExitCoordinator();
  const [keeper] = useState(
    () =>
      new SessionKeeper({
        api: ApiClient,
        sessions: SessionStore,
        selections: portalSelectionStore,
        queries,
        postpone,
        checkServer: checkSelectedServerHealth,
        push: phonePush,
      }),
  );
  const { session, portalSelection } = useSyncExternalStore(keeper.subscribe, keeper.shown);
  useEffect(() => keeper.follow(), [keeper]);

  const value = useMemo<AuthContextValue>(
    () => ({ ...keeper.operations, ...accessOf(session), portalSelection }),
    [keeper, session, portalSelection],
  );

  return <AuthContext value={value}>{children}</AuthContext>;
}
