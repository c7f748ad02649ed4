/*
 * Starts an execution through the server and reports the outcome to the caller's callbacks.
 * `startOnServer` has `requestStart` check the preconditions, capture the position and post the
 * start, then updates the cached report. An unmet geolocation requirement becomes `startBlock`
 * instead of a reported failure; the dialog's new check, `checkAgain`, either replaces the reason
 * shown or clears the block and starts the same execution again. Refs hold what running async code
 * must read without waiting for a render.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import type { ExecutionStructure } from '../../../form/records/executionRecords';
import {
  isOfflineAuthorityConfigured,
  offlineNetworkUnavailable,
} from '../../../offline/vault/offlineAvailability';
import { agree, phrase } from '../../../text/words/agreement';
import type { GeolocationRequirementBlock } from '../location/requirement/GeolocationRequirementDialog';
import { geolocationRequirementCheck, type PermissionManner } from '../location/requirement/requirement';
import {
  buildStartGeolocationPayload,
  GeolocationRequirementError,
  type StartableExecution,
} from '../location/start/startPayload';
import { renew } from '../renew';
import { assertCanStartNewTask } from '../update/updateGate';
import { usePortalWords } from '../vocabulary/usePortalWords';
import { executionQueryKeys } from './executionQueries';

/** An execution, or its row in a list. */
type Startable = StartableExecution & { id: string };

interface StartHearers<Execution> {
  onStarted: (execution: Execution) => void;
  onFailure: (failure: unknown) => void;
}

interface StartBlock<Execution> {
  block: GeolocationRequirementBlock;
  execution: Execution;
}

/** Lets the server start executions, one at a time. It may want to know where the worker is. */
export function useServerStart<Execution extends Startable>(hearers: StartHearers<Execution>) {
  const { onStarted, onFailure } = hearers;
  const cache = useQueryClient();
  const words = usePortalWords();
  // A ref, since two presses before the next render would both still see the old state.
  const isStarting = useRef(false);
  const [start, setStart] = useState<{ id: string; progress: string } | null>(null);
  const [startBlock, setStartBlock] = useState<StartBlock<Execution> | null>(null);
  // Mirrors `startBlock` for async code, whose closure keeps the value of its own render. The
  // effect's cleanup also runs on unmount, so a check that ends later finds no dialog.
  const isBlockShown = useRef(false);
  useEffect(() => {
    isBlockShown.current = startBlock !== null;
    return () => {
      isBlockShown.current = false;
    };
  }, [startBlock]);

  async function startOnServer(execution: Execution) {
    if (isStarting.current) return;
    isStarting.current = true;
    const { id } = execution;
    const showProgress = (progress: string) => setStart({ id, progress });
    showProgress('Iniciando...');
    try {
      await requestStart(execution, words.execution, showProgress);
      // If no report is cached, the updater returns undefined and TanStack Query writes nothing.
      // Otherwise only the status is replaced.
      cache.setQueryData<ExecutionStructure>(
        executionQueryKeys.report(id),
        (shown) => shown && { ...shown, execution: { ...shown.execution, status: 'EM_ANDAMENTO' } },
      );
      // Not awaited, so `onStarted` doesn't have to wait for the renewal.
      void renew(cache, 'execution', [id]);
      onStarted(execution);
    } catch (failure) {
      // Comes from building the position, before the post, so there is no change on the server to
      // fetch.
      if (failure instanceof GeolocationRequirementError) {
        const { phase, reason, message } = failure;
        setStartBlock({ execution, block: { phase, reason, message, preservesData: false } });
      } else {
        onFailure(failure);
        // the server may have started it all the same, or somebody else has before
        void renew(cache, 'executionElsewhere', [id]);
      }
    } finally {
      // Runs on every outcome, so a failed start can be tried again.
      isStarting.current = false;
      setStart(null);
    }
  }

  // Resolves to true if no block is left, and to false if the start is still blocked or the dialog
  // was closed meanwhile.
  async function checkAgain({ requestPermission }: PermissionManner): Promise<boolean> {
    if (!startBlock) return true;
    const { execution } = startBlock;
    const check = await geolocationRequirementCheck({
      mode: execution.geolocalizacao_modo_efetivo,
      phase: 'START',
      requestPermission,
    });
    // closing the dialog meanwhile ends the attempt
    if (!isBlockShown.current) return false;
    if (check.allowed) {
      setStartBlock(null);
      void startOnServer(execution);
      return true;
    }
    const { reason, message } = check;
    // Keeps the phase and `preservesData` of the first block.
    setStartBlock({ execution, block: { ...startBlock.block, reason, message } });
    return false;
  }

  return {
    startOnServer,
    /** The execution that the server is starting, and how far that has come. */
    start,
    requirement: {
      block: startBlock?.block ?? null,
      onClose: () => setStartBlock(null),
      onRevalidate: checkAgain,
    },
  };
}

async function requestStart(execution: Startable, word: string, onProgress: (text: string) => void) {
  // This and the offline check come before the position is captured, so a start they refuse never
  // gets that far.
  assertCanStartNewTask();
  if (isOfflineAuthorityConfigured() && offlineNetworkUnavailable()) {
    throw new Error(
      `Prepare ${phrase('esta', word)} com internet antes de ${agree('iniciá-la', word)} offline.`,
    );
  }
  const position = await buildStartGeolocationPayload(execution, onProgress);
  await ApiClient.post(apiPath`/execucoes/${execution.id}/iniciar`, position);
}
