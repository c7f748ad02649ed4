/** The teams of a Portal and their members. Users can't move or remove themselves. */
import { randomUUID } from 'node:crypto';
import { type Caller, either, hasPermission, hasPermissionFor } from '../../access';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { forbidden, refusedValue } from '../../http/failures';
import { findMember } from '../../people/members';
import {
  addToTeam,
  assertCanBeFirstMember,
  linkToTeam,
  moveToTeam,
  unlinkFromTeam,
} from '../../people/teams/membership';
import { teamCandidates, teamMembers } from '../../people/teams/records';
import { assertValidParent, findTeam, removeTeam, teamRecords } from '../../people/teams/tree';

/**
 * Any one of these permissions is enough to read the list of teams. Reading a team's members is
 * stricter and takes one of the EQUIPES_ permissions.
 */
const mayRead = either(
  hasPermissionFor('EQUIPES_'),
  ...['USUARIOS_EDITAR', 'BI_VISUALIZAR', 'FORMULARIOS_EDITAR'].map(hasPermission),
);
const mayLink = hasPermission('EQUIPES_VINCULAR_USUARIOS');

export function addTeamRoutes(api: Api): void {
  const { data } = api.service;

  api.guarded('GET /equipes', mayRead, ({ portal }) => ({ data: teamRecords(data, portal) }));

  api.guarded('POST /equipes', hasPermission('EQUIPES_CRIAR'), ({ portal }, { body }) => {
    const team = readTeam(body);
    assertValidParent(portal, team.equipe_pai_id);
    const firstId = new Body(body).optionalText('usuario_inicial_id');
    // Only a top-level team must name a first user; for a team below another one the field is
    // optional, but it is still honoured when sent.
    if (firstId === null && team.equipe_pai_id === null) {
      throw refusedValue('Escolha o primeiro usuário do nó raiz.', 'usuario_inicial_id');
    }
    const first = firstId === null ? null : findMember(data, portal, firstId);
    // This also runs with null, when no first user was named. It comes before the team is stored,
    // so an unsuitable person doesn't leave an empty root behind.
    assertCanBeFirstMember(first);
    const node = { id: randomUUID(), ...team, excluida: false };
    portal.equipes.set(node.id, node);
    if (first) addToTeam(data, portal, first, node);
  });

  api.guarded('PUT /equipes/:id', hasPermission('EQUIPES_EDITAR'), ({ portal }, { params, body }) => {
    const node = findTeam(portal, params.id);
    const team = readTeam(body);
    // The team's own id goes along so that a parent can be refused if it is the team itself or
    // lies below it; otherwise the tree could contain a loop.
    assertValidParent(portal, team.equipe_pai_id, node.id);
    // The node is changed in place and keeps its id and excluida, which readTeam never returns.
    // The other four fields are all overwritten, so a client has to send those it wants to keep.
    Object.assign(node, team);
  });

  api.guarded('DELETE /equipes/:id', hasPermission('EQUIPES_EXCLUIR'), ({ portal }, { params }) => {
    removeTeam(data, portal, findTeam(portal, params.id));
  });

  api.guarded('GET /equipes/:id/usuarios', hasPermissionFor('EQUIPES_'), ({ portal }, { params }) => ({
    data: teamMembers(data, portal, findTeam(portal, params.id).id),
  }));

  api.guarded('GET /equipes/:id/usuarios-disponiveis', mayLink, ({ portal }, { params, query }) => {
    // The result isn't needed: the call just refuses an unknown team. The candidates themselves
    // don't depend on which team is asked about.
    findTeam(portal, params.id);
    return teamCandidates(data, portal, query);
  });

  api.guarded('POST /usuarios/:id/equipes', mayLink, ({ portal }, { params, body }) => {
    const member = findMember(data, portal, params.id);
    linkToTeam(data, portal, member, findTeam(portal, new Body(body).text('equipe_id')));
  });

  api.guarded('POST /usuarios/:id/equipes/transferir', mayLink, (caller, { params, body }) => {
    // This comes first, so people who try to move themselves are refused whatever teams they name.
    assertNotOneself(caller, params.id);
    const { portal } = caller;
    const member = findMember(data, portal, params.id);
    // The order of the field names decides which team is the origin and which the destination. Two
    // names always give two results, so the condition below serves the types rather than a real
    // case.
    const [origin, destination] = ['equipe_origem_id', 'equipe_destino_id'].map((field) =>
      findTeam(portal, new Body(body).text(field)),
    );
    if (origin && destination) moveToTeam(data, portal, member, origin, destination);
  });

  api.guarded(
    'DELETE /usuarios/:id/equipes/:equipe_id',
    hasPermission('EQUIPES_DESVINCULAR_USUARIOS'),
    (caller, { params }) => {
      assertNotOneself(caller, params.id);
      const { portal } = caller;
      unlinkFromTeam(portal, findMember(data, portal, params.id), findTeam(portal, params.equipe_id));
    },
  );
}

/**
 * Shared by creation and editing, so both accept the same fields. The id and the excluida mark
 * can't be set through the request.
 */
function readTeam(requestBody: unknown) {
  const body = new Body(requestBody);
  return {
    nome: body.text('nome'),
    descricao: body.optionalText('descricao'),
    equipe_pai_id: body.optionalText('equipe_pai_id'),
    ativo: body.boolean('ativo'),
  };
}

/**
 * Used for moving and unlinking but not for linking, so users with the permission may put
 * themselves into a team.
 */
function assertNotOneself({ account }: Caller, userId: string): void {
  if (account.id === userId) {
    throw forbidden('Você não pode mover ou desvincular a si próprio da Estrutura Operacional.');
  }
}
