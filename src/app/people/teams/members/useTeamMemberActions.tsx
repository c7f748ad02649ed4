/*
 * Reads the users of one team from the API and changes them: a user can be moved to another team,
 * unlinked from this one, or linked together with others. If the request of a move or a link
 * fails, the member lists are loaded again to see whether the server did the work anyway, and the
 * failure is rethrown only if it didn't. Moving and unlinking then take the user out of this
 * team's cached list.
 */
import { useQueryClient } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { type TeamMember, type TeamRecord, teamMember } from '../../../../client/records/people/team';
import { responseData } from '../../../../client/responses';
import { identifyCurrentSession } from '../../../../client/session/requestSession';
import { list } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { assertSameSession } from '../../../core/saving/refetchBeforeSave';
import { useRecordActions } from '../../../core/saving/useRecordActions';
import { createSuccessMessageFormatter } from '../../../core/widgets/notices/actionName';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';

export const loadTeamMembers = (teamId: string, signal?: AbortSignal) =>
  responseData(ApiClient.get(apiPath`/equipes/${teamId}/usuarios`, { signal }), list(teamMember));

/**
 * Starts with the key of the teams, so invalidating that key by prefix also reaches the member
 * lists.
 */
export const teamMembersQueryKey = (teamId: string) => [...cacheKeys.teams, teamId, 'usuarios'];

/**
 * Asks the server and not the cache, as the callers need to know what a failed request has really
 * changed. If this load fails too, its error takes the place of the first one.
 */
const isTeamMember = async (teamId: string, userId: string) =>
  (await loadTeamMembers(teamId)).some(({ id }) => id === userId);

/** Adds, moves and removes the users of a team. */
export function useTeamMemberActions(team: TeamRecord) {
  const { trackChange, runAction, confirmation } = useRecordActions({
    endpoint: '/usuarios',
    record: teamMember,
    changes: 'team',
    refusals: { USER_TEAM_LINK_NOT_FOUND: 'Este usuário não está mais vinculado a este nó.' },
  });

  const queryClient = useQueryClient();
  /** Updates the cached list at once, as reloading it may be slow. */
  const removeFromCache = (id: string) =>
    queryClient.setQueryData<TeamMember[]>(teamMembersQueryKey(team.id), (members) =>
      members?.filter((member) => member.id !== id),
    );

  return {
    confirmation,

    async move({ id }: TeamMember, destinationId: string) {
      const named = createSuccessMessageFormatter();
      const transfer = { equipe_origem_id: team.id, equipe_destino_id: destinationId };
      // after an error, checks whether the server has moved the user and only the response got lost
      const isMoved = async () =>
        (await isTeamMember(destinationId, id)) && !(await isTeamMember(team.id, id));
      // Both lists are checked because a user may have been in the destination before: someone
      // found in both teams wasn't moved, so the failure is rethrown.
      const moving = ApiClient.post(apiPath`/usuarios/${id}/equipes/transferir`, transfer).catch(
        async (failure) => {
          if (!(await isMoved())) throw failure;
        },
      );
      await trackChange(moving.then(() => removeFromCache(id)));
      showSuccessNotice(named('Usuário movido para a equipe de destino com sucesso.'));
    },

    unlink: (member: TeamMember) =>
      runAction([member], {
        send: async () => {
          await ApiClient.delete(apiPath`/usuarios/${member.id}/equipes/${team.id}`);
          removeFromCache(member.id);
        },
        question: {
          title: 'Desvincular usuário',
          subject: member.nome,
          message:
            'Deseja desvincular este usuário deste nó? O cadastro do usuário será mantido. Quem lidera o nó deixa de acompanhar o trabalho dele.',
          closesOnFailure: true,
        },
        doneText: () => 'Usuário desvinculado do nó com sucesso.',
      }),

    /**
     * Adds users one by one. Users already in the team count as added, so that all can be sent again after an error.
     */
    async link(userIds: string[]) {
      const named = createSuccessMessageFormatter();
      const linkOne = (id: string) =>
        ApiClient.post(apiPath`/usuarios/${id}/equipes`, { equipe_id: team.id }).catch(async (refusal) => {
          if (!(await isTeamMember(team.id, id))) throw refusal;
        });
      const linkAll = async () => {
        const requestSession = identifyCurrentSession();
        // One request at a time, so a rejection stops the loop. If the second of three users is
        // refused, the first stays linked and the third is never sent.
        for (const id of userIds) {
          await assertSameSession(requestSession);
          await linkOne(id);
        }
      };
      await trackChange(linkAll());
      // Counts the ids passed in, including users who were in the team before.
      showSuccessNotice(named(`${userIds.length} usuário(s) vinculado(s) ao nó com sucesso.`));
    },
  };
}
