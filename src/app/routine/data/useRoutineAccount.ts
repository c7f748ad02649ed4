import { useMemo } from 'react';
import type { PermissionCode } from '../../../client/session/permissionLists';
import { EXECUTION_PERMISSIONS } from '../../../client/session/permissionLists';
import { canWorkReviewQueue } from '../../../form/access/reviewAccess';
import { routineAuthSignature } from '../../../form/executionLists/routineDecisions';
import {
  type OfflineIdentity,
  resolveCurrentRoutineOfflineIdentity,
} from '../../../offline/vault/offlineAvailability';
import type { Access } from '../../core/session/access/access';
import { useAuth } from '../../core/session/authContext';
import type { RoutineReader } from './routineKeys';

/** Who looks at the lists, and what they may do there. */
export interface RoutineAccount {
  reader: RoutineReader;
  /** Null in a browser, where nothing is kept. */
  identity: OfflineIdentity | null;
  authSignature: string;
  maySeeExecutions: boolean;
  maySeeReviews: boolean;
  mayRespond: boolean;
  /** Whether the screen for filling executions lets them in. */
  mayOpenRunner: boolean;
  mayCreate: boolean;
}

/** Stays the same object as long as nothing of it changes: renewed tokens begin nothing anew. */
export function useRoutineAccount(): RoutineAccount {
  const key = JSON.stringify(accountOf(useAuth()));
  return useMemo(() => JSON.parse(key), [key]);
}

function accountOf(access: Access): RoutineAccount {
  const { session, canOperateExecutions, isPortalAdmin, hasPermission } = access;
  const { id: userId = '', empresa_id: portalId = '', permissoes, papeis_globais } = session?.user ?? {};
  const may = (...codes: PermissionCode[]) => canOperateExecutions && codes.some(hasPermission);
  return {
    reader: { userId, portalId, sessionKey: session?.session_id || 'none' },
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
    maySeeExecutions: may(...EXECUTION_PERMISSIONS),
    maySeeReviews: canOperateExecutions && canWorkReviewQueue(permissoes ?? []),
    mayRespond: may('EXECUCOES_RESPONDER'),
    mayOpenRunner: may('EXECUCOES_RESPONDER', 'EXECUCOES_FINALIZAR'),
    mayCreate: may('EXECUCOES_CRIAR_INDIVIDUAL'),
  };
}
