/*
 * Lists the teams of a Portal, each with the number of people linked to it. The counts are
 * gathered in one pass over all accounts and then joined to the teams by id.
 */
import type { TeamRecord } from '../../../src/client/records/team';
import { either, holds, holdsAny, linkTo } from '../access';
import type { BackendData, Portal } from '../data/backendData';
import type { Api } from '../http/api';

export function teamRoutes(api: Api): void {
  const { data } = api.service;
  const mayRead = either(
    holdsAny('EQUIPES_'),
    ...['USUARIOS_EDITAR', 'BI_VISUALIZAR', 'FORMULARIOS_EDITAR'].map(holds),
  );

  api.guarded('GET /equipes', mayRead, ({ portal }) => ({ data: teamRecords(data, portal) }));
}

function teamRecords(data: BackendData, portal: Portal): TeamRecord[] {
  const people = new Map<string, number>();
  for (const account of data.accounts.values()) {
    // An account without a link to this Portal contributes nothing. A person in two teams counts
    // once in each.
    for (const { equipe_id } of linkTo(account, portal)?.equipes ?? []) {
      people.set(equipe_id, (people.get(equipe_id) ?? 0) + 1);
    }
  }
  // Deleted teams are left out, and the mark itself is stripped from the others. A team that
  // nobody belongs to gets 0.
  return [...portal.equipes.values()]
    .filter(({ excluida }) => !excluida)
    .map(({ excluida: _, ...team }) => ({ ...team, usuarios_vinculados_count: people.get(team.id) ?? 0 }));
}
