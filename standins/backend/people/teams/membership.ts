/*
 * Links members to the teams of a Portal, moves them and unlinks them. The links are kept with
 * each member in `link.equipes`, so finding out whether a team has members means going through
 * those of the Portal. The functions for linking, moving and unlinking check the rules first and
 * then change that list through addToTeam and removeFromTeam, which check nothing themselves.
 */
import type { BackendData, Portal } from '../../data/backendData';
import type { TeamNode } from '../../data/people';
import { conflict, Failure, refusedValue } from '../../http/failures';
import { isActiveMember, type Member, membersOf } from '../members';
import { activeTargetsOf } from '../openWork';

export const isInTeam = ({ link }: Member, teamId: string) =>
  link.equipes.some(({ equipe_id }) => equipe_id === teamId);

/** The first member of a team becomes its leader. */
export function addToTeam(data: BackendData, portal: Portal, member: Member, { id }: TeamNode): void {
  // Must be determined before the push, or the new member would be found in the team and never
  // lead. Inactive and blocked members count as well, so joining a team that has only those
  // doesn't make someone leader.
  const lider = !membersOf(data, portal).some((other) => isInTeam(other, id));
  member.link.equipes.push({ equipe_id: id, lider });
}

/** Unlike later members, the first member of a new team may already be in another one. */
export function assertCanBeFirstMember(member: Member | null): void {
  // Null passes, so a team can also start without a member.
  if (member && !isActiveMember(member)) {
    throw refusedValue('Escolha um usuário ativo neste Portal.', 'usuario_inicial_id');
  }
}

export function linkToTeam(data: BackendData, portal: Portal, member: Member, team: TeamNode): void {
  if (isInTeam(member, team.id)) throw conflict('Este usuário já está vinculado a este nó.');
  if (member.link.equipes.length > 0) throw conflict('Este usuário já está vinculado a outro nó.');
  if (!isActiveMember(member)) throw conflict('Este usuário está inativo ou bloqueado.');
  assertTeamIsActive(team);
  addToTeam(data, portal, member, team);
}

const assertTeamIsActive = ({ ativo }: TeamNode) => {
  if (!ativo) throw refusedValue('Este nó está inativo e não recebe novos vínculos.');
};

/** Possible even with active targets, as the user stays responsible for them. */
export function moveToTeam(
  data: BackendData,
  portal: Portal,
  member: Member,
  origin: TeamNode,
  destination: TeamNode,
): void {
  assertTeamIsActive(destination);
  if (!isInTeam(member, origin.id)) throw conflict('Este usuário não está mais na equipe de origem.');
  removeFromTeam(member, origin);
  // Leadership isn't carried over: addToTeam decides it anew by whether the destination has
  // members. Someone already in the destination keeps that link as it is and only loses the
  // origin.
  if (!isInTeam(member, destination.id)) addToTeam(data, portal, member, destination);
}

export function unlinkFromTeam(portal: Portal, member: Member, team: TeamNode): void {
  if (!isInTeam(member, team.id)) {
    throw new Failure(404, 'USER_TEAM_LINK_NOT_FOUND', 'Este usuário não está mais vinculado a este nó.');
  }
  // Looks at targets in the whole Portal, not just those connected with this team.
  if (activeTargetsOf(portal, member.account).length > 0) {
    throw conflict('Este usuário é responsável por alvos ativos. Reassocie-os antes de desvincular.');
  }
  removeFromTeam(member, team);
}

function removeFromTeam({ link }: Member, { id }: TeamNode): void {
  link.equipes = link.equipes.filter(({ equipe_id }) => equipe_id !== id);
}
