/*
 * One SessionManager, built on the first render, holds the session and the Portal selection
 * outside React. The provider subscribes to both, and a change of either yields a new context
 * value that joins the manager's operations with the rights derived from the session. Push code
 * stays behind a lazy import.
 */
import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { checkSelectedServerHealth } from '../../../boot/serverHealth';
import { ApiClient } from '../../../client/apiClient';
import { SessionStore } from '../../../client/session/sessionStore';
import { useProtectedExitCoordinator } from '../exit/ProtectedExit';
import { accessRightsOf } from './access/access';
import { AuthContext, type AuthContextValue } from './authContext';
import { portalSelectionStore } from './portalSelectionStore';
import { SessionManager, type SessionManagerDeps } from './sessionManager';

/** Loads the code for push messages on first use, and never in browsers. */
const push: SessionManagerDeps['push'] = {
  // Outside the Android app, or after a failed download, this resolves to undefined and registers
  // nothing.
  registerPhone: async (session) => (await loadPushRegistration())?.registerPhone(session),
  unregisterPhone: async (reason, session) =>
    (await loadPushRegistration())?.unregisterPhone(reason, session),
};

async function loadPushRegistration() {
  if (!isInAndroidApp()) return null;
  // a failed download must not prevent a logout or a change of Portal
  const file = await import('../../../offline/push/phonePush').catch(() => null);
  return file?.phonePush;
}

/** Provides all screens with the session, its permissions, and functions to sign in and out. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const queries = useQueryClient();
  const { postponeWhileEditing } = useProtectedExitCoordinator();
  // Later renders keep this manager, along with the `queries` and `postponeWhileEditing` it
  // received here.
  const [manager] = useState(
    () =>
      new SessionManager({
        api: ApiClient,
        sessions: SessionStore,
        selections: portalSelectionStore,
        queries,
        postpone: postponeWhileEditing,
        checkServer: checkSelectedServerHealth,
        push,
      }),
  );
  // React compares snapshots by identity, so `getShownSession` must return the same object until
  // something changes. Both methods are passed on their own and have to work without `this`.
  const { session, portalSelection } = useSyncExternalStore(
    manager.subscribeToSession,
    manager.getShownSession,
  );
  // What `listenForSessionChanges` returns becomes the effect's cleanup.
  useEffect(() => manager.listenForSessionChanges(), [manager]);

  // Without the memo, each render of the provider would render all consumers of the context again.
  const value = useMemo<AuthContextValue>(
    () => ({ ...manager.operations, ...accessRightsOf(session), portalSelection }),
    [manager, session, portalSelection],
  );

  return <AuthContext value={value}>{children}</AuthContext>;
}
