/*
 * Connects `watchLocalIllustration` to React. An effect watches the illustration for the current
 * session and question and stores each result together with a key. While rendering, a stored
 * result counts only if its key is the current one, and otherwise the hook reports that it is
 * still reading.
 */
import { useEffect, useState } from 'react';
import { localFirstRunnerCoordinator } from '../../../offline/offlineStores';
import { resolveCurrentRoutineOfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { useAuth } from '../session/authContext';
import { type LocalIllustration, NO_LOCAL_ILLUSTRATION, watchLocalIllustration } from './localIllustration';

/** Returns the illustration that the phone has stored. A browser stores none. */
export function useLocalIllustration(executionId: string, questionId: string, path: string) {
  const { session, canOperateExecutions } = useAuth();
  const usuarioId = session?.user.id;
  const empresaId = session?.user.empresa_id;
  // Without a path or an offline identity, no watch starts and the hook answers at once with
  // `isReading: false`, so that the caller can turn to the server.
  const isPossible =
    path !== '' &&
    resolveCurrentRoutineOfflineIdentity({ usuarioId, empresaId, canOperateExecutions }) !== null;
  /** Identifies session and question, so that an image read for another session is never shown. */
  const key = JSON.stringify([session?.session_id, usuarioId, empresaId, executionId, questionId, path]);
  const [shown, setShown] = useState<{ key: string; illustration: LocalIllustration }>();

  useEffect(() => {
    const identity = resolveCurrentRoutineOfflineIdentity({ usuarioId, empresaId, canOperateExecutions });
    if (!isPossible || !identity) return;
    // React calls the returned stop function before it runs the effect again, so the old watch
    // releases its image URL before the next one starts.
    return watchLocalIllustration(
      () => localFirstRunnerCoordinator.reading.readIllustration(identity, executionId, questionId),
      (illustration) => setShown({ key, illustration }),
    );
  }, [key, isPossible, usuarioId, empresaId, canOperateExecutions, executionId, questionId]);

  if (!isPossible) return NO_LOCAL_ILLUSTRATION;
  // After a change from question A to B, the first render still holds A's result, as effects run
  // later. The keys differ, so B counts as being read until its own result arrives.
  return shown?.key === key ? shown.illustration : { ...NO_LOCAL_ILLUSTRATION, isReading: true };
}
