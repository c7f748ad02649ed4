import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { MediaItem } from '../../../../form/records/executionRecords';
import { executionQueryKeys } from '../../../core/executions/executionQueries';
import { runnerServer } from '../../opened/runnerServer';
import { type MediaByQuestion, mediaByQuestion } from '../../state/questionMedia';
import { isLocal } from '../../state/runnerFacts';
import { useRunner, useRunnerState } from '../runnerContext';

const NONE: MediaItem[] = [];

/** The saved photos, files and signatures of each question. */
export function useSavedMedia(): MediaByQuestion {
  const { executionId } = useRunner().runner.world;
  const execution = useRunnerState((state) => state.execution);
  const answers = useRunnerState((state) => state.answers);
  const media = useRunnerState((state) => state.media);
  const queued = useRunnerState((state) => state.queued);
  const { data = NONE } = useQuery({
    queryKey: executionQueryKeys.media(executionId),
    queryFn: () => runnerServer.media(executionId),
    enabled: !isLocal({ execution }),
  });
  return useMemo(
    () => mediaByQuestion({ execution, answers, media, queued }, data),
    [execution, answers, media, queued, data],
  );
}
