/*
 * Keeps the open team form and saves it, either as a new team or as changes to an existing one.
 * The form state decides which: with a team set, saving goes through putTeam, otherwise through
 * the create function. Both promises are handed to the shared record changes, which also supply
 * removal and its confirmation.
 */
import { useState } from 'react';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type TeamRecord, type TeamSave, team as teamRecord } from '../../../client/records/people/team';
import { list } from '../../../text/data/door';
import { isMadeOf, makeOnce } from '../../core/grid/records/makeOnce';
import { recordNow } from '../../core/grid/records/recordNow';
import { useRecordChanges } from '../../core/grid/records/useRecordChanges';
import { editsOnto } from '../../core/widgets/forms/formState';

/** What the open form is for: a root, a team below `parent`, or changes to `team`. */
export interface TeamForm {
  team: TeamRecord | null;
  parent: TeamRecord | null;
}

const postTeam = (values: TeamSave) => ApiClient.post('/equipes', values);

async function findSameTeam({ usuario_inicial_id: _, ...values }: TeamSave): Promise<TeamRecord | undefined> {
  const teams = await dataOf(ApiClient.get('/equipes'), list(teamRecord));
  return teams.find((team) => isMadeOf(savedTeam(team), values));
}

const savedTeam = ({ nome, descricao, equipe_pai_id, ativo }: TeamRecord): TeamSave => ({
  nome,
  descricao,
  equipe_pai_id,
  ativo,
});

/**
 * editsOnto gets three sets of values: those fetched just now, those the form was opened with, and
 * those entered. It needs the middle one to tell what was edited here from what has changed on the
 * server since.
 */
async function putTeam(team: TeamRecord, values: TeamSave) {
  const now = await recordNow(ApiClient.get('/equipes'), team, teamRecord);
  return ApiClient.put(apiPath`/equipes/${team.id}`, editsOnto(savedTeam(now), savedTeam(team), values));
}

export function useTeamChanges() {
  const [form, setForm] = useState<TeamForm | null>(null);
  // The state initializer runs once per mounted component, so repeated saves go through the same
  // function and not a new one for each render.
  const [create] = useState(() => makeOnce<TeamSave, unknown>(postTeam, findSameTeam));
  const records = useRecordChanges({
    endpoint: '/equipes',
    record: teamRecord,
    changes: 'team',
    removal: {
      title: 'Confirmar exclusão',
      message: ({ nome }) =>
        `O nó “${nome || 'selecionado'}” será inativado e deixará de aparecer para novos vínculos operacionais. A exclusão será bloqueada se ainda houver usuários vinculados.`,
    },
  });

  async function save(values: TeamSave) {
    const team = form?.team;
    await records.change(team ? putTeam(team, values) : create(values));
    // Reached only if the change resolves; after a rejection the form stays open with its team or
    // parent.
    setForm(null);
  }

  return {
    form,
    createRoot: () => setForm({ team: null, parent: null }),
    createBelow: (parent: TeamRecord) => setForm({ team: null, parent }),
    edit: (team: TeamRecord) => setForm({ team, parent: null }),
    close: () => setForm(null),
    save,
    remove: records.remove,
    confirmation: records.confirmation,
  };
}
