import { usePortalVocabulary } from '../vocabulary/usePortalWords';

const HIDDEN_FOR_ONE_SECOND = {
  animation: 'late-words 0s 1s both',
  '@keyframes late-words': { from: { opacity: 0 } },
};

/**
 * Hides the screen while the Portal's own terms load, so that no label changes while the user reads it. If that takes
 * longer than a second, the screen shows with the product's standard terms.
 */
export function useVocabularyLoadingStyle() {
  const { query } = usePortalVocabulary();
  return query.isLoading && query.failureCount === 0 ? HIDDEN_FOR_ONE_SECOND : undefined;
}
