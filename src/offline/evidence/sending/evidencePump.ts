/**
 * Sends what waits in the queue, one piece after the other, for whoever is signed in; that of others rests until they
 * are back. All tabs have such a pump, and a lock lets one of them send at a time.
 */
import { errorText } from '../../../client/errors';
import { CodedError } from '../../../text/data/codedErrors';
import { endsExecution } from '../../outbox/answerSending';
import { byTurn, type Refusal, RefusalBrake, refusalOf, refusedOnceMore, serversWord } from '../../refusals';
import { EVIDENCE_STORAGE_ERROR_EVENT, evidenceChanged } from '../evidenceEvents';
import { withEvidenceLock, withFreeQueueLock } from '../evidenceLocks';
import { prepareStoredPreview } from '../evidencePreview';
import { type EvidenceQueueItem, sameEvidenceContext } from '../evidenceRecords';
import { EvidenceStore } from '../evidenceStore';
import { type EvidenceWorld, requestsFor } from './evidenceRequests';
import { uploadEvidence } from './evidenceUpload';

const PAUSE = 3000;
const LONGEST_PAUSE = 60_000;

/** `unheard`: nobody has looked at it, and whatever else is sent now may well fare the same. */
type Outcome = 'taken' | 'refused' | 'unheard';

export class EvidencePump {
  private run: Promise<void> | null = null;
  /** Something has changed since the run has last looked. */
  private isWanted = false;
  private nextRun: ReturnType<typeof setTimeout> | undefined;
  private upload: { item: EvidenceQueueItem; cancellation: AbortController } | null = null;
  /** Runs in a row that have ended so. */
  private unheardRuns = 0;
  /** How often each has been tried for nothing, by key: one that never gets through lets the others pass. */
  private readonly unheard = new Map<string, number>();

  constructor(private readonly world: EvidenceWorld) {}

  /**
   * For whenever something has changed. Ends when nothing more can be sent now; then the pump looks again by itself,
   * every few seconds, or more seldom while nobody answers.
   */
  readonly wake = (): Promise<void> => {
    this.isWanted = true;
    this.run ??= this.sendAll();
    return this.run;
  };

  /** The upload under way can't succeed any more: there is no connection, or somebody else has come. */
  readonly cutOffHopeless = (): void => {
    if (!this.upload) return;
    const { item, cancellation } = this.upload;
    if (!this.world.isOnline() || !this.isOurs(item)) cancellation.abort();
  };

  /** For owners who give it up: `work` needn't wait until a large file has passed a slow line. */
  readonly whileNotSent = <Result>(key: string, work: () => Promise<Result>): Promise<Result> => {
    if (this.upload?.item.key === key) {
      this.upload.cancellation.abort();
      // the others go on at once
      this.isWanted = true;
    }
    return withEvidenceLock(key, work);
  };

  private readonly isOurs = (item: EvidenceQueueItem) => sameEvidenceContext(item, this.world.context());

  private async sendAll(): Promise<void> {
    clearTimeout(this.nextRun);
    const brake = new RefusalBrake(this.world.now);
    let outcome: Outcome | undefined;
    try {
      void this.preparePreviews();
      do {
        this.isWanted = false;
        outcome = await withFreeQueueLock(() => this.sendNext(brake));
      } while (outcome === 'taken' || outcome === 'refused' || this.isWanted);
    } catch (failure) {
      window.dispatchEvent(new CustomEvent(EVIDENCE_STORAGE_ERROR_EVENT, { detail: errorText(failure) }));
    } finally {
      this.run = null;
      this.unheardRuns = outcome === 'unheard' ? this.unheardRuns + 1 : 0;
      this.nextRun = setTimeout(this.wake, Math.min(LONGEST_PAUSE, PAUSE * 2 ** this.unheardRuns));
    }
  }

  private async preparePreviews(): Promise<void> {
    // the run itself tells of a queue that can't be read
    const items = await EvidenceStore.list().catch(() => []);
    for (const item of items.filter(this.isOurs)) await prepareStoredPreview(item);
  }

  /** Nothing when there is nothing to be sent now. */
  private async sendNext(brake: RefusalBrake): Promise<Outcome | undefined> {
    if (!this.world.isOnline() || !this.world.context()) return undefined;
    const unheard = ({ key }: EvidenceQueueItem) => this.unheard.get(key) ?? 0;
    const [next] = (await EvidenceStore.list())
      .filter((item) => this.isOurs(item) && !item.awaitsExecution && brake.lets(item.refused))
      .sort(
        (one, other) =>
          byTurn(one.refused, other.refused) || unheard(one) - unheard(other) || one.created - other.created,
      );
    if (!next) return undefined;
    const outcome = await withEvidenceLock(next.key, () => this.attempt(next));
    if (outcome === 'unheard') this.unheard.set(next.key, unheard(next) + 1);
    else brake.note(outcome);
    return outcome;
  }

  private async attempt({ key }: EvidenceQueueItem): Promise<Outcome> {
    const item = await EvidenceStore.get(key);
    // its owner has removed it
    if (!item) return 'taken';
    const cancellation = new AbortController();
    this.upload = { item, cancellation };
    EvidenceStore.markSending(key);
    evidenceChanged();
    try {
      await uploadEvidence(requestsFor(this.world, item, cancellation.signal), item);
      return 'taken';
    } catch (failure) {
      const word = this.isOurs(item) ? refusalBy(failure) : null;
      if (!word) return 'unheard';
      await this.noteRefusal(item, word);
      return 'refused';
    } finally {
      this.upload = null;
      EvidenceStore.markSending(undefined);
      evidenceChanged();
    }
  }

  private async noteRefusal(item: EvidenceQueueItem, { code, sentence }: Refusal): Promise<void> {
    // nothing else of an execution that is over fares better, and each attempt would bring its whole form
    const isMeant = ({ key, execution }: EvidenceQueueItem) =>
      key === item.key || (execution === item.execution && endsExecution(code));
    // a colleague may have been given it
    const own = (await EvidenceStore.list()).filter(this.isOurs);
    for (const { key, refused } of own.filter(isMeant)) {
      const count = refusedOnceMore(refused, this.world.now());
      await EvidenceStore.update(key, { refused: { ...count, code, sentence } });
    }
  }
}

/** By the server, or because of what it says of the execution. */
const refusalBy = (failure: unknown) =>
  serversWord(failure) ?? (failure instanceof CodedError ? refusalOf(failure) : null);
