import { failureText } from '../../../text/data/codedErrors';
import { roadOf } from '../opened/openedExecution';
import { answerQueueFor } from '../roads/throughPhoneQueue';
import type { SavingContext } from './answerSaving';

export interface SaveManner {
  /** Nobody has pressed a button for it: it is saved as it is entered. */
  isUnasked?: boolean;
}

/** Whether what is entered passes through the phone's vault. */
export function needsVault(context: SavingContext): boolean {
  const { execution } = context.store.read();
  const isOnServerRoad = roadOf(execution) === 'server' && !execution._online_over_incomplete_local;
  return !isOnServerRoad || answerQueueFor(context) !== null;
}

/** Everything that waits is saved as soon as the worker has opened it. */
export const isLocked = (failure: unknown): boolean =>
  /OFFLINE_SCOPE_LOCKED|DEVICE_AUTHENTICATION_(CANCELLED|BUSY)/.test(failureText(failure));

/** Whoever has refused the phone's screen lock would else be asked for it again with each letter. */
export function assertLockNotRefused(context: SavingContext, { isUnasked }: SaveManner): void {
  const refusal = isUnasked && needsVault(context) && context.world.lockRefusal();
  if (refusal) throw refusal;
}
