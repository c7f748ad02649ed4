/*
 * Runs the start of an execution on the server and leaves its consequences to the caller through
 * two callbacks. A start passes the gate and the network check, determines the position, posts it
 * and renews the cached data. An unmet location requirement doesn't reach the caller as a failure:
 * it is kept with its row for a dialog, whose repeated check resumes the same start. Progress and
 * block are state for display, while a ref guards against overlapping starts.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import {
  isOfflineAuthorityConfigured,
  offlineNetworkUnavailable,
} from '../../../../offline/vault/offlineAvailability';
import { renew } from '../../../core/cacheKeys';
import type { GeolocationRequirementBlock } from '../../../core/location/GeolocationRequirementDialog';
import { geolocationRequirementCheck } from '../../../core/location/requirement';
import {
  buildStartGeolocationPayload,
  GeolocationRequirementError,
  resolveStartGeolocationMode,
} from '../../../core/location/startPayload';
import { assertCanStartNewTask } from '../../../core/update/updateGate';
import type { RoutineListRow } from '../../data/routineRows';

interface StartHearers {
  onStarted: (row: RoutineListRow) => void;
  /**
   * Not called for an unmet location requirement, which goes to the dialog instead.
   */
  onFailure: (failure: unknown) => void;
}

interface StartBlock {
  block: GeolocationRequirementBlock;
  row: RoutineListRow;
}

/** Lets the server start executions, one at a time. It may want to know where the worker is. */
export function useServerStart({ onStarted, onFailure }: StartHearers) {
  const cache = useQueryClient();
  // Kept in a ref because it must change at once. Two taps before the next render would both read
  // the same old state.
  const isStarting = useRef(false);
  const [start, setStart] = useState<{ rowId: string; progress: string } | null>(null);
  const [startBlock, setStartBlock] = useState<StartBlock | null>(null);

  async function startOnServer(row: RoutineListRow) {
    if (isStarting.current) return;
    isStarting.current = true;
    const showProgress = (progress: string) => setStart({ rowId: row.id, progress });
    showProgress('Iniciando...');
    try {
      await requestStart(row, showProgress);
      // Not awaited, so the caller hears of the start without waiting for the lists to load again.
      void renew(cache, 'execution', [row.id]);
      onStarted(row);
    } catch (failure) {
      if (failure instanceof GeolocationRequirementError) {
        const { phase, reason, message } = failure;
        setStartBlock({ row, block: { phase, reason, message, preservesData: false } });
      } else {
        onFailure(failure);
        // the server may have started it all the same, or somebody else has before
        void renew(cache, 'phoneWork');
      }
    } finally {
      // Releases the guard after a location block too, as the dialog calls `startOnServer` again.
      isStarting.current = false;
      setStart(null);
    }
  }

  async function checkAgain(): Promise<boolean> {
    // Without a block there is nothing left to check, which counts as allowed.
    if (!startBlock) return true;
    const { row } = startBlock;
    const check = await geolocationRequirementCheck({
      mode: resolveStartGeolocationMode(row),
      phase: 'START',
    });
    if (check.allowed) {
      setStartBlock(null);
      void startOnServer(row);
      return true;
    }
    const { reason, message } = check;
    // closing the dialog meanwhile ends the attempt
    setStartBlock((open) => open && { row, block: { ...open.block, reason, message } });
    return false;
  }

  return {
    startOnServer,
    /** The row that the server is starting, and how far that has come. */
    start,
    requirement: {
      block: startBlock?.block ?? null,
      revalidating: start !== null,
      // Closing discards the row along with the block, so the start isn't resumed.
      onClose: () => setStartBlock(null),
      onRevalidate: checkAgain,
    },
  };
}

async function requestStart(row: RoutineListRow, onProgress: (text: string) => void): Promise<void> {
  assertCanStartNewTask();
  // Stops before the position is requested, since the start has to reach the server.
  if (isOfflineAuthorityConfigured() && offlineNetworkUnavailable()) {
    throw new Error('Prepare esta execução com internet antes de iniciá-la offline.');
  }
  const position = await buildStartGeolocationPayload(row, onProgress);
  await ApiClient.post(`/execucoes/${encodeURIComponent(row.id)}/iniciar`, position);
}
