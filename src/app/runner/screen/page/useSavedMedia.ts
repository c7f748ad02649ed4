import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { MediaItem } from '../../../../form/records/executionRecords';
import { responseOrCopy } from '../../../core/connection/phoneCopy';
import { executionQueryKeys } from '../../../core/executions/executionQueries';
import { groupMediaByQuestion, type MediaByQuestion } from '../../state/questionMedia';
import { isSavedOnPhone } from '../../state/runnerFacts';
import { useRunner, useRunnerState } from '../runnerContext';

const NONE: MediaItem[] = [];

/** What the server keeps of the execution; nothing is asked of it while the phone keeps all. */
export function useServerMedia() {
  const { executionId, identity, outbox, server } = useRunner().runner.deps;
  const isOfServer = useRunnerState((state) => !isSavedOnPhone(state));
  return useQuery({
    queryKey: executionQueryKeys.media(executionId),
    async queryFn(query) {
      if (!identity) return server.media(executionId);
      const ask = async () => {
        const media = await server.media(executionId);
        // the copy may be older, and is told so by the next list
        outbox.cacheMedia(identity, executionId, media).catch(() => {});
        return media;
      };
      return responseOrCopy(query, ask, () => outbox.readMedia(identity, executionId));
    },
    enabled: isOfServer,
    // that there is nothing draws nothing anew: what is selected is compared with what was there before
    placeholderData: NONE,
    select: (items) => items,
  });
}

/** The saved photos, files and signatures of each question. */
export function useSavedMedia(): MediaByQuestion {
  const execution = useRunnerState((state) => state.execution);
  const answers = useRunnerState((state) => state.answers);
  const media = useRunnerState((state) => state.media);
  const queued = useRunnerState((state) => state.queued);
  const { data = NONE } = useServerMedia();
  return useMemo(
    () => groupMediaByQuestion({ execution, answers, media, queued }, data),
    [execution, answers, media, queued, data],
  );
}
