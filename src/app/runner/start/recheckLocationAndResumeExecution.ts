/** Checks the location again after the worker has changed the device's settings, then resumes the start or finish. */
import {
  checkGeolocationRequirement,
  type PermissionOptions,
} from '../../core/location/requirement/requirement';
import type { Finishing } from '../finishing/Finishing';
import { saveAllUnsavedEntries } from '../finishing/saveAllUnsavedEntries';
import type { RunnerServices } from '../opened/runnerServices';
import { isCorrectionRequested } from '../state/runnerFacts';

export async function recheckLocationAndResumeExecution(
  services: RunnerServices,
  finishing: Finishing,
  { requestPermission }: PermissionOptions,
): Promise<boolean> {
  const { store, deps, gate } = services;
  const state = store.getState();
  const { block, resumes, startFailure } = state.positions;
  if (!block || block.canRevalidate === false) return false;
  const isTooLate = () => block.phase === 'START' && !gate.canCaptureStartPosition();
  const reportTooLate = () => {
    gate.reportMissingStartPosition(startFailure ?? gate.buildMissingStartPositionFailure(), false);
    return false;
  };
  if (isTooLate()) return reportTooLate();

  const result = await checkGeolocationRequirement(
    {
      mode: state.execution.geolocalizacao_modo_efetivo,
      phase: block.phase,
      isCorrection: isCorrectionRequested(state),
      requestPermission,
    },
    deps.location,
  );
  // the worker has closed the dialog meanwhile
  if (!store.getState().positions.block) return false;
  if (!result.allowed) {
    if (isTooLate()) return reportTooLate();
    const { reason, message } = result;
    store.dispatch({
      type: 'positionMissing',
      block: { ...block, reason, message, canRevalidate: true },
      resumes,
    });
    return false;
  }
  if (resumes === 'START' && !gate.unblockSavesAfterLocationCheck()) return reportTooLate();
  store.dispatch({ type: 'positionDialogClosed' });
  if (resumes === 'FINISH') void finishing.finishExecution();
  else saveBlockedAnswers(services);
  return true;
}

/** Called when the worker returns to the app, perhaps from the device's settings, after closing the location dialog. */
export async function retryBlockedSaves(services: RunnerServices): Promise<void> {
  if (await services.gate.tryToUnblockSaves()) saveBlockedAnswers(services);
}

function saveBlockedAnswers(services: RunnerServices): void {
  // ignores failures, as the form shows what isn't saved
  saveAllUnsavedEntries(services, services.store.getState().sections).catch(() => {});
}
