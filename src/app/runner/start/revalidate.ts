/** The worker has changed the device's settings: looks whether the position can be had now, and goes on. */
import {
  geolocationRequirementCheck,
  type PermissionManner,
} from '../../core/location/requirement/requirement';
import type { Finishing } from '../finishing/Finishing';
import { flushBarrier } from '../finishing/flushBarrier';
import type { RunnerServices } from '../opened/runnerServices';
import { isCorrection } from '../state/runnerFacts';

export async function revalidatePosition(
  services: RunnerServices,
  finishing: Finishing,
  { requestPermission }: PermissionManner,
): Promise<boolean> {
  const { store, deps, gate } = services;
  const state = store.read();
  const { block, resumes, startFailure } = state.positions;
  if (!block || block.canRevalidate === false) return false;
  const isTooLate = () => block.phase === 'START' && !gate.canRetry();
  const giveUp = () => {
    gate.refuse(startFailure ?? gate.missingStart(), false);
    return false;
  };
  if (isTooLate()) return giveUp();

  const result = await geolocationRequirementCheck(
    {
      mode: state.execution.geolocalizacao_modo_efetivo,
      phase: block.phase,
      isCorrection: isCorrection(state),
      requestPermission,
    },
    deps.location,
  );
  // closing the dialog meanwhile ends the attempt
  if (!store.read().positions.block) return false;
  if (!result.allowed) {
    if (isTooLate()) return giveUp();
    const { reason, message } = result;
    store.dispatch({
      type: 'positionMissing',
      block: { ...block, reason, message, canRevalidate: true },
      resumes,
    });
    return false;
  }
  if (resumes === 'START' && !gate.resume()) return giveUp();
  store.dispatch({ type: 'positionDialogClosed' });
  if (resumes === 'FINISH') void finishing.request();
  else sendHeldBack(services);
  return true;
}

/** The worker is back, perhaps from the device's settings, and has closed the dialog before. */
export async function resumeAfterReturn(services: RunnerServices): Promise<void> {
  if (await services.gate.reopens()) sendHeldBack(services);
}

function sendHeldBack(services: RunnerServices): void {
  // what still can't be saved says so on the screen
  flushBarrier(services, services.store.read().sections).catch(() => {});
}
