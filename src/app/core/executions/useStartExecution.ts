import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { normaliseError } from '../../../client/errors';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import type { ExecutionStructure } from '../../../form/records/executionRecords';
import {
  isOfflineAuthorityConfigured,
  offlineNetworkUnavailable,
} from '../../../offline/vault/offlineAvailability';
import { inflect, phrase } from '../../../text/words/agreement';
import { buildStartGeolocationPayload, type StartableExecution } from '../location/start/startPayload';
import { invalidateQueriesAfterChange } from '../saving/invalidateQueriesAfterChange';
import { assertCanStartNewTask } from '../update/updateGate';
import { usePortalWords } from '../vocabulary/usePortalWords';
import { hideOutdatedNotice } from '../widgets/notices/notice';
import { executionQueryKeys } from './executionQueries';

/** An execution or its row in a list, with the members needed to start it. */
export type Startable = StartableExecution & { id: string };

export interface StartCallbacks<Execution> {
  /** Also called if the execution was started already, by a request whose response got lost or by another user. */
  onStarted: (execution: Execution) => void;
  onFailure: (failure: unknown, execution: Execution) => void;
}

/** The execution that is being started, with the progress shown to the user. */
export interface ExecutionStart {
  id: string;
  /** Empty while the permission for geolocation is checked. */
  progress: string;
}

/** Starts executions on the server, one at a time. */
export function useStartExecution<Execution extends Startable>(callbacks: StartCallbacks<Execution>) {
  const { onStarted, onFailure } = callbacks;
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
    hideOutdatedNotice();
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
      // the user has left or cancelled meanwhile, and no longer wants to start it
      if (signal.aborted) return;
      await rejectIfSessionReplaced(ApiClient.post(apiPath`/execucoes/${id}/iniciar`, position));
      cache.setQueryData<ExecutionStructure>(
        executionQueryKeys.report(id),
        (shown) => shown && { ...shown, execution: { ...shown.execution, status: 'EM_ANDAMENTO' } },
      );
      void invalidateQueriesAfterChange(cache, 'execution', [id]);
    } catch (failure) {
      // refetches the execution, as the server may have started it although the request failed
      void invalidateQueriesAfterChange(cache, 'executionElsewhere', [id]);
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
    /** Stops waiting for the response. The server may still start the execution, but `onStarted` isn't called. */
    stopWaiting() {
      wait.current?.abort();
      wait.current = null;
      setRunning(null);
    },
  };
}
