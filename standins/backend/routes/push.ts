/**
 * Registers phones for notifications of new executions. An installation belongs to the user who last signed in on it.
 */
import { isUuid } from '../../../src/text/data/identifiers';
import { signedIn } from '../access';
import type { Api } from '../http/api';
import { Body } from '../http/body';
import { refusedValue } from '../http/failures';

export function addPushRoutes(api: Api): void {
  const { installations } = api.service.data;

  api.guarded('POST /mobile/push/register', signedIn, ({ session }, request) => {
    const body = new Body(request.body);
    const id = body.text('installation_id');
    const push_context_id = body.value('push_context_id');
    if (!isUuid(push_context_id)) throw refusedValue('O aparelho não pôde ser identificado.');
    installations.set(id, {
      id,
      sessao_id: session.id,
      usuario_id: session.usuario_id,
      empresa_id: session.empresa_id,
      fcm_fid: body.text('fcm_fid'),
      push_context_id,
    });
  });

  api.guarded('POST /mobile/push/unregister', signedIn, ({ account }, request) => {
    const id = new Body(request.body).text('installation_id');
    // another user may have signed in on the phone since
    if (installations.get(id)?.usuario_id === account.id) installations.delete(id);
  });
}
