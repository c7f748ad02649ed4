import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { errorText } from '../../../client/errors';
import { responseData } from '../../../client/responses';
import { scopeOffer } from '../../../form/records/planningRecords';
import { cacheKeys } from '../../core/cacheKeys';
import { useAuth } from '../../core/session/authContext';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { ExecutionsPage } from './ExecutionsPage';

/** `/execucoes`. Reloads the permissions at each visit, as they may change while the user is signed in. */
export function ExecutionsRoute() {
  const { executions } = usePortalWords();
  const { session, reloadSession } = useAuth();
  const owner = [
    session?.user.id,
    session?.user.empresa_id,
    session?.session_id ?? session?.access_token,
  ] as const;
  const rights = useQuery({
    queryKey: ['execution-effective-session', ...owner],
    queryFn: reloadSession,
    staleTime: 30_000,
  });
  const scopes = useQuery({
    queryKey: [...cacheKeys.executionScopes, ...owner],
    queryFn: ({ signal }) => responseData(ApiClient.get('/execucoes/escopo-inicial', { signal }), scopeOffer),
  });

  if (rights.data && scopes.data) {
    // resets the page after a change of the allowed scopes, as the server refuses lists of other scopes
    return <ExecutionsPage key={JSON.stringify(scopes.data)} scopes={scopes.data} />;
  }
  const failed = [rights, scopes].find((query) => query.isError);
  if (failed) {
    const text = `Não foi possível carregar o escopo inicial de ${executions}. ${errorText(failed.error)}`;
    return <QueryFailure query={failed} text={text} />;
  }
  return <CenteredLoader size={44} />;
}
