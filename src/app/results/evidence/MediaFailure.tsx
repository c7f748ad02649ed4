import type { UseQueryResult } from '@tanstack/react-query';
import { errorText } from '../../../client/errors';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';

/** Without a word, answers whose photos could not be loaded look as if nobody had taken any. */
export function MediaFailure({ query }: { query: UseQueryResult<unknown> }) {
  if (!query.isLoadingError) return null;
  const text = `Não foi possível carregar as fotos, assinaturas e arquivos. ${errorText(query.error)}`;
  return <QueryFailure query={query} text={text} sx={{ mb: 2 }} />;
}
