/*
 * Combines two flags of the runner state, media read on the device and a removal under way, with
 * the status of the server media query, and hands the result to the components inside through
 * MediaActivityContext.
 */
import { type PropsWithChildren, useMemo } from 'react';
import { MediaActivityContext } from '../../question/media/mediaActivity';
import { useRunnerState } from '../runnerContext';
import { useServerMedia } from './useSavedMedia';

/** Tells the questions within how it stands with what device and server keep of the execution. */
export function ExecutionMediaActivity({ children }: PropsWithChildren) {
  const isDeviceRead = useRunnerState(({ isMediaRead }) => isMediaRead);
  const isRemoving = useRunnerState(({ action }) => action === 'remove');
  const { isPlaceholderData, isFetching, isLoadingError } = useServerMedia();
  const isLoading = isPlaceholderData && isFetching;
  // An unfinished read wins over a failure, so a server error stays hidden while isMediaRead is
  // false.
  const reading = !isDeviceRead || isLoading ? 'running' : isLoadingError ? 'failed' : 'done';
  const activity = useMemo(() => ({ reading, isRemoving }) as const, [reading, isRemoving]);
  return <MediaActivityContext value={activity}>{children}</MediaActivityContext>;
}
