import { useMemo } from 'react';
import type { PermissionCode } from '../../../client/session/permissionLists';
import { EXECUTION_PERMISSIONS } from '../../../client/session/permissionLists';
import { canOpenFormsInProgress } from '../../../form/access/executionAccess';
import { canWorkReviewQueue } from '../../../form/access/reviewAccess';
import { routineAuthSignature } from '../../../form/executionLists/routineDecisions';
import {
  type OfflineIdentity,
  resolveCurrentRoutineOfflineIdentity,
} from '../../../offline/vault/offlineAvailability';
import type { Access } from '../../core/session/access/access';
import { getFillingRights } from '../../core/session/access/fillingRights';
import { useAuth } from '../../core/session/authContext';
import type { RoutineSession } from './routineKeys';

/** The signed-in user, and what they may do in the worker's lists. */
export interface RoutineAccount {
  session: RoutineSession;
  /** Null in a browser, where no data is kept for offline use. */
  identity: OfflineIdentity | null;
  authSignature: string;
  maySeeExecutions: boolean;
  maySeeReviews: boolean;
  mayRespond: boolean;
  /** Whether the user may open the runner, the screen on which executions are filled. */
  mayOpenRunner: boolean;
  mayCreate: boolean;
}

/** Returns the same object until its content changes, so that a token refresh doesn't reset the page. */
export function useRoutineAccount(): RoutineAccount {
  const key = JSON.stringify(buildRoutineAccount(useAuth()));
  return useMemo(() => JSON.parse(key), [key]);
}

function buildRoutineAccount(access: Access): RoutineAccount {
  const { session, canOperateExecutions, isPortalAdmin, hasPermission } = access;
  const { id: userId = '', empresa_id: portalId = '', permissoes, papeis_globais } = session?.user ?? {};
  const filling = getFillingRights(access);
  const hasAnyPermission = (...codes: PermissionCode[]) => canOperateExecutions && codes.some(hasPermission);
  return {
    session: { userId, portalId, sessionKey: session?.session_id || 'none' },
    identity: resolveCurrentRoutineOfflineIdentity({
      usuarioId: userId,
      empresaId: portalId,
      canOperateExecutions,
    }),
    authSignature: routineAuthSignature({
      userId,
      empresaId: portalId,
      canOperateExecutions,
      isPortalAdmin,
      permissoes,
      papeisGlobais: papeis_globais,
    }),
    maySeeExecutions: hasAnyPermission(...EXECUTION_PERMISSIONS),
    maySeeReviews: canOperateExecutions && canWorkReviewQueue(permissoes ?? []),
    mayRespond: filling.canRespond,
    mayOpenRunner: canOpenFormsInProgress(filling),
    mayCreate: hasAnyPermission('EXECUCOES_CRIAR_INDIVIDUAL'),
  };
}
