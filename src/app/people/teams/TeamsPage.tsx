/*
 * Loads the flat list of teams, builds the tree from it and connects the tree to the dialogs for
 * editing teams and their members. `useTeamActions` holds which form or confirmation is open,
 * while the page itself keeps the expanded branches and the team whose members are shown.
 * Permissions decide which handlers reach the tree, and a missing handler hides its button there.
 */
import TreeIcon from '@mui/icons-material/AccountTree';
import AddIcon from '@mui/icons-material/Add';
import { Alert, Box, Button, Chip, Stack } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { TeamSave } from '../../../client/records/people/team';
import { useAuth } from '../../core/session/authContext';
import { IconTitle } from '../../core/widgets/IconTitle';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../core/widgets/PageHeader';
import { teamsQuery } from '../shared/teamsQuery';
import { buildTeamTree } from '../shared/teamTree';
import { TeamMembersDialog } from './members/TeamMembersDialog';
import { TeamDialog } from './TeamDialog';
import { BRANCH, TeamTreeItem } from './TeamTreeItem';
import { useExpandedTeams } from './useExpandedTeams';
import { useTeamActions } from './useTeamActions';

/** The Portal's team hierarchy. Leaders can follow the executions of all teams below theirs. */
export function TeamsPage() {
  const { hasPermission } = useAuth();
  const query = useQuery(teamsQuery);
  // Falls back to an empty list until the first load succeeds. `QueryContent` is what
  // distinguishes loading from having no teams, so the notice about an empty structure belongs
  // inside it.
  const teams = query.data ?? [];
  const roots = buildTeamTree(teams);
  const actions = useTeamActions();
  const expandedTeams = useExpandedTeams();
  // Keeps the id rather than the record, so an open members dialog gets the fresh record after
  // each refetch. If the team has vanished from the list, `find` returns undefined and the dialog
  // goes away by itself.
  const [shownId, setShownId] = useState<string | null>(null);
  const shown = teams.find(({ id }) => id === shownId);
  // Governs the button in the header, the one in the empty notice and the button for subteams on
  // every card.
  const mayCreate = hasPermission('EQUIPES_CRIAR');

  // Opens the path to the saved team's parent so that the team is visible in the tree. The
  // expansion comes after the await, so a rejected save leaves the tree as it was and the
  // rejection reaches the dialog. `teams` is the list from before the save, which is enough to
  // look up a parent that was chosen from it.
  async function save(values: TeamSave) {
    await actions.save(values);
    expandedTeams.expandWithAncestors(teams, values.equipe_pai_id);
  }

  // The third chip counts the teams that have a parent id: of 5 teams, 2 of them without one, it
  // shows 3. The dialogs stand outside `QueryContent`, so they don't depend on what it displays
  // while the list loads.
  return (
    <>
      <PageHeader
        title={
          <IconTitle icon={TreeIcon} color="primary">
            Estrutura Operacional
          </IconTitle>
        }
        subtitle="Organize áreas, equipes, funções e usuários do Portal."
        actions={
          mayCreate && (
            <Button variant="contained" startIcon={<AddIcon />} onClick={actions.createRootTeam}>
              Novo nó
            </Button>
          )
        }
      />
      <QueryContent query={query} loadingText="Carregando estrutura operacional...">
        {() => (
          <>
            <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', mb: 1 }}>
              <Chip label={`${teams.length} nó(s)`} />
              <Chip label={`${roots.length} raiz(es)`} />
              <Chip label={`${teams.filter((team) => team.equipe_pai_id).length} subnó(s)`} />
            </Stack>
            {roots.length === 0 && (
              <Alert
                severity="info"
                action={
                  mayCreate && (
                    <Button color="inherit" size="small" onClick={actions.createRootTeam}>
                      Criar nó
                    </Button>
                  )
                }
              >
                Nenhum nó cadastrado na estrutura operacional.
              </Alert>
            )}
            <Box component="ul" aria-label="Estrutura Operacional" sx={BRANCH}>
              {roots.map((branch) => (
                <TeamTreeItem
                  key={branch.team.id}
                  branch={branch}
                  expandedTeams={expandedTeams}
                  onShowMembers={({ id }) => setShownId(id)}
                  onAdd={mayCreate ? actions.createSubteam : undefined}
                  onEdit={hasPermission('EQUIPES_EDITAR') ? actions.edit : undefined}
                  onRemove={hasPermission('EQUIPES_EXCLUIR') ? actions.remove : undefined}
                />
              ))}
            </Box>
          </>
        )}
      </QueryContent>
      {actions.form && <TeamDialog {...actions.form} teams={teams} onClose={actions.close} onSave={save} />}
      {actions.confirmation}
      {shown && <TeamMembersDialog team={shown} teams={teams} onClose={() => setShownId(null)} />}
    </>
  );
}
