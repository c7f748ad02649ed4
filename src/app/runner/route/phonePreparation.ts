import { limitConcurrency } from '../../../client/limitConcurrency';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';

/**
 * While a form is open already, the phone may still be told of the whole execution, as the server knew it when that
 * began. What the worker has answered since must be told after it: built on an older answer, the next one would be
 * refused as a conflict.
 */
export class PhonePreparation {
  /**
   * The last answers that were sent past the phone's outbox, by question, whether they have arrived or not. Until the phone
   * is told what the server has, it would build the next one on an older answer.
   */
  readonly missed = new Map<string, AnswerPayload>();
  /** Each question is asked for by itself, and a page of answers may have to go out meanwhile. */
  readonly inTurn = limitConcurrency(3);
  private running: Promise<void> = Promise.resolve();
  private end = () => {};
  private latest = 0;

  /** Ends once none runs any more. Of those that wait, only the last begins: it knows all that the others do. */
  readonly mayBegin = async (): Promise<boolean> => {
    this.latest += 1;
    const turn = this.latest;
    await this.running;
    return turn === this.latest;
  };

  readonly whenOver = (): Promise<void> => this.running;

  readonly follow = ({ state }: Pick<OfflineAvailability, 'state'>): void => {
    this.end();
    if (state !== 'preparing') return;
    this.running = new Promise((resolve) => {
      this.end = resolve;
    });
  };
}
