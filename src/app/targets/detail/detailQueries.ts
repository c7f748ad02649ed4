/**
 * Where the query cache keeps what belongs to one target. A change of the target or of its files shows in its
 * history, too.
 */
import { useAuth } from '../../core/session/authContext';

export function useTargetDetailKeys(targetId: string) {
  const user = useAuth().session?.user;
  const owner = [user?.id, user?.empresa_id];
  return {
    detail: ['alvos', 'detail', ...owner, targetId],
    executions: ['alvos', targetId, 'execucoes', ...owner],
    timeline: ['alvos', targetId, 'timeline', ...owner],
    attachments: ['alvos', targetId, 'anexos', ...owner],
    attachmentLimits: ['alvos', targetId, 'anexos', 'limites', ...owner],
  };
}
