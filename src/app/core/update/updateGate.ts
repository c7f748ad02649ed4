/**
 * Blocks new executions while an update of the Android app is required. Started ones can always be finished, and a
 * phone without a connection is never blocked, as it couldn't download the update.
 */
import { subscribeUpdateRequirement } from '../../../native/applicationUpdates';

/**
 * Milliseconds for which a required update blocks new executions. While online, the phone reports it again within this
 * time.
 */
const BLOCKING_TIME = 45_000;

let required = false;
let blockedUntil = 0;
const blockedListeners = new Set<() => void>();

/** Callers don't show this message, as the update prompt already does. */
export class UpdateRequiredError extends Error {
  override readonly name = 'UpdateRequiredError';

  constructor() {
    super('Para iniciar uma nova tarefa, é necessário atualizar o aplicativo Tovalin.');
  }
}

/** Only a fresh report blocks new executions, as an older one may be outdated. */
export function setUpdateRequirement(isRequired: boolean, fresh: boolean, now = Date.now()): void {
  required = isRequired;
  blockedUntil = fresh ? now + BLOCKING_TIME : 0;
}

subscribeUpdateRequirement(setUpdateRequirement);

export function isUpdateBlocking(now = Date.now(), online = navigator.onLine): boolean {
  return required && online && now < blockedUntil;
}

/** Calls `listener` each time a new execution is blocked. */
export function subscribeUpdateBlocked(listener: () => void): () => void {
  blockedListeners.add(listener);
  return () => blockedListeners.delete(listener);
}

/** Must be called first by all code that starts or creates an execution. */
export function assertCanStartNewTask(): void {
  if (!isUpdateBlocking()) return;
  for (const listener of blockedListeners) listener();
  throw new UpdateRequiredError();
}
