/*
 * Wraps `useStartExecution` and turns its geolocation failures into the state of a dialog, passing
 * other failures on to the caller. The inner hook sends the request and keeps starts to one at a
 * time; this one holds the blocked execution until the user closes the dialog or a new check
 * allows the start, which then runs again from the beginning.
 */
import { useEffect, useRef, useState } from 'react';
import type { GeolocationRequirementBlock } from '../location/requirement/GeolocationRequirementDialog';
import { checkGeolocationRequirement, type PermissionOptions } from '../location/requirement/requirement';
import { GeolocationRequirementError } from '../location/start/startPayload';
import { useServerWaitNotice } from '../widgets/notices/useServerWaitNotice';
import { type Startable, type StartCallbacks, useStartExecution } from './useStartExecution';

interface StartBlock<Execution> {
  block: GeolocationRequirementBlock;
  execution: Execution;
}

/**
 * Starts executions on the server while the user goes on using the page, and shows a dialog if the required position
 * can't be captured.
 */
export function useStartExecutionWithDialog<Execution extends Startable>(
  callbacks: StartCallbacks<Execution>,
) {
  const [startBlock, setStartBlock] = useState<StartBlock<Execution> | null>(null);
  const isBlockShown = useRef(false);
  // `checkAgain` reads this ref after its await, as the `startBlock` in its closure may be
  // outdated by then. Unmounting resets it too.
  useEffect(() => {
    isBlockShown.current = startBlock !== null;
    return () => {
      isBlockShown.current = false;
    };
  }, [startBlock]);

  const { start, running, stopWaiting } = useStartExecution<Execution>({
    onStarted: callbacks.onStarted,
    onFailure(failure, execution) {
      if (!(failure instanceof GeolocationRequirementError)) return callbacks.onFailure(failure, execution);
      const { phase, reason, message } = failure;
      setStartBlock({ execution, block: { phase, reason, message, preservesData: false } });
    },
  });
  useServerWaitNotice(running !== null, stopWaiting);

  async function checkAgain({ requestPermission }: PermissionOptions): Promise<boolean> {
    if (!startBlock) return true;
    const { execution } = startBlock;
    const check = await checkGeolocationRequirement({
      mode: execution.geolocalizacao_modo_efetivo,
      phase: 'START',
      requestPermission,
    });
    // if the user has closed the dialog meanwhile, the start is cancelled
    if (!isBlockShown.current) return false;
    if (check.allowed) {
      setStartBlock(null);
      void start(execution);
      return true;
    }
    const { reason, message } = check;
    // Replaces only the reason and message, so the dialog stays open for another check.
    setStartBlock({ execution, block: { ...startBlock.block, reason, message } });
    return false;
  }

  // `useStartExecution` begins with an empty progress: { id: '7', progress: '' } becomes { id:
  // '7', progress: 'Iniciando...' }, while null stays null.
  return {
    startOnServer: start,
    start: running && { ...running, progress: running.progress || 'Iniciando...' },
    requirement: {
      block: startBlock?.block ?? null,
      onClose: () => setStartBlock(null),
      onRevalidate: checkAgain,
    },
  };
}
