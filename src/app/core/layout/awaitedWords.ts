import { usePortalVocabulary } from '../vocabulary/usePortalWords';

const UNSEEN_FOR_A_SECOND = {
  animation: 'late-words 0s 1s both',
  '@keyframes late-words': { from: { opacity: 0 } },
};

/**
 * The style for what is named in the Portal's words while these are on their way: unseen, so that nothing is
 * renamed under somebody's eyes. It loads and works all the same, and where the words take longer than a second
 * it shows in the product's.
 */
export function useAwaitedWordsStyle() {
  const { query } = usePortalVocabulary();
  return query.isLoading && query.failureCount === 0 ? UNSEEN_FOR_A_SECOND : undefined;
}
