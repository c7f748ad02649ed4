/**
 * Creates push messages about new executions. There is no push service: journeys read the messages from the backend's
 * data and deliver them to the simulated phone.
 */
import type { Execution } from '../../data/executions';
import type { Service } from '../../service';

/** One message per phone, however many executions there are. */
export function notifyAssignees({ data, serverId }: Service, executions: Execution[]): void {
  for (const {
    id,
    sessao_id,
    usuario_id,
    empresa_id,
    fcm_fid,
    push_context_id,
  } of data.installations.values()) {
    const executionIds = executions
      .filter(({ record }) => record.usuario_id === usuario_id && record.empresa_id === empresa_id)
      .map(({ record }) => record.id);
    const isSignedIn = data.sessions.get(sessao_id)?.encerrada_em === null;
    if (!isSignedIn || executionIds.length === 0) continue;
    data.pushMessages.push({
      installation_id: id,
      fcm_fid,
      push_context_id,
      contextKey: `${serverId}:${empresa_id}:${usuario_id}`,
      executionIds,
    });
  }
}
