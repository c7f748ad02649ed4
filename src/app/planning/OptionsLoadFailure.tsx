import type { UseQueryResult } from '@tanstack/react-query';
import { isHttpClientError } from '../../client/errors';
import { offlineUnavailableReason } from '../../offline/runnerReadiness/unavailableReason';
import { errorCodeAndMessage } from '../../text/data/codedErrors';
import { QueryFailure } from '../core/widgets/loading/QueryFailure';

interface OptionsLoadFailureProps {
  query: UseQueryResult<unknown>;
  /** Shown instead of the server's error message. */
  text?: string;
}

/** Says why a field's options couldn't be loaded. If the phone's vault is locked, the retry button unlocks it. */
export function OptionsLoadFailure({ query, text }: OptionsLoadFailureProps) {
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
