/** Lets administrators set the passwords of a Portal's users, or create a link to choose one. */
import { either, holds } from '../../access';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { assertAllowedPassword, passwordRequirements } from '../../passwords';
import { findMember } from '../../people/members';
import { assertMayGivePassword, newPasswordLink, setPassword } from '../../people/passwords';
import { policyFor } from '../../policies';

export function userPasswordRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;
  const mayEdit = holds('USUARIOS_EDITAR');

  api.guarded('GET /usuarios/requisitos-senha', either(mayEdit, holds('USUARIOS_CRIAR')), ({ portal }) => ({
    data: passwordRequirements(policyFor(data, portal)),
  }));

  api.guarded('PATCH /usuarios/:id/senha', mayEdit, (caller, { params, body }) => {
    const { account } = findMember(data, caller.portal, params.id);
    assertMayGivePassword(caller, account);
    const password = new Body(body).verbatim('nova_senha');
    assertAllowedPassword(password, policyFor(data, caller.portal));
    setPassword(service, account, password);
  });

  api.guarded('POST /usuarios/:id/link-primeira-senha', mayEdit, (caller, { params }) => {
    const { account } = findMember(data, caller.portal, params.id);
    assertMayGivePassword(caller, account);
    return { data: { link: newPasswordLink(service, account) } };
  });
}
