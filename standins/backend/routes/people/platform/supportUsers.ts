/** Support users of the platform, and the Portals that they may enter. */
import type { SupportUser } from '../../../../../src/client/records/people/platform';
import { findPortalLink, isPlatformOwner } from '../../../access';
import type { Api } from '../../../http/api';
import { Body } from '../../../http/body';
import { notFound, refusedValue } from '../../../http/failures';
import { sortedByName } from '../../../http/lists';
import { assertAllowedPassword, hashPassword } from '../../../passwords';
import { createAccount, readEmail } from '../../../people/accounts';
import { linkedPortals } from '../../../people/platform/identities';
import { createPortalLink } from '../../../people/users/saving';
import { securityPolicyFor } from '../../../policies';
import { endSessions } from '../../../sessions';

export function addSupportUserRoutes(api: Api): void {
  const { service } = api;
  const { data, clock } = service;

  api.guarded('GET /plataforma/suportes', isPlatformOwner, () => {
    const staff = [...data.accounts.values()].filter(({ papeis_globais }) =>
      papeis_globais.includes('SUPORTE'),
    );
    return {
      data: sortedByName(staff).map((account): SupportUser => {
        // Inactive links are left out, so a support user without an active one is still listed,
        // with an empty portais.
        const linked = linkedPortals(data, account).filter(({ link }) => link.ativo);
        const portais = sortedByName(linked.map(({ portal }) => portal));
        return {
          id: account.id,
          nome: account.nome,
          email: account.email,
          portais: portais.map(({ id, nome }) => ({ empresa_id: id, nome })),
        };
      }),
    };
  });

  api.guarded('POST /plataforma/suportes', isPlatformOwner, (_caller, request) => {
    const body = new Body(request.body);
    // The password is read untrimmed, as spaces at its ends are part of it.
    const [nome, email, password] = [body.text('nome'), readEmail(body), body.untrimmedText('senha')];
    // Has to run on the plain text, since the hash no longer shows whether the policy is met.
    assertAllowedPassword(password, securityPolicyFor(data, undefined), 'senha');
    // The role is fixed here and not read from the body, so this route can't create an owner.
    createAccount(service, { nome, email, senha: hashPassword(password), papeis_globais: ['SUPORTE'] });
  });

  api.guarded('POST /plataforma/suportes/:id/portais', isPlatformOwner, (_caller, { params, body }) => {
    const { account, portal } = find(params.id, new Body(body).text('empresa_id'));
    if (!account.papeis_globais.includes('SUPORTE')) throw refusedValue('Este usuário não é do Suporte.');
    // Comes before the link is looked up, so an inactive Portal is refused even if the person is
    // already linked to it.
    if (!portal.ativo) throw refusedValue('Este Portal está inativo.', 'empresa_id');
    // There are three cases. Without a link a new one is added, and an inactive one is switched on
    // and becomes a SUPORTE link. An active one stays untouched with its origin, so a link that
    // belongs to the Portal can't be turned into one that the platform may delete.
    const link = findPortalLink(account, portal);
    const access = { ativo: true, origem: 'SUPORTE' as const };
    if (!link)
      account.vinculos.push(createPortalLink(service, portal, { codigo_identificacao: null, ...access }));
    else if (!link.ativo) Object.assign(link, access, { updated_at: clock.timestamp() });
  });

  api.guarded(
    'DELETE /plataforma/suportes/:id/portais/:empresa_id',
    isPlatformOwner,
    (_caller, { params }) => {
      const { account, portal } = find(params.id, params.empresa_id);
      const link = findPortalLink(account, portal);
      // A missing link passes this check: the filter below then removes nothing, and a repeated
      // request succeeds as well.
      if (link && link.origem !== 'SUPORTE') {
        throw refusedValue('Este vínculo pertence ao Portal e só pode ser encerrado nele.');
      }
      account.vinculos = account.vinculos.filter((other) => other !== link);
      // Without this, the person could go on working in the Portal with an open session. Sessions
      // in other Portals don't match and continue.
      endSessions(
        service,
        ({ usuario_id, empresa_id }) => usuario_id === account.id && empresa_id === portal.id,
      );
    },
  );

  // Resolves both ids at once and gives the same answer whichever of them is unknown. The id of
  // the Portal comes from the body when linking and from the path when unlinking.
  function find(accountId: string, portalId: string) {
    const [account, portal] = [data.accounts.get(accountId), data.portals.get(portalId)];
    if (!account || !portal) throw notFound();
    return { account, portal };
  }
}
