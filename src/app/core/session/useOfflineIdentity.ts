import { useMemo } from 'react';
import {
  type OfflineIdentity,
  resolveCurrentRoutineOfflineIdentity,
} from '../../../offline/vault/offlineAvailability';
import { useAuth } from './authContext';

/** Whose copies on this phone stand in for the server; null in a browser, and for people who don't go out. */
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
