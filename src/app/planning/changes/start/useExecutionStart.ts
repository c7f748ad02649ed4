import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { buildStartGeolocationPayload } from '../../../core/location/start/startPayload';
import { assertCanStartNewTask, UpdateRequiredError } from '../../../core/update/updateGate';
import { hideNotice, showFailure } from '../../../core/widgets/notices/notice';
import { changeExecutions } from '../changeExecutions';

/** The execution that is being started, and how far that has come. */
export interface ExecutionStart {
  id: string;
  /** Empty while the device is asked whether it may tell its position. */
  progress: string;
}

/** Starts one execution at a time from the list, and goes on to fill it. */
export function useExecutionStart(openRunner: (id: string) => void) {
  const cache = useQueryClient();
  const [running, setRunning] = useState<ExecutionStart | null>(null);
  // the list stays in view, as it was, until the next screen has its files: a further tap only leads on
  const [started] = useState(() => new Set<string>());
  const visit = useRef<AbortController>(null);
  useEffect(() => {
    const controller = new AbortController();
    visit.current = controller;
    return () => controller.abort();
  }, []);

  async function start(row: ExecutionSummary) {
    const { id } = row;
    if (running) return;
    if (started.has(id)) return openRunner(id);
    const signal = visit.current?.signal;
    hideNotice();
    setRunning({ id, progress: '' });
    try {
      assertCanStartNewTask();
      const position = await buildStartGeolocationPayload(row, (progress) => setRunning({ id, progress }));
      // whoever has left the list meanwhile, or the Portal, no longer means to start it
      if (signal?.aborted) return;
      await changeExecutions(cache, [id], ApiClient.post(apiPath`/execucoes/${id}/iniciar`, position));
      started.add(id);
      if (!signal?.aborted) openRunner(id);
    } catch (failure) {
      // the update's own prompt speaks for it
      if (!(failure instanceof UpdateRequiredError)) showFailure(failure);
    } finally {
      setRunning(null);
    }
  }

  return { running, start };
}
