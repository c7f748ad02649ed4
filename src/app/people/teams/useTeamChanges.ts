import { useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import type { TeamRecord, TeamSave } from '../../../client/records/people/team';
import { useRecordChanges } from '../../core/grid/records/useRecordChanges';

/** What the open form is for: a root, a team below `parent`, or changes to `team`. */
export interface TeamForm {
  team: TeamRecord | null;
  parent: TeamRecord | null;
}

export function useTeamChanges() {
  const [form, setForm] = useState<TeamForm | null>(null);
  const records = useRecordChanges<TeamRecord>({
    endpoint: '/equipes',
    changes: 'team',
    removal: {
      title: 'Confirmar exclusão',
      message: ({ nome }) =>
        `O nó “${nome || 'selecionado'}” será inativado e deixará de aparecer para novos vínculos operacionais. A exclusão será bloqueada se ainda houver usuários vinculados.`,
    },
  });

  async function save(values: TeamSave) {
    const team = form?.team;
    const request = team
      ? ApiClient.put(apiPath`/equipes/${team.id}`, values)
      : ApiClient.post('/equipes', values);
    await records.change(request, []);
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
