import { useMemo } from 'react';
import {
  type OfflineIdentity,
  resolveCurrentRoutineOfflineIdentity,
} from '../../../offline/vault/offlineAvailability';
import { useAuth } from './authContext';

/** User and Portal to which the phone's copy belongs. Null in browsers, and for users who don't fill executions. */
export function useOfflineIdentity(): OfflineIdentity | null {
  const { session, canOperateExecutions } = useAuth();
  const { id: usuarioId, empresa_id: empresaId } = session?.user ?? {};
  return useMemo(
    () =>
      canOperateExecutions
        ? resolveCurrentRoutineOfflineIdentity({ usuarioId, empresaId, canOperateExecutions })
        : null,
    [usuarioId, empresaId, canOperateExecutions],
  );
}
