import { limitConcurrency } from '../../../client/limitConcurrency';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';

/**
 * Prepares the phone's copy of an open execution for filling without a connection. The copy starts with the server's
 * answers, so answers sent meanwhile are added afterwards: otherwise the next answer would be refused as a conflict.
 */
export class PhonePreparation {
  /**
   * Answers by question that were sent directly, not through the phone's outbox, and that the phone's copy still lacks.
   */
  readonly answersMissingOnPhone = new Map<string, AnswerPayload>();
  /** Limits concurrent requests, as there is one for each question, and answers must not wait behind them. */
  readonly limitRequests = limitConcurrency(3);
  private running: Promise<void> = Promise.resolve();
  private markPreparationFinished = () => {};
  private latest = 0;

  /** Waits for the running preparation. Returns true only for the last caller, whose data is the newest. */
  readonly waitForEarlierPreparation = async (): Promise<boolean> => {
    this.latest += 1;
    const turn = this.latest;
    await this.running;
    return turn === this.latest;
  };

  readonly waitForPreparation = (): Promise<void> => this.running;

  readonly onOfflineAvailabilityChange = ({ state }: Pick<OfflineAvailability, 'state'>): void => {
    this.markPreparationFinished();
    if (state !== 'preparing') return;
    this.running = new Promise((resolve) => {
      this.markPreparationFinished = resolve;
    });
  };
}
