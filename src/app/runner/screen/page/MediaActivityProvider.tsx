/*
 * Merges the device read, the server media query and a running removal into one activity object
 * and provides it through MediaActivityContext. The server data is also compared with the runner
 * state to find media of unknown answers.
 */
import { type PropsWithChildren, useMemo } from 'react';
import { MediaActivityContext } from '../../question/media/mediaActivity';
import { hasMediaOfUnknownAnswers } from '../../state/questionMedia';
import { useRunner, useRunnerState } from '../runnerContext';
import { useServerMedia } from './useSavedMedia';

/** Tells the question cards whether stored files are being loaded or removed. */
export function MediaActivityProvider({ children }: PropsWithChildren) {
  const isDeviceRead = useRunnerState(({ isMediaRead }) => isMediaRead);
  const isRemoving = useRunnerState(({ action }) => action === 'remove');
  const { data = [], isPlaceholderData, isFetching, isLoadingError } = useServerMedia();
  const { identity } = useRunner().runner.deps;
  // The comparison runs only with an identity; without one, isUnknown is always false.
  const isUnknown = useRunnerState((state) => identity !== null && hasMediaOfUnknownAnswers(state, data));
  const isLoading = isPlaceholderData && isFetching;
  // Unknown answers count as failed, but only after both reads have ended.
  const reading = !isDeviceRead || isLoading ? 'running' : isLoadingError || isUnknown ? 'failed' : 'done';
  const activity = useMemo(() => ({ reading, isRemoving }) as const, [reading, isRemoving]);
  return <MediaActivityContext value={activity}>{children}</MediaActivityContext>;
}
