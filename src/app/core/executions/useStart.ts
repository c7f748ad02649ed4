import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { normaliseError } from '../../../client/errors';
import { responseForSameSession } from '../../../client/session/requestSession';
import type { ExecutionStructure } from '../../../form/records/executionRecords';
import {
  isOfflineAuthorityConfigured,
  offlineNetworkUnavailable,
} from '../../../offline/vault/offlineAvailability';
import { inflect, phrase } from '../../../text/words/agreement';
import { buildStartGeolocationPayload, type StartableExecution } from '../location/start/startPayload';
import { invalidateAfterChange } from '../saving/invalidateAfterChange';
import { assertCanStartNewTask } from '../update/updateGate';
import { usePortalWords } from '../vocabulary/usePortalWords';
import { hideNotice } from '../widgets/notices/notice';
import { executionQueryKeys } from './executionQueries';

/** An execution, or its row in a list. */
export type Startable = StartableExecution & { id: string };

export interface StartHearers<Execution> {
  /** Also when it was started before: the response to an earlier press got lost, or somebody else was first. */
  onStarted: (execution: Execution) => void;
  onFailure: (failure: unknown, execution: Execution) => void;
}

/** The execution that is being started, and how far that has come. */
export interface ExecutionStart {
  id: string;
  /** Empty while the device is asked whether it may tell its position. */
  progress: string;
}

/** Lets the server start executions, one at a time. */
export function useStart<Execution extends Startable>(hearers: StartHearers<Execution>) {
  const { onStarted, onFailure } = hearers;
  const cache = useQueryClient();
  const { execution: word } = usePortalWords();
  const [running, setRunning] = useState<ExecutionStart | null>(null);
  const wait = useRef<AbortController>(null);
  useEffect(() => () => wait.current?.abort(), []);

  async function start(execution: Execution) {
    if (wait.current) return;
    const { id } = execution;
    const own = new AbortController();
    const { signal } = own;
    wait.current = own;
    hideNotice();
    const showProgress = (progress: string) => !signal.aborted && setRunning({ id, progress });
    showProgress('');
    try {
      assertCanStartNewTask();
      if (isOfflineAuthorityConfigured() && offlineNetworkUnavailable()) {
        throw new Error(
          `Prepare ${phrase('esta', word)} com internet antes de ${inflect('iniciá-la', word)} offline.`,
        );
      }
      const position = await buildStartGeolocationPayload(execution, showProgress);
      // whoever has gone on meanwhile no longer means to start it
      if (signal.aborted) return;
      await responseForSameSession(ApiClient.post(apiPath`/execucoes/${id}/iniciar`, position));
      cache.setQueryData<ExecutionStructure>(
        executionQueryKeys.report(id),
        (shown) => shown && { ...shown, execution: { ...shown.execution, status: 'EM_ANDAMENTO' } },
      );
      void invalidateAfterChange(cache, 'execution', [id]);
    } catch (failure) {
      // the server may have started it all the same
      void invalidateAfterChange(cache, 'executionElsewhere', [id]);
      if (normaliseError(failure).code !== 'EXECUTION_ALREADY_STARTED') return onFailure(failure, execution);
    } finally {
      if (wait.current === own) {
        wait.current = null;
        setRunning(null);
      }
    }
    if (!signal.aborted) onStarted(execution);
  }

  return {
    start,
    running,
    /** For whoever goes on before the server has responded: they stay where they are when it does. */
    stopWaiting() {
      wait.current?.abort();
      wait.current = null;
      setRunning(null);
    },
  };
}
