/** Lists all accounts of the platform, creates new ones, and resets the passwords of platform staff. */
import type {
  IdentityPortalOption,
  TemporaryPassword,
} from '../../../../../src/client/records/people/globalIdentity';
import { findPortalLink, isPlatformOwner, isPlatformStaff } from '../../../access';
import type { Account } from '../../../data/people';
import type { Api } from '../../../http/api';
import { Body } from '../../../http/body';
import { forbidden, notFound, refusedValue } from '../../../http/failures';
import { searchFilter, sortedByName } from '../../../http/lists';
import { createAccount, readEmail } from '../../../people/accounts';
import { generateTemporaryPassword, setPassword } from '../../../people/passwords';
import { GLOBAL_ROLES } from '../../../people/platform/globalRoles';
import { identityDetail, identityRecord } from '../../../people/platform/identities';
import { securityPolicyFor } from '../../../policies';
import type { Service } from '../../../service';

/**
 * Reading identities is open to platform staff, while creating them and resetting passwords is
 * kept to platform owners. Both writing routes end in setTemporaryPassword, so a new account and a
 * reset one get their password in the same way.
 */
export function addIdentityRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  api.guarded('GET /identidades-globais', isPlatformStaff, (_caller, { query }) => {
    const portal = data.portals.get(query.empresa_id ?? '');
    const isAsked = (account: Account) => {
      // Without empresa_id every account passes and situacao_local is ignored. With the id of an
      // unknown Portal, link stays undefined, so the list is empty rather than unfiltered.
      if (query.empresa_id === undefined) return true;
      const link = portal && findPortalLink(account, portal);
      const isAnyState = query.situacao_local !== 'ATIVO' && query.situacao_local !== 'INATIVO';
      // Any value other than the two known states means both. For INATIVO the right side is false,
      // so just links with ativo false match.
      return link !== undefined && (isAnyState || link.ativo === (query.situacao_local === 'ATIVO'));
    };
    const accounts = [...data.accounts.values()]
      .filter(isAsked)
      .filter(searchFilter(query.search, ({ nome, email }) => [nome, email]));
    return { data: sortedByName(accounts).map((account) => identityRecord(data, account, portal)) };
  });

  // Inactive Portals stay selectable, since their accounts can still be looked up. The suffix is
  // added after sorting, so it has no influence on the order.
  api.guarded('GET /identidades-globais/portais-opcoes', isPlatformStaff, () => ({
    data: sortedByName([...data.portals.values()]).map(
      ({ id, nome, ativo }): IdentityPortalOption => ({ id, nome: ativo ? nome : `${nome} (inativo)` }),
    ),
  }));

  api.guarded('GET /identidades-globais/:id', isPlatformStaff, (_caller, { params }) => ({
    data: identityDetail(data, findIdentity(service, params.id)),
  }));

  /** The only response that contains the password: the backend stores just its hash. */
  const setTemporaryPassword = (account: Account): { data: TemporaryPassword } => {
    // No Portal is passed to the policy lookup, as a platform account isn't tied to a single one.
    // The plain text is kept in a local value because it has to go into the response.
    const senha_temporaria = generateTemporaryPassword(securityPolicyFor(data, undefined));
    setPassword(service, account, senha_temporaria);
    return { data: { usuario: identityRecord(data, account), senha_temporaria } };
  };

  api.guarded('POST /identidades-globais', isPlatformOwner, (_caller, request, reply) => {
    const body = new Body(request.body);
    const [nome, email, roles] = [body.text('nome'), readEmail(body), body.list('acessos_plataforma')];
    // Starting from the known roles drops unknown names and duplicates at once.
    const papeis_globais = GLOBAL_ROLES.filter((role) => roles.includes(role));
    // The set removes duplicates before counting. Two times SUPORTE gives 1 and 1 and passes,
    // while SUPORTE with an unknown name gives 1 and 2 and is refused. An empty list gives 0 and
    // 0, which also passes here.
    if (papeis_globais.length < new Set(roles).size) {
      throw refusedValue('Escolha acessos da plataforma que existem.', 'acessos_plataforma');
    }
    const account = createAccount(service, { nome, email, papeis_globais });
    reply.code(201);
    return setTemporaryPassword(account);
  });

  api.guarded('POST /identidades-globais/:id/redefinir-senha', isPlatformOwner, (caller, { params }) => {
    const account = findIdentity(service, params.id);
    // Compares object references, so it relies on caller.account being the very object that is
    // held in data.accounts.
    if (account === caller.account) throw forbidden('Use o Meu perfil para alterar a própria senha.');
    if (account.papeis_globais.length === 0) {
      throw forbidden('A senha de quem não tem acesso à plataforma é redefinida no Portal principal.');
    }
    return setTemporaryPassword(account);
  });
}

/**
 * Shared with the routes for roles, blocks and e-mails. It returns the stored account itself,
 * which the e-mail route changes in place, and it throws for an unknown id, so callers need no
 * check of their own.
 */
export function findIdentity({ data }: Service, id: string): Account {
  const account = data.accounts.get(id);
  if (!account) throw notFound();
  return account;
}
