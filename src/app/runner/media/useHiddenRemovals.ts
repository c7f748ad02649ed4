import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import type { MediaItem } from '../../../form/records/executionRecords';
import {
  type EvidenceRemoval,
  isUnderWay,
  removalRefusalText,
} from '../../../offline/evidence/removalRecords';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { type Hands, showSent } from './queueReading';

/**
 * What was removed while it was being sent may stand in the server's list for a moment yet. Nobody sees it there, unless
 * the server refuses to remove it: then it comes back into view, with the reason.
 */
export function useHiddenRemovals(hands: Hands, removals: readonly EvidenceRemoval[]): void {
  const cache = useQueryClient();
  const { executionId } = hands.world;
  const hidden = removals
    .filter(isUnderWay)
    .map(({ evidence }) => evidence.client_upload_id)
    .join();
  useEffect(() => {
    if (!hidden) return;
    const queryKey = executionQueryKeys.media(executionId);
    const isShown = ({ client_upload_id: id }: MediaItem) => !id || !hidden.includes(id);
    const hide = () => {
      const known = cache.getQueryData<MediaItem[]>(queryKey);
      if (known && !known.every(isShown)) cache.setQueryData(queryKey, known.filter(isShown));
    };
    hide();
    // before any screen hears of a new list
    return cache.getQueryCache().subscribe(hide);
  }, [cache, executionId, hidden]);

  const refused = removals.find((removal) => !isUnderWay(removal));
  const refusal = refused && removalRefusalText(refused);
  const { question = '', client_upload_id = '' } = refused?.evidence ?? {};
  useEffect(() => {
    if (!refusal) return;
    hands.world.stage.fail(refusal);
    void showSent(hands, [{ question, client_upload_id }]);
  }, [hands, refusal, question, client_upload_id]);
}
