/*
 * Provides one object through MediaLoadingContext that says how far the reading of stored media
 * has come and whether a removal is running. It draws on the runner state and on the server media
 * query.
 */
import { type PropsWithChildren, useMemo } from 'react';
import { MediaLoadingContext } from '../../question/media/mediaLoadingContext';
import { hasMediaWithoutKnownAnswer } from '../../state/questionMedia';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import { useServerMediaQuery } from './useSavedMediaByQuestion';

/** Tells the question cards whether stored files are being loaded or removed. */
export function MediaLoadingProvider({ children }: PropsWithChildren) {
  const isDeviceRead = useRunnerState(({ isMediaRead }) => isMediaRead);
  const isRemoving = useRunnerState(({ action }) => action === 'remove');
  const { data = [], isPlaceholderData, isFetching, isLoadingError } = useServerMediaQuery();
  const { identity } = useRunnerContext().runner.deps;
  const isUnknown = useRunnerState((state) => identity !== null && hasMediaWithoutKnownAnswer(state, data));
  // A background refetch with real data present doesn't count as loading; only placeholder data
  // does.
  const isLoading = isPlaceholderData && isFetching;
  const reading = !isDeviceRead || isLoading ? 'running' : isLoadingError || isUnknown ? 'failed' : 'done';
  // Keeps the same object until a value changes, so that consumers of the context don't re-render
  // with this provider.
  const activity = useMemo(() => ({ reading, isRemoving }) as const, [reading, isRemoving]);
  return <MediaLoadingContext value={activity}>{children}</MediaLoadingContext>;
}
