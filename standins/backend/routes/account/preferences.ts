/**
 * Users' settings for the client's screens, such as the order of columns. The client defines their names and values.
 */
import { type Caller, signedIn } from '../../access';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { refusedValue } from '../../http/failures';

export function addPreferenceRoutes(api: Api): void {
  const path = '/ui-preferences/:screen/:preference';

  api.guarded(`GET ${path}`, signedIn, (caller, { params }) => {
    const key = preferenceKey(caller, params);
    const { preferencias } = caller.portal;
    // Asks `has` instead of testing the value, so that a saved `false` or `0` comes back as a
    // setting and null means that nothing is saved.
    return { data: preferencias.has(key) ? { valor: preferencias.get(key) } : null };
  });

  api.guarded(`PUT ${path}`, signedIn, (caller, request) => {
    const body = new Body(request.body);
    if (!body.has('valor')) throw refusedValue('Informe um valor.', 'valor');
    caller.portal.preferencias.set(preferenceKey(caller, request.params), body.value('valor'));
  });

  api.guarded(`DELETE ${path}`, signedIn, (caller, { params }) => {
    caller.portal.preferencias.delete(preferenceKey(caller, params));
  });
}

/**
 * The Portal isn't part of the key, as the map already belongs to one. JSON keeps the parts apart:
 * joined by a colon, `a:b` and `c` would give the same key as `a` and `b:c`.
 */
const preferenceKey = ({ account }: Caller, { screen, preference }: { screen: string; preference: string }) =>
  JSON.stringify([account.id, screen, preference]);
