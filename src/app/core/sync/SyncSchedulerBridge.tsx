/**
 * Passes the signed-in user to the sync scheduler, which is loaded only for users who have something to sync. Renders
 * nothing.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo } from 'react';
import { getSelectedServer } from '../../../boot/selectedServer';
import { EXECUTION_PERMISSIONS, TARGET_PERMISSIONS } from '../../../client/session/permissionLists';
import { onAndroidShellEvent, type PushMessage } from '../../../native/events';
import { whenPageIdle } from '../presence/whenPageIdle';
import { canViewReviews } from '../routes/menuPages';
import type { Access } from '../session/access/access';
import { useAuth } from '../session/authContext';
import { buildSyncContext, type SyncContext } from './syncContext';

const loadAppSync = () => whenPageIdle().then(() => import('./appSync'));
let appSync: ReturnType<typeof loadAppSync> | undefined;

export function SyncSchedulerBridge() {
  const queries = useQueryClient();
  const access = useAuth();
  const context = buildSyncContextFromAccess(access);
  const key = JSON.stringify([context, access.session?.session_id]);
  // signing in again or a change of permissions restarts the sync, a token refresh doesn't
  const stableContext = useMemo((): SyncContext | null => JSON.parse(key)[0], [key]);

  useEffect(() => {
    if (!stableContext && !appSync) return;
    let isOver = false;
    let stop: (() => void) | undefined;
    const missed: PushMessage[] = [];
    const untilLoaded = new AbortController();
    const { signal } = untilLoaded;
    onAndroidShellEvent('tovalin-push-message', (message) => missed.push(message), signal);
    appSync ??= loadAppSync();
    appSync.then(
      ({ appSyncScheduler, startAppSync }) => {
        if (isOver) return;
        untilLoaded.abort();
        if (stableContext) stop = startAppSync(stableContext, queries, missed);
        else appSyncScheduler.setContext(null);
      },
      () => {
        // loading failed, for instance because the connection was lost: the next sign-in or page load tries again
        appSync = undefined;
      },
    );
    return () => {
      isOver = true;
      untilLoaded.abort();
      stop?.();
    };
  }, [stableContext, queries]);

  return null;
}

function buildSyncContextFromAccess({
  session,
  hasPermission,
  canOperateExecutions,
}: Access): SyncContext | null {
  const canCreateIndividualExecution = hasPermission('EXECUCOES_CRIAR_INDIVIDUAL');
  return buildSyncContext(session, getSelectedServer()?.id ?? 'web', {
    canAccessExecutions:
      hasPermission('ATIVIDADES_VISUALIZAR') &&
      (canOperateExecutions || EXECUTION_PERMISSIONS.some(hasPermission)),
    canAccessReviews: canViewReviews(session?.user.permissoes),
    canCreateIndividualExecution,
    canOperateExecutions: canOperateExecutions || canCreateIndividualExecution,
    canAccessTargets: TARGET_PERMISSIONS.some(hasPermission),
  });
}
