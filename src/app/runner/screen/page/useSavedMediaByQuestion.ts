import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { MediaItem } from '../../../../form/records/executionRecords';
import { fetchOrReadPhoneCopy } from '../../../core/connection/phoneCopy';
import { executionQueryKeys } from '../../../core/executions/executionQueries';
import { groupMediaByQuestion, type MediaByQuestion } from '../../state/questionMedia';
import { isSavedOnPhone } from '../../state/runnerFacts';
import { useRunnerContext, useRunnerState } from '../runnerContext';

const NONE: MediaItem[] = [];

/** The execution's media on the server; not requested if the phone stores the execution. */
export function useServerMediaQuery() {
  const { executionId, identity, outbox, server } = useRunnerContext().runner.deps;
  const isOfServer = useRunnerState((state) => !isSavedOnPhone(state));
  return useQuery({
    queryKey: executionQueryKeys.media(executionId),
    async queryFn(query) {
      if (!identity) return server.media(executionId);
      const ask = async () => {
        const media = await server.media(executionId);
        // if this fails, the phone's copy is updated with the next response
        outbox.cacheMedia(identity, executionId, media).catch(() => {});
        return media;
      };
      return fetchOrReadPhoneCopy(query, ask, () => outbox.readMedia(identity, executionId));
    },
    enabled: isOfServer,
    // with `select`, an empty response keeps this array, which avoids a re-render
    placeholderData: NONE,
    select: (items) => items,
  });
}

export function useSavedMediaByQuestion(): MediaByQuestion {
  const execution = useRunnerState((state) => state.execution);
  const answers = useRunnerState((state) => state.answers);
  const media = useRunnerState((state) => state.media);
  const queued = useRunnerState((state) => state.queued);
  const { data = NONE } = useServerMediaQuery();
  return useMemo(
    () => groupMediaByQuestion({ execution, answers, media, queued }, data),
    [execution, answers, media, queued, data],
  );
}
