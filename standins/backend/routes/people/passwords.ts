/** Lets administrators set the passwords of a Portal's users, or create a link to choose one. */
import { either, hasPermission } from '../../access';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { assertAllowedPassword, passwordRequirements } from '../../passwords';
import { findMember } from '../../people/members';
import { assertMayResetPassword, createPasswordLink, setPassword } from '../../people/passwords';
import { securityPolicyFor } from '../../policies';

export function addUserPasswordRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;
  const mayEdit = hasPermission('USUARIOS_EDITAR');

  // Users who may only create accounts need the requirements too, because they have to choose a
  // password that fits.
  api.guarded(
    'GET /usuarios/requisitos-senha',
    either(mayEdit, hasPermission('USUARIOS_CRIAR')),
    ({ portal }) => ({
      data: passwordRequirements(securityPolicyFor(data, portal)),
    }),
  );

  api.guarded('PATCH /usuarios/:id/senha', mayEdit, (caller, { params, body }) => {
    // The lookup goes through the caller's Portal, so the id in the path is resolved among its
    // members.
    const { account } = findMember(data, caller.portal, params.id);
    // Being allowed to edit users isn't enough for this. The check must come before the password
    // is changed.
    assertMayResetPassword(caller, account);
    // Spaces at the start or end belong to the password, so they aren't cut off.
    const password = new Body(body).untrimmedText('nova_senha');
    // The rules are those of the caller's Portal. A password that breaks them stops the request
    // here, before anything is stored.
    assertAllowedPassword(password, securityPolicyFor(data, caller.portal));
    setPassword(service, account, password);
  });

  api.guarded('POST /usuarios/:id/link-primeira-senha', mayEdit, (caller, { params }) => {
    const { account } = findMember(data, caller.portal, params.id);
    // A link lets its holder choose the password, so it needs the same check as setting one
    // directly.
    assertMayResetPassword(caller, account);
    return { data: { link: createPasswordLink(service, account) } };
  });
}
