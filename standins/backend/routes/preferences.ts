/** What people arranged on their screens. Names and values are the client's own. */
import { type Caller, signedIn } from '../http/access';
import type { Api } from '../http/api';
import { Body } from '../http/body';

export function preferenceRoutes(api: Api): void {
  const path = '/ui-preferences/:screen/:preference';

  api.guarded(`GET ${path}`, signedIn, (caller, { params }) => {
    const key = keyOf(caller, params);
    const { preferencias } = caller.portal;
    // Asks `has` because a stored value may itself be null: that gives `{ valor: null }`, while a
    // preference never stored gives null.
    return { data: preferencias.has(key) ? { valor: preferencias.get(key) } : null };
  });

  api.guarded(`PUT ${path}`, signedIn, (caller, request) => {
    caller.portal.preferencias.set(keyOf(caller, request.params), new Body(request.body).value('valor'));
  });

  api.guarded(`DELETE ${path}`, signedIn, (caller, { params }) => {
    caller.portal.preferencias.delete(keyOf(caller, params));
  });
}

/**
 * The JSON array keeps the three parts apart. Joined with a slash, `a/b` and `c` would give the
 * same key as `a` and `b/c`. The account id keeps users of one Portal from sharing preferences.
 */
const keyOf = ({ account }: Caller, { screen, preference }: { screen: string; preference: string }) =>
  JSON.stringify([account.id, screen, preference]);
