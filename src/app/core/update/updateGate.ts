/**
 * Holds back new tasks while a newer version of the Android app is required. What is under way can always be ended,
 * and a phone without a connection is never held back: it couldn't fetch the update.
 */
import { subscribeUpdateRequirement } from '../../../native/applicationUpdates';

/** The requirement is reported more often than this, as long as the phone can be reached. */
const BLOCKING_TIME = 45_000;

let required = false;
let blockedUntil = 0;
const blockedListeners = new Set<() => void>();

/** Its message is written for people, but the update's prompt speaks for it: nobody else shows it. */
export class UpdateRequiredError extends Error {
  override readonly name = 'UpdateRequiredError';

  constructor() {
    super('Para iniciar uma nova tarefa, é necessário atualizar o aplicativo Tovalin.');
  }
}

/** Only a fresh report holds anybody back: an old one may have been overtaken. */
export function setUpdateRequirement(isRequired: boolean, fresh: boolean, now = Date.now()): void {
  required = isRequired;
  blockedUntil = fresh ? now + BLOCKING_TIME : 0;
}

subscribeUpdateRequirement(setUpdateRequirement);

export function isUpdateBlocking(now = Date.now(), online = navigator.onLine): boolean {
  return required && online && now < blockedUntil;
}

/** Calls `listener` each time that a new task was refused. */
export function subscribeUpdateBlocked(listener: () => void): () => void {
  blockedListeners.add(listener);
  return () => blockedListeners.delete(listener);
}

/** To be called before anything else by whatever starts or creates an execution. */
export function assertCanStartNewTask(): void {
  if (!isUpdateBlocking()) return;
  for (const listener of blockedListeners) listener();
  throw new UpdateRequiredError();
}
