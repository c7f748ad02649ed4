/**
 * Sees to it that an execution filled on the phone gets the position where the work began: taken at that moment
 * and never later, once for each execution, and not lost when the phone can't store it at once.
 */
import { geolocationRequiredAt, isBlockingGeolocationFailure } from '../../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import { buildFailedGeolocationCapture } from '../captureRecords';
import { type LocationDeps, thisDevice } from '../locationDeps';
import { forgetNotedStart, notedStart, noteStart } from './notedStart';
import { decideStartCaptureWindow, type StartSituation, startCaptureWindowMs } from './startDeadline';
import { StartCaptureWindow } from './startWindow';

export interface StartGeolocationOptions {
  isOffline(): boolean;
  /** Returns what is stored now; null keeps the capture as given. Rejects when it could not be stored. */
  persistStartGeolocation(
    executionId: string,
    capture: GeolocationCapture,
  ): Promise<GeolocationCapture | null>;
  /** The start position is stored, or is blocked until the worker changes something. */
  onCapturedOrUpdated?(executionId: string, capture: GeolocationCapture): void;
}

export interface StartBinding
  extends Pick<StartSituation, 'mode' | 'isCorrection' | 'startedBeforeSession'>,
    Partial<Pick<StartSituation, 'hasPersistedWork'>> {
  executionId: string;
  initialPersistedGeo?: GeolocationCapture | null;
}

interface Binding extends StartSituation {
  executionId: string;
  /** What the worker must change before a position can be had. */
  blockingFailure: GeolocationCapture | null;
  window: StartCaptureWindow | null;
  /** Captured, but not stored yet. */
  unstored: GeolocationCapture | null;
  storing: Promise<GeolocationCapture> | null;
}

export class StartGeolocationController {
  private binding: Binding | null = null;

  constructor(
    private readonly options: StartGeolocationOptions,
    private readonly deps: LocationDeps = thisDevice(),
  ) {}

  bindExecution({ initialPersistedGeo = null, ...execution }: StartBinding) {
    this.cancel();
    this.binding = {
      hasPersistedWork: execution.startedBeforeSession,
      ...execution,
      persistedGeo: initialPersistedGeo,
      initialStartAttemptAtMs: null,
      windowMs: startCaptureWindowMs(this.options.isOffline()),
      blockingFailure: null,
      window: null,
      unstored: null,
      storing: null,
    };
  }

  markWorkPersisted(executionId: string) {
    const binding = this.boundTo(executionId);
    if (!binding) return;
    binding.hasPersistedWork = true;
    if (binding.unstored) this.storeMeanwhile(binding, binding.unstored);
  }

  /**
   * The work was begun on an earlier visit, which ended before its start position was stored. Location was on and
   * allowed then, or nothing could have been entered: what was known by the end counts, and if that is only the time of
   * the attempt, none was found in time. Returns what speaks against it, null when it is being stored.
   */
  storeInterrupted(executionId: string): GeolocationCapture | null {
    const binding = this.boundTo(executionId);
    const capture = notedStart(executionId) ?? {
      ...buildFailedGeolocationCapture('TIMEOUT', this.deps.now()),
      // begun with a version of the app that noted no time
      tentativa_em: null,
    };
    if (isBlockingGeolocationFailure(capture)) return capture;
    if (binding) this.storeMeanwhile(binding, capture);
    return null;
  }

  canRetryStartAcquisition(executionId: string): boolean {
    const binding = this.boundTo(executionId);
    return binding !== null && decideStartCaptureWindow(binding, this.deps.now()).allowed;
  }

  /** Also while a position waits to be stored. */
  isAcquiring(executionId: string): boolean {
    const binding = this.boundTo(executionId);
    return Boolean(binding?.window || binding?.unstored);
  }

