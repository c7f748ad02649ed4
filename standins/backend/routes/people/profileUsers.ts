/** Assigns permission profiles to users, and removes them. Users can't change their own profiles. */
import type { ProfileUser } from '../../../../src/client/records/people/accessProfile';
import { type Caller, either, hasExactPermission, hasPermissionFor, isPlatformOwner } from '../../access';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { conflict, Failure } from '../../http/failures';
import { paginate, searchFilter, sortedByName } from '../../http/lists';
import {
  assertAdministratorRemains,
  findMember,
  isActiveMember,
  type Member,
  membersOf,
} from '../../people/members';
import { assertProfileIsActive, findProfile } from './profiles';

export function addProfileUserRoutes(api: Api): void {
  const { data } = api.service;
  // Asks for exactly this permission, so the older PERFIS_GERENCIAR isn't enough to assign
  // profiles. Platform owners pass without it.
  const mayAssign = either(isPlatformOwner, hasExactPermission('PERFIS_ATRIBUIR'));

  api.guarded('GET /perfis/:id/usuarios', hasPermissionFor('PERFIS_'), ({ portal }, { params, query }) => {
    const { id, nome, ativo } = findProfile(portal, params.id);
    const holdsProfile = ({ link }: Member) => link.perfil_ids.includes(id);
    // DISPONIVEIS offers active members who lack the profile. Any other value, or none, lists the
    // holders, including inactive ones, so that they can still be seen and removed.
    const isShown = (member: Member) =>
      query.visao === 'DISPONIVEIS' ? isActiveMember(member) && !holdsProfile(member) : holdsProfile(member);
    // Members are converted before the search, so a missing code is already an empty text when it
    // is compared.
    const users = membersOf(data, portal)
      .filter(isShown)
      .map(toProfileUser)
      .filter(searchFilter(query.search, (user) => [user.codigo, user.nome, user.email]));
    return { ...paginate(sortedByName(users), query, (user) => user), perfil: { nome, ativo } };
  });

  // Does the checks that linking and unlinking share, before either of them writes. A failure
  // therefore rejects the whole batch.
  const readBatch = (caller: Caller, profileId: string, requestBody: unknown) => {
    const profile = findProfile(caller.portal, profileId);
    // Ids become text before they enter the set, so 7, "7" and "7" count as one person and can't
    // be added or counted twice.
    const ids = new Set(new Body(requestBody).list('usuario_ids').map(String));
    if (ids.has(caller.account.id)) {
      throw new Failure(
        403,
        'SELF_PROFILE_ASSIGNMENT_DENIED',
        'Você não pode alterar seus próprios perfis de acesso.',
      );
    }
    const members = [...ids].map((id) => findMember(data, caller.portal, id));
    // An inactive profile can be neither given nor taken away, as both routes come through here.
    assertProfileIsActive(profile);
    return { profile, members };
  };
  const changed = (members: Member[]) => ({ data: { alterados: members.length } });

  api.guarded('POST /perfis/:id/usuarios/vincular-lote', mayAssign, (caller, { params, body }) => {
    const { profile, members } = readBatch(caller, params.id, body);
    // Members who already hold the profile are left out of the change and of the count: sending
    // the same batch again returns 0 for alterados.
    const added = members.filter(({ link }) => !link.perfil_ids.includes(profile.id));
    // Looks only at those who would gain the profile, so an inactive member who already has it
    // doesn't stop the batch. It runs before the first push, so no part of a refused batch is
    // saved.
    if (!added.every(({ link }) => link.ativo)) {
      throw conflict('Há usuários inativos neste Portal na seleção. Atualize a lista.');
    }
    for (const { link } of added) link.perfil_ids.push(profile.id);
    return changed(added);
  });

  api.guarded('POST /perfis/:id/usuarios/desvincular-lote', mayAssign, (caller, { params, body }) => {
    const { profile, members } = readBatch(caller, params.id, body);
    const removed = members.filter(({ link }) => link.perfil_ids.includes(profile.id));
    // Just the accounts that really lose the protected profile are passed on. The check has to
    // come before the loop, while the links still show who holds it.
    if (profile.protegido) {
      assertAdministratorRemains(
        data,
        caller.portal,
        removed.map(({ account }) => account),
      );
    }
    for (const { link } of removed) link.perfil_ids = link.perfil_ids.filter((id) => id !== profile.id);
    return changed(removed);
  });
}

/**
 * status_portal describes the link to this Portal and bloqueio the account as a whole, so one
 * person can be ATIVO and BLOQUEADO at the same time.
 */
const toProfileUser = ({ account, link }: Member): ProfileUser => ({
  id: account.id,
  nome: account.nome,
  email: account.email,
  codigo: link.codigo_identificacao ?? '',
  status_portal: link.ativo ? 'ATIVO' : 'INATIVO',
  bloqueio: account.bloqueio ? 'BLOQUEADO' : null,
});
