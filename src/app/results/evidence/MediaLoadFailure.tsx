import type { UseQueryResult } from '@tanstack/react-query';
import { errorText } from '../../../client/errors';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';

/** Error message if media fails to load: without it, answers would seem to have no photos. */
export function MediaLoadFailure({ query }: { query: UseQueryResult<unknown> }) {
  if (!query.isLoadingError) return null;
  const text = `Não foi possível carregar as fotos, assinaturas e arquivos. ${errorText(query.error)}`;
  return <QueryFailure query={query} text={text} sx={{ mb: 2 }} />;
}
