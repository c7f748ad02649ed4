import { useQueryClient } from '@tanstack/react-query';
import { answerForAsker } from '../../../../../client/session/asker';
import type { ReviewRecord } from '../../../../../form/reviewRecords';
import { renew } from '../../../../core/cacheKeys';

/** Sends a change of the review; the screen and all lists show then what has become of it. */
export function useReviewChange({ id, execucao_id }: ReviewRecord) {
  const cache = useQueryClient();
  return async (request: Promise<unknown>) => {
    // also after a failure: perhaps only the answer got lost, or somebody else was faster
    const renewAll = () =>
      Promise.all([renew(cache, 'review', [id]), renew(cache, 'execution', [execucao_id])]);
    await answerForAsker(request).catch((failure) => {
      void renewAll();
      throw failure;
    });
    await renewAll();
  };
}
