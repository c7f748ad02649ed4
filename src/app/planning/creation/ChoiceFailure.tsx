import type { UseQueryResult } from '@tanstack/react-query';
import { isHttpClientError } from '../../../client/errors';
import { offlineUnavailableReason } from '../../../offline/runnerReadiness/unavailableReason';
import { failureText } from '../../../text/data/codedErrors';
import { QueryFailure } from '../../core/widgets/QueryFailure';

/** Why there is nothing to choose from. The phone's own copy may only wait for its screen lock. */
export function ChoiceFailure({ query }: { query: UseQueryResult<unknown> }) {
  const { error } = query;
  const isOnPhone = error !== null && !isHttpClientError(error);
  const isLocked = isOnPhone && /LOCKED|AUTHENTICATION/.test(failureText(error));
  return (
    <QueryFailure
      query={query}
      text={isOnPhone ? offlineUnavailableReason(error).reason : undefined}
      retryText={isLocked ? 'Desbloquear dados locais' : undefined}
      sx={{ mt: 2 }}
    />
  );
}
