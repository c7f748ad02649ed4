/*
 * Shows a user's team links as read-only chips inside a titled section. Two queries feed it: the
 * user's links decide whether loading, failure or content appears, while the list of teams only
 * improves the labels and never holds the section back.
 */
import { Alert, Chip } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { type UserTeamLink, userTeamLink } from '../../../../client/records/people/user';
import { responseData } from '../../../../client/responses';
import { list } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { teamPath } from '../../shared/teamPath';
import { teamsQuery } from '../../shared/teamsQuery';
import { UserEditorSection } from './UserEditorSection';

export function UserTeamsSection({ userId }: { userId: string }) {
  // The key starts with cacheKeys.users, so invalidating that prefix refetches these links too.
  // The user id keeps one person's links from being shown for another.
  const links = useQuery({
    queryKey: [...cacheKeys.users, userId, 'equipes'],
    // Passing the signal on lets the query abort the request when its result is no longer wanted.
    queryFn: ({ signal }) =>
      responseData(ApiClient.get(apiPath`/usuarios/${userId}/equipes`, { signal }), list(userTeamLink)),
  });
  // needed only for full paths: until the teams are loaded, each link shows its direct parent
  const { data: teams = [] } = useQuery(teamsQuery);
  return (
    <UserEditorSection
      title="Vínculos operacionais"
      text="Os vínculos operacionais são gerenciados na tela Estrutura Operacional."
    >
      <QueryContent query={links} loadingText="Carregando vínculos operacionais...">
        {(known) =>
          known.length > 0 ? (
            <ChipRow>
              {known.map((link) => (
                <Chip key={link.id} size="small" variant="outlined" label={teamLinkText(link, teams)} />
              ))}
            </ChipRow>
          ) : (
            <Alert severity="info">Nenhum vínculo operacional ativo encontrado para este usuário.</Alert>
          )
        }
      </QueryContent>
    </UserEditorSection>
  );
}

/**
 * The type of teams is taken from teamPath, so both stay in step if its parameter changes.
 */
function teamLinkText(link: UserTeamLink, teams: Parameters<typeof teamPath>[0]): string {
  // Flags that are false are dropped before joining, so no stray separator remains. A leader's
  // main team reads "path · principal · líder", and a link with neither flag is just its path.
  return [teamPath(teams, link), link.principal && 'principal', link.lider && 'líder']
    .filter(Boolean)
    .join(' · ');
}
