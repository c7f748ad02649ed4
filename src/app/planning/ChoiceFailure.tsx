import type { UseQueryResult } from '@tanstack/react-query';
import { isHttpClientError } from '../../client/errors';
import { offlineUnavailableReason } from '../../offline/runnerReadiness/unavailableReason';
import { errorCodeAndMessage } from '../../text/data/codedErrors';
import { QueryFailure } from '../core/widgets/loading/QueryFailure';

interface ChoiceFailureProps {
  query: UseQueryResult<unknown>;
  /** Instead of the server's own words. */
  text?: string;
}

/** Why there is nothing to choose from. The phone's own copy may only wait for its screen lock. */
export function ChoiceFailure({ query, text }: ChoiceFailureProps) {
  const { error } = query;
  const isOnPhone = error !== null && !isHttpClientError(error);
  const isLocked = isOnPhone && /LOCKED|AUTHENTICATION/.test(errorCodeAndMessage(error));
  return (
    <QueryFailure
      query={query}
      text={isOnPhone ? offlineUnavailableReason(error).reason : text}
      retryText={isLocked ? 'Desbloquear dados locais' : undefined}
      sx={{ mt: 2 }}
    />
  );
}
