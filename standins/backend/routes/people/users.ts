import type {
  UserChoice,
  UserFilterOptions,
  UserLookupStatus,
  UserTeamLink,
} from '../../../../src/client/records/people/user';
import { either, holds, holdsAny, linkTo } from '../../access';
import { findAccount } from '../../data/backendData';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { forbidden } from '../../http/failures';
import { pageOf, sortedByName } from '../../http/lists';
import { codeOf, findMember, membersOf } from '../../people/members';
import { teamsInOrder } from '../../people/teams/tree';
import { inactivationReport, referencePage } from '../../people/users/inactivation';
import { listedUsers } from '../../people/users/list';
import { teamsOf, userRecord } from '../../people/users/record';
import { addUser, changeStatus, changeUser, readUser } from '../../people/users/saving';

const mayRead = holdsAny('USUARIOS_');
const mayEdit = holds('USUARIOS_EDITAR');
const mayInactivate = holds('USUARIOS_INATIVAR');

export function userRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  api.guarded('GET /usuarios/grid', mayRead, ({ portal }, { query }) =>
    pageOf(listedUsers(data, portal, query), query, (user) => user),
  );

  api.guarded('GET /usuarios/exportacao', mayRead, ({ portal }, { query }) => ({
    data: listedUsers(data, portal, query),
  }));

  api.guarded('GET /usuarios/filter-options', mayRead, ({ portal }) => {
    const options: UserFilterOptions = {
      estruturas: teamsInOrder(portal).map(({ id, nome }) => ({ id, nome })),
    };
    return { data: options };
  });

  const mayChoose = either(mayRead, holds('EQUIPES_CRIAR'), holds('BI_VISUALIZAR'));
  api.guarded('GET /usuarios', mayChoose, ({ portal }) => {
    const people = membersOf(data, portal).map(
      ({ account: { id, nome, email, bloqueio }, link: { ativo } }): UserChoice => ({
        ...{ id, nome, email, ativo, portal_ativo: ativo },
        usuario_ativo: !bloqueio,
      }),
    );
    return { data: sortedByName(people) };
  });

  api.guarded('GET /usuarios/lookup', holds('USUARIOS_CRIAR'), ({ portal }, { query }) => {
    const account = findAccount(data, query.email?.trim().toLowerCase() ?? '');
    const link = account && linkTo(account, portal);
    const found = (status: UserLookupStatus) => ({ data: { status } });
    if (!account) return found('NOT_FOUND');
    if (link?.ativo) return found('ALREADY_LINKED');
    if (link && account.bloqueio) return found('GLOBAL_INACTIVE');
    const { nome, email, telefone, bloqueio } = account;
    const user = { ...(link && codeOf(link)), nome, email, telefone, global_ativo: !bloqueio };
    return { data: { ...found(link ? 'INACTIVE_LINK' : 'FOUND_GLOBAL').data, user } };
  });

  api.guarded('GET /usuarios/:id', mayEdit, ({ portal }, { params }) => ({
    data: userRecord(data, portal, findMember(data, portal, params.id)),
  }));

  api.guarded('POST /usuarios', holds('USUARIOS_CRIAR'), (caller, { body }) => {
    addUser(service, caller, readUser(body));
  });

  api.guarded('PUT /usuarios/:id', mayEdit, (caller, { params, body }) => {
    changeUser(service, caller, findMember(data, caller.portal, params.id), readUser(body));
  });

  api.guarded('PATCH /usuarios/:id/status', either(mayEdit, mayInactivate), (caller, { params, body }) => {
    const member = findMember(data, caller.portal, params.id);
    const ativo = new Body(body).flag('ativo');
    if (!(ativo ? mayEdit : mayInactivate)(caller)) throw forbidden();
    changeStatus(service, caller, member, ativo);
  });

  api.guarded('GET /usuarios/:id/dependencias-inativacao', mayInactivate, (caller, { params, query }) => {
    const member = findMember(data, caller.portal, params.id);
    const referencias_pagina = referencePage(caller, member, query);
    return {
      data: {
        ...inactivationReport(data, caller, member),
        ...(referencias_pagina && { referencias_pagina }),
      },
    };
  });

  api.guarded('GET /usuarios/:id/perfis', mayEdit, ({ portal }, { params }) => {
    const { link } = findMember(data, portal, params.id);
    const profiles = link.perfil_ids.flatMap((id) => portal.perfis.get(id) ?? []);
    return { data: sortedByName(profiles).map(({ id, nome }) => ({ id, nome })) };
  });

  api.guarded('GET /usuarios/:id/equipes', mayEdit, ({ portal }, { params }) => {
    const { link } = findMember(data, portal, params.id);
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
