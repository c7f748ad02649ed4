import {
  currentRequestSession,
  isCurrentSession,
  type RequestSession,
} from '../../../../client/session/requestSession';

/**
 * The changes of one form that have not ended. They outlive the form's page: whoever leaves it in the middle of a copy and
 * comes back finds it under way, and makes no second one.
 */
class FormTurns {
  private last: Promise<unknown> = Promise.resolve();
  private unfinished = 0;
  private readonly followers = new Set<(areUnfinished: boolean) => void>();

  constructor(readonly requestSession: RequestSession) {}

  readonly areUnfinished = () => this.unfinished > 0;

  /** Begins a change once those before have ended. It must not fail. */
  take<Outcome>(change: () => Promise<Outcome>): Promise<Outcome> {
    this.count(1);
    const turn = this.last.then(change).finally(() => this.count(-1));
    this.last = turn;
    return turn;
  }

  /**
   * Tells whether any are unfinished: now, whenever one begins, and once all have ended. The returned
   * function ends it.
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

/** Nobody waits for what somebody else has begun, or for what belongs to another Portal. */
export function turnsOf(formId: string): FormTurns {
  const present = known.get(formId);
  if (present && isCurrentSession(present.requestSession)) return present;
  const turns = new FormTurns(currentRequestSession());
  known.set(formId, turns);
  return turns;
}
