import {
  currentRequestSession,
  isCurrentSession,
  type RequestSession,
} from '../../../../client/session/requestSession';

/**
 * Runs the changes of one form one after another. Outlives the page: a user who leaves during a copy and comes back
 * sees that it still runs.
 */
class FormTurns {
  private last: Promise<unknown> = Promise.resolve();
  private unfinished = 0;
  private readonly followers = new Set<(areUnfinished: boolean) => void>();

  constructor(readonly requestSession: RequestSession) {}

  readonly areUnfinished = () => this.unfinished > 0;

  /** Runs a change after all earlier ones have ended. The change must not reject. */
  take<Outcome>(change: () => Promise<Outcome>): Promise<Outcome> {
    this.count(1);
    const turn = this.last.then(change).finally(() => this.count(-1));
    this.last = turn;
    return turn;
  }

  /**
   * Reports whether changes are pending: at once, when one is added, and when all have ended. Returns the function to
   * unsubscribe.
   */
  follow(tell: (areUnfinished: boolean) => void): () => void {
    this.followers.add(tell);
    tell(this.areUnfinished());
    return () => void this.followers.delete(tell);
  }

  private count(step: 1 | -1) {
    this.unfinished += step;
    if (step < 0 && this.areUnfinished()) return;
    for (const tell of this.followers) tell(this.areUnfinished());
  }
}

const known = new Map<string, FormTurns>();

/** Returns the form's queue, or a new one after a change of user or Portal. */
export function turnsOf(formId: string): FormTurns {
  const present = known.get(formId);
  if (present && isCurrentSession(present.requestSession)) return present;
  const turns = new FormTurns(currentRequestSession());
  known.set(formId, turns);
  return turns;
}