  /** Whether a capture has begun now. */
  beginIfNeeded(executionId: string): boolean {
    const binding = this.boundTo(executionId);
    if (!binding || this.isAcquiring(executionId)) return false;
    const decision = decideStartCaptureWindow(binding, this.deps.now());
    if (!decision.allowed) return false;
    if (decision.reason === 'PRE_START') {
      binding.windowMs = startCaptureWindowMs(this.options.isOffline());
      binding.initialStartAttemptAtMs = decision.anchorStartedAtMs;
    }
    binding.blockingFailure = null;
    binding.window = this.openWindow(binding, decision.anchorStartedAtMs);
    noteStart(executionId, buildFailedGeolocationCapture('TIMEOUT', decision.anchorStartedAtMs));
    return true;
  }

  /** Whether a capture is under way now. */
  retryStartIfEligible(executionId: string): boolean {
    return this.isAcquiring(executionId) || this.beginIfNeeded(executionId);
  }

  /**
   * The start position to finish with; null when none is demanded. Rejects when it could not be stored: the
   * execution would be finished without it.
   */
  async settleForFinalization(executionId: string): Promise<GeolocationCapture | null> {
    const binding = this.boundTo(executionId);
    // a failure is no matter here: the position is kept, and stored again below
    await binding?.storing?.catch(() => {});
    if (!binding) return null;
    const settled = binding.persistedGeo ?? binding.blockingFailure;
    if (settled || !geolocationRequiredAt(binding.mode, 'START', binding.isCorrection)) return settled;

    const capture = this.endCapture(binding);
    if (capture) return this.store(binding, capture);
    binding.blockingFailure = buildFailedGeolocationCapture(
      binding.startedBeforeSession ? 'START_WINDOW_INTERRUPTED' : 'HISTORICAL_START_GEOLOCATION_MISSING',
      this.deps.now(),
    );
    return binding.blockingFailure;
  }

  /**
   * The screen is left. Work that has begun gets its start position now, or the record that none was found so far:
   * without either, nobody could ever go on with it.
   */
  cancel(executionId = this.binding?.executionId) {
    const { binding } = this;
    if (!binding || binding.executionId !== executionId) return;
    const capture = this.endCapture(binding);
    if (capture && binding.hasPersistedWork) this.storeMeanwhile(binding, capture);
    this.binding = null;
  }

  /** What there is of the start position when nobody can wait for it any longer. */
  private endCapture(binding: Binding): GeolocationCapture | undefined {
    const capture = binding.unstored ?? binding.window?.settleNowForFinalization();
    binding.window = null;
    return capture;
  }

  private boundTo(executionId: string): Binding | null {
    return this.binding?.executionId === executionId ? this.binding : null;
  }

  private openWindow(binding: Binding, startedAtMs: number) {
    return new StartCaptureWindow(
      {
        startedAtMs,
        windowMs: binding.windowMs,
        onSettled: (capture) => {
          binding.window = null;
          if (isBlockingGeolocationFailure(capture)) this.block(binding, capture);
          else this.storeMeanwhile(binding, capture);
        },
      },
      this.deps,
    );
  }

  private block(binding: Binding, capture: GeolocationCapture) {
    binding.blockingFailure = capture;
    noteStart(binding.executionId, capture);
    this.tell(binding, capture);
  }

  private storeMeanwhile(binding: Binding, capture: GeolocationCapture) {
    this.store(binding, capture).catch((failure) => {
      console.warn('A localização inicial será gravada com a próxima resposta ou a finalização.', failure);
    });
  }

  /** Whoever asks while it is being stored shares the outcome. */
  private store(binding: Binding, capture: GeolocationCapture): Promise<GeolocationCapture> {
    binding.unstored = capture;
    noteStart(binding.executionId, capture);
    binding.storing ??= this.persist(binding, capture).finally(() => {
      binding.storing = null;
    });
    return binding.storing;
  }

  private async persist(binding: Binding, capture: GeolocationCapture) {
    const stored = await this.options.persistStartGeolocation(binding.executionId, capture);
    binding.persistedGeo = stored ?? capture;
    binding.unstored = null;
    forgetNotedStart(binding.executionId);
    this.tell(binding, binding.persistedGeo);
    return binding.persistedGeo;
  }

  private tell(binding: Binding, capture: GeolocationCapture) {
    if (this.boundTo(binding.executionId)) this.options.onCapturedOrUpdated?.(binding.executionId, capture);
  }
}
