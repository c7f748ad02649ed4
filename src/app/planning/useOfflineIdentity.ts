import {
  type OfflineIdentity,
  resolveCurrentRoutineOfflineIdentity,
} from '../../offline/vault/offlineAvailability';
import { useAuth } from '../core/session/authContext';

/** Whose copies on this phone stand in for the server; null in a browser, and for people who don't go out. */
export function useOfflineIdentity(): OfflineIdentity | null {
  const { session, canOperateExecutions } = useAuth();
  if (!canOperateExecutions) return null;
  return resolveCurrentRoutineOfflineIdentity({
    usuarioId: session?.user.id,
    empresaId: session?.user.empresa_id,
    canOperateExecutions,
  });
}
