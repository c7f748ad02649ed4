/*
 * Builds the cache keys of a target's page. They include the user's `id` and `empresa_id`, so that
 * a change of either leads to separate cache entries.
 */
import { cacheKeys } from '../../core/cacheKeys';
import { useAuth } from '../../core/session/authContext';

export function useTargetDetailQueryKeys(targetId: string) {
  const user = useAuth().session?.user;
  const owner = [user?.id, user?.empresa_id];
  return {
    detail: [...cacheKeys.target, ...owner, targetId],
    executions: [...cacheKeys.targetExecutions, ...owner, targetId],
    timeline: [...cacheKeys.targetTimeline(targetId), ...owner],
    attachments: [...cacheKeys.targetFiles(targetId), ...owner],
    attachmentLimits: [...cacheKeys.targetFiles(targetId), 'limites', ...owner],
  };
}
