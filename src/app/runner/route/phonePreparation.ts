import { limitConcurrency } from '../../../client/limitConcurrency';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';

/**
 * Prepares the phone's copy of an open execution for filling without a connection. That begins with the answers on the
 * server, so newer ones have to be added afterwards: an answer that builds on an older one would be refused as a
 * conflict.
 */
export class PhonePreparation {
  /**
   * Answers that were sent without the phone's outbox, by question, whether or not they have arrived. Until the phone's
   * copy has them, the next answer in the outbox would build on an older one.
   */
  readonly answersMissingOnPhone = new Map<string, AnswerPayload>();
  /** Limits concurrent requests: there is one for each question, and answers may have to be sent meanwhile. */
  readonly limitRequests = limitConcurrency(3);
  private running: Promise<void> = Promise.resolve();
  private markAsFinished = () => {};
  private latest = 0;

  /** Waits until no preparation runs. Of all that wait, only the last may begin, as it has the newest data. */
  readonly waitForTurn = async (): Promise<boolean> => {
    this.latest += 1;
    const turn = this.latest;
    await this.running;
    return turn === this.latest;
  };

  readonly whenFinished = (): Promise<void> => this.running;

  readonly onAvailabilityChange = ({ state }: Pick<OfflineAvailability, 'state'>): void => {
    this.markAsFinished();
    if (state !== 'preparing') return;
    this.running = new Promise((resolve) => {
      this.markAsFinished = resolve;
    });
  };
}
