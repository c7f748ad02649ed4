import {
  identifyCurrentSession,
  isCurrentSession,
  type RequestSession,
} from '../../../../client/session/requestSession';

/**
 * Runs the changes to a form one after another. Outlives the page, so a user who leaves and returns sees that a change
 * is still running.
 */
class FormChangeQueue {
  private lastChange: Promise<unknown> = Promise.resolve();
  private pendingCount = 0;
  private readonly listeners = new Set<(hasPending: boolean) => void>();

  constructor(readonly requestSession: RequestSession) {}

  readonly hasPendingChanges = () => this.pendingCount > 0;

  /** Runs a change after all earlier ones have ended. The change must not reject. */
  enqueueFormChange<Outcome>(change: () => Promise<Outcome>): Promise<Outcome> {
    this.updatePendingCount(1);
    const queuedChange = this.lastChange.then(change).finally(() => this.updatePendingCount(-1));
    this.lastChange = queuedChange;
    return queuedChange;
  }

  /**
   * Calls the listener at once, when a change is added, and when all have ended. Returns the function to unsubscribe.
   */
  subscribeToPendingChanges(listener: (hasPending: boolean) => void): () => void {
    this.listeners.add(listener);
    listener(this.hasPendingChanges());
    return () => void this.listeners.delete(listener);
  }

  private updatePendingCount(step: 1 | -1) {
    this.pendingCount += step;
    if (step < 0 && this.hasPendingChanges()) return;
    for (const listener of this.listeners) listener(this.hasPendingChanges());
  }
}

const known = new Map<string, FormChangeQueue>();

/** Returns the form's queue, or a new one after a change of user or Portal. */
export function getFormChangeQueue(formId: string): FormChangeQueue {
  const existing = known.get(formId);
  if (existing && isCurrentSession(existing.requestSession)) return existing;
  const queue = new FormChangeQueue(identifyCurrentSession());
  known.set(formId, queue);
  return queue;
}
