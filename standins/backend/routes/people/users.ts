/*
 * Serves a Portal's users: lists, choices and lookups for reading, and creation, changes and
 * status for writing. A user here is an account joined with its link to the caller's Portal, and
 * findMember resolves the id in a path within that Portal before anything else happens. The
 * handlers mostly choose permissions and shape answers, while the saving and inactivation modules
 * hold the rules. Grid and export draw on the same list, so they agree on filters and order.
 */
import type {
  UserChoice,
  UserFilterOptions,
  UserLookupStatus,
  UserTeamLink,
} from '../../../../src/client/records/people/user';
import { either, findPortalLink, hasPermission, hasPermissionFor } from '../../access';
import { findAccountByEmail } from '../../data/backendData';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { forbidden } from '../../http/failures';
import { paginate, sortedByName } from '../../http/lists';
import { findMember, identificationCodeOf, membersOf } from '../../people/members';
import { listTeamsInTreeOrder } from '../../people/teams/tree';
import { furtherReferences, inactivationReport } from '../../people/users/inactivation';
import { listUsers } from '../../people/users/list';
import { teamsOf, userRecord } from '../../people/users/record';
import { addUser, changeUser, changeUserStatus, readUser } from '../../people/users/saving';

/**
 * These are functions that take the caller, so they can guard a route and also be called inside a
 * handler, as the status route does.
 */
const mayRead = hasPermissionFor('USUARIOS_');
const mayEdit = hasPermission('USUARIOS_EDITAR');
const mayInactivate = hasPermission('USUARIOS_INATIVAR');

export function addUserRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  api.guarded('GET /usuarios/grid', mayRead, ({ portal }, { query }) =>
    paginate(listUsers(data, portal, query), query, (user) => user),
  );

  api.guarded('GET /usuarios/exportacao', mayRead, ({ portal }, { query }) => ({
    data: listUsers(data, portal, query),
  }));

  api.guarded('GET /usuarios/filter-options', mayRead, ({ portal }) => {
    const options: UserFilterOptions = {
      estruturas: listTeamsInTreeOrder(portal).map(({ id, nome }) => ({ id, nome })),
    };
    return { data: options };
  });

  const mayChoose = either(mayRead, hasPermission('EQUIPES_CRIAR'), hasPermission('BI_VISUALIZAR'));
  api.guarded('GET /usuarios', mayChoose, ({ portal }) => {
    // Two kinds of activity are reported: the link to this Portal and the account as a whole. A
    // blocked person with an active link gets ativo true but usuario_ativo false.
    const people = membersOf(data, portal).map(
      ({ account: { id, nome, email, bloqueio }, link: { ativo } }): UserChoice => ({
        ...{ id, nome, email, ativo, portal_ativo: ativo },
        usuario_ativo: !bloqueio,
      }),
    );
    return { data: sortedByName(people) };
  });

  api.guarded('GET /usuarios/lookup', hasPermission('USUARIOS_CRIAR'), ({ portal }, { query }) => {
    const account = findAccountByEmail(data, query.email?.trim().toLowerCase() ?? '');
    // Without an account, link is undefined too, so the checks below can test it freely.
    const link = account && findPortalLink(account, portal);
    const found = (status: UserLookupStatus) => ({ data: { status } });
    if (!account) return found('NOT_FOUND');
    // The order decides the answer: an active link is reported as such even if the account is
    // blocked. The block counts next, and only for an inactive link.
    if (link?.ativo) return found('ALREADY_LINKED');
    if (link && account.bloqueio) return found('GLOBAL_INACTIVE');
    const { nome, email, telefone, bloqueio } = account;
    // The identification code belongs to the link, so it is left out for someone who has an
    // account but no link here; spreading undefined adds nothing.
    const user = { ...(link && identificationCodeOf(link)), nome, email, telefone, global_ativo: !bloqueio };
    // A blocked account without a link also gets here as FOUND_GLOBAL, and global_ativo false then
    // tells the client about the block.
    return { data: { ...found(link ? 'INACTIVE_LINK' : 'FOUND_GLOBAL').data, user } };
  });

  api.guarded('GET /usuarios/:id', mayEdit, ({ portal }, { params }) => ({
    data: userRecord(data, portal, findMember(data, portal, params.id)),
  }));

  api.guarded('POST /usuarios', hasPermission('USUARIOS_CRIAR'), (caller, { body }) => {
    addUser(service, caller, readUser(body));
  });

  api.guarded('PUT /usuarios/:id', mayEdit, (caller, { params, body }) => {
    changeUser(service, caller, findMember(data, caller.portal, params.id), readUser(body));
  });

  api.guarded('PATCH /usuarios/:id/status', either(mayEdit, mayInactivate), (caller, { params, body }) => {
    const member = findMember(data, caller.portal, params.id);
    const ativo = new Body(body).boolean('ativo');
    // The guard lets in holders of either permission, but the direction of the change decides
    // which one is needed. Someone with just USUARIOS_INATIVAR who sends ativo true is refused.
    if (!(ativo ? mayEdit : mayInactivate)(caller)) throw forbidden();
    changeUserStatus(service, caller, member, ativo);
  });

  api.guarded('GET /usuarios/:id/dependencias-inativacao', mayInactivate, (caller, { params, query }) => {
    const member = findMember(data, caller.portal, params.id);
    const referencias_pagina = furtherReferences(caller, member, query);
    return {
      data: {
        ...inactivationReport(data, caller, member),
        ...(referencias_pagina && { referencias_pagina }),
      },
    };
  });

  api.guarded('GET /usuarios/:id/perfis', mayEdit, ({ portal }, { params }) => {
    const { link } = findMember(data, portal, params.id);
    // An id without a profile in this Portal yields an empty array, which flatMap drops: two ids
    // of which one is unknown give one profile.
    const profiles = link.perfil_ids.flatMap((id) => portal.perfis.get(id) ?? []);
    return { data: sortedByName(profiles).map(({ id, nome }) => ({ id, nome })) };
  });

  api.guarded('GET /usuarios/:id/equipes', mayEdit, ({ portal }, { params }) => {
    const { link } = findMember(data, portal, params.id);
    // The first team is marked as the main one, so the order from teamsOf matters and sorting by
    // name here would change the answer. Whether the user leads a team is looked up in the link by
    // team id.
    const teams = teamsOf(portal, link).map(
      (team, index): UserTeamLink => ({
        ...team,
        principal: index === 0,
        lider: link.equipes.some(({ equipe_id, lider }) => lider && equipe_id === team.id),
      }),
    );
    return { data: teams };
  });
}
