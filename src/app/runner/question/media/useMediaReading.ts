import { skipToken, useQuery } from '@tanstack/react-query';
import { executionQueryKeys } from '../../../core/executions/executionQueries';
import { useRunnerState } from '../../screen/runnerContext';

/**
 * Whether device and server have said what they keep of the execution. Until then a photo could be one too many, and a
 * stroke could take the place of somebody's signature.
 */
export function useMediaReading(executionId: string): 'running' | 'done' | 'failed' {
  const isDeviceRead = useRunnerState(({ isMediaRead }) => isMediaRead);
  // the screen asks the server, if the execution is kept there
  const { isLoading, isLoadingError } = useQuery({
    queryKey: executionQueryKeys.media(executionId),
    queryFn: skipToken,
    enabled: false,
  });
  if (!isDeviceRead || isLoading) return 'running';
  return isLoadingError ? 'failed' : 'done';
}
