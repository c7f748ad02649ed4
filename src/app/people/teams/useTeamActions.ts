/*
 * Holds the state and actions of the team editor on top of the shared record actions, and adds the
 * parent under which a new team is created. The shared hook tracks which record is edited; the
 * form returned here combines that record with the parent.
 */
import { useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { type TeamRecord, type TeamSave, team as teamRecord } from '../../../client/records/people/team';
import { responseData } from '../../../client/responses';
import { list } from '../../../text/data/schema';
import { wasRecordCreatedWithValues } from '../../core/saving/lostResponses/preventDuplicateCreation';
import { useRecordActions } from '../../core/saving/useRecordActions';

/** The open form: creates a top-level team or one below `parent`, or edits `team`. */
export interface TeamForm {
  team: TeamRecord | null;
  parent: TeamRecord | null;
}

/**
 * Searches the full list for a team with the values that were sent. usuario_inicial_id is left
 * out, as toTeamFormValues doesn't return it for a listed team.
 */
async function findCreatedTeam({
  usuario_inicial_id: _,
  ...values
}: TeamSave): Promise<TeamRecord | undefined> {
  const teams = await responseData(ApiClient.get('/equipes'), list(teamRecord));
  return teams.find((team) => wasRecordCreatedWithValues(toTeamFormValues(team), values));
}

const toTeamFormValues = ({ nome, descricao, equipe_pai_id, ativo }: TeamRecord): TeamSave => ({
  nome,
  descricao,
  equipe_pai_id,
  ativo,
});

export function useTeamActions() {
  /** Parent of the team that is being created. */
  const [parent, setParent] = useState<TeamRecord | null>(null);
  const records = useRecordActions({
    endpoint: '/equipes',
    record: teamRecord,
    valuesOf: toTeamFormValues,
    findMade: findCreatedTeam,
    changes: 'team',
    removal: {
      title: 'Confirmar exclusão',
      message: ({ nome }) =>
        `O nó “${nome || 'selecionado'}” será inativado e deixará de aparecer para novos vínculos operacionais. A exclusão será bloqueada se ainda houver usuários vinculados.`,
    },
  });

  function createSubteam(team: TeamRecord | null) {
    setParent(team);
    records.create();
  }

  // The parent state may still hold a team from an earlier creation, so it is passed on only while
  // no existing record is edited.
  const form: TeamForm | null = records.edited && {
    team: records.edited.record,
    parent: records.edited.record ? null : parent,
  };
  return { ...records, form, createRootTeam: () => createSubteam(null), createSubteam };
}
