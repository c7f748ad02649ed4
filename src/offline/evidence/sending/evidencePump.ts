/**
 * Sends what waits in the queue, one piece after the other and the oldest first, for whoever is signed in. All tabs
 * have such a pump, and a lock lets one of them send at a time. It lets go of the lock after each piece, so that a
 * finish or a removal needn't wait for the whole queue.
 */
import { errorText, isHttpClientError } from '../../../client/errors';
import { serversWord } from '../../refusals';
import { EVIDENCE_STORAGE_ERROR_EVENT, evidenceChanged } from '../evidenceEvents';
import { withFreeUploadLock } from '../evidenceLocks';
import { prepareStoredPreview } from '../evidencePreview';
import { type EvidenceQueueItem, type EvidenceQueueState, sameEvidenceContext } from '../evidenceRecords';
import { EvidenceStore } from '../evidenceStore';
import { type EvidenceWorld, requestsFor } from './evidenceRequests';
import { uploadEvidence } from './evidenceUpload';

const PAUSE = 3000;

const LONGEST_WAIT = 60_000;

/** Milliseconds until the next attempt, after that many. */
export const backoff = (attempts: number) => Math.min(LONGEST_WAIT, 2000 * 2 ** Math.min(attempts - 1, 5));

export const isStuck = ({ state }: Pick<EvidenceQueueItem, 'state'>) =>
  state === 'BLOQUEADO' || state === 'PAUSADO';

const REFUSED_PAUSE = 5 * 60_000;
const LONGEST_REFUSED_PAUSE = 2 * 60 * 60_000;

/**
 * Whether the program tries again by itself what needs somebody's help. A photo that is refused each time costs the
 * worker's data, so it does that ever more seldom.
 */
export function isWorthRetrying({ attempts, nextAttempt }: EvidenceQueueItem, now: number): boolean {
  const pause = Math.min(LONGEST_REFUSED_PAUSE, REFUSED_PAUSE * 2 ** (attempts - 1));
  const rested = now - nextAttempt;
  // the phone's clock has been put back since
  return rested >= pause || rested < -LONGEST_WAIT;
}

export class EvidencePump {
  private run: Promise<void> | null = null;
  private nextRun: ReturnType<typeof setTimeout> | undefined;
  private upload: { item: EvidenceQueueItem; cancellation: AbortController } | null = null;

  constructor(private readonly world: EvidenceWorld) {}

  /** Ends when nothing more can be sent now; then the pump looks again by itself every few seconds. */
  readonly wake = (): Promise<void> => {
    this.run ??= this.sendAll();
    return this.run;
  };

  /** The upload under way can't succeed any more: there is no connection, or somebody else has come. */
  readonly cutOffHopeless = (): void => {
    if (!this.upload) return;
    const { item, cancellation } = this.upload;
    if (!this.world.isOnline() || !this.isOurs(item)) cancellation.abort();
  };

  private readonly isOurs = (item: EvidenceQueueItem) => sameEvidenceContext(item, this.world.context());

  private async sendAll(): Promise<void> {
    clearTimeout(this.nextRun);
    try {
      void this.preparePreviews();
      while (await withFreeUploadLock(() => this.sendNext()));
    } catch (failure) {
      window.dispatchEvent(new CustomEvent(EVIDENCE_STORAGE_ERROR_EVENT, { detail: errorText(failure) }));
    } finally {
      this.run = null;
      this.nextRun = setTimeout(this.wake, PAUSE);
    }
  }

  private async preparePreviews(): Promise<void> {
    // the run itself tells of a queue that can't be read
    const items = await EvidenceStore.list().catch(() => []);
    for (const item of items.filter(this.isOurs)) await prepareStoredPreview(item);
  }

  /** False when there is nothing to be sent now. */
  private async sendNext(): Promise<boolean> {
    if (!this.world.isOnline() || !this.world.context()) return false;
    const items = (await EvidenceStore.list()).filter(({ awaitsExecution }) => !awaitsExecution);
    await this.pauseForeign(items);
    const [next] = items
      .filter((item) => this.isOurs(item) && this.isDue(item))
      .sort((one, other) => one.created - other.created);
    if (next) await this.attempt({ ...next, attempts: next.attempts + 1 });
    return next !== undefined;
  }

  private isDue(item: EvidenceQueueItem): boolean {
    const { state, nextAttempt } = item;
    if (state === 'PAUSADO') return false;
    if (state === 'BLOQUEADO') return isWorthRetrying(item, this.world.now());
    const wait = nextAttempt - this.world.now();
    // a longer one was never set: the phone's clock has been put back since
    return wait <= 0 || wait > LONGEST_WAIT;
  }

  private async pauseForeign(items: readonly EvidenceQueueItem[]): Promise<void> {
    const foreign = items.filter((item) => !this.isOurs(item) && item.state !== 'PAUSADO');
    for (const { key } of foreign) await EvidenceStore.update(key, { state: 'PAUSADO' });
    if (foreign.length > 0) evidenceChanged();
  }

  private async attempt(item: EvidenceQueueItem): Promise<void> {
    const { key, attempts } = item;
    const cancellation = new AbortController();
    this.upload = { item, cancellation };
    await EvidenceStore.update(key, { state: 'ENVIANDO', attempts });
    evidenceChanged();
    try {
      await uploadEvidence(requestsFor(this.world, item, cancellation.signal), item);
    } catch (failure) {
      const nextAttempt = this.world.now() + backoff(attempts);
      await EvidenceStore.update(key, {
        state: this.stateAfter(failure, item),
        error: errorText(failure),
        nextAttempt,
      });
      evidenceChanged();
    } finally {
      this.upload = null;
    }
  }

  private stateAfter(failure: unknown, item: EvidenceQueueItem): EvidenceQueueState {
    // whoever signs in next decides: for the same person it goes on by itself
    if (!this.world.context()) return 'RETRY';
    if (!this.isOurs(item)) return 'PAUSADO';
    if (!isHttpClientError(failure)) return 'BLOQUEADO';
    const word = serversWord(failure);
    // a server that fails by itself needs nobody’s help with the photo
    return !word || word.status >= 500 ? 'RETRY' : 'BLOQUEADO';
  }
}
