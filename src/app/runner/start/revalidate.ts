/** The worker has changed the device's settings: looks whether the position can be had now, and goes on. */
import { geolocationRequirementCheck } from '../../core/location/requirement/requirement';
import { resolveStartGeolocationMode } from '../../core/location/start/startPayload';
import type { Finishing } from '../finishing/Finishing';
import { flushBarrier } from '../finishing/flushBarrier';
import type { RunnerHands } from '../opened/runnerHands';
import { isCorrection, isOnPhoneRoad } from '../state/runnerFacts';

export async function revalidatePosition(hands: RunnerHands, finishing: Finishing): Promise<boolean> {
  const { store, world, gate } = hands;
  const state = store.read();
  const { block, resumes, startFailure } = state.positions;
  if (!block || block.canRevalidate === false) return false;
  const isStartHere = block.phase === 'START' && isOnPhoneRoad(state);
  const giveUp = () => {
    gate.refuse(startFailure ?? gate.missingStart(), false);
    return false;
  };
  if (isStartHere && !gate.canRetry()) return giveUp();

  const result = await geolocationRequirementCheck(
    {
      mode: resolveStartGeolocationMode(state.execution),
      phase: block.phase,
      isCorrection: isCorrection(state),
    },
    world.location,
  );
  if (!result.allowed) {
    if (isStartHere && !gate.canRetry()) return giveUp();
    const { reason, message } = result;
    store.tell({
      type: 'positionMissing',
      block: { ...block, reason, message, canRevalidate: true },
      resumes,
    });
    return false;
  }
  if (resumes === 'START' && !gate.resume()) return giveUp();
  store.tell({ type: 'positionDialogClosed' });
  if (resumes === 'FINISH') void finishing.request();
  // what was held back; and what still can't be saved says so on the screen
  else flushBarrier(hands, store.read().sections).catch(() => {});
  return true;
}
