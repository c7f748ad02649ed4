import { codeAndMessage } from '../../../text/data/codedErrors';
import { roadOf } from '../opened/openedExecution';
import { isCutOff, outboxFor } from '../roads/throughOutbox';
import type { SavingContext } from './answerSaving';

/** Whether what is entered can't get into safety without the phone's vault. */
export function needsVault(context: SavingContext): boolean {
  const { execution } = context.store.read();
  if (roadOf(execution) !== 'server' || execution._online_over_incomplete_local) return true;
  return isCutOff(context.world) && outboxFor(context) !== null;
}

/** Everything that waits is saved as soon as the worker has opened it. */
export const isLocked = (failure: unknown): boolean =>
  /OFFLINE_SCOPE_LOCKED|DEVICE_AUTHENTICATION_(CANCELLED|BUSY)/.test(codeAndMessage(failure));
