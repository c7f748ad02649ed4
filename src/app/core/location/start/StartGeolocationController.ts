/**
 * Captures the start position of an execution that is saved on the phone. This happens once, and only at the start. If
 * the phone can't store the position at once, it is stored later.
 */
import { geolocationRequiredAt, isBlockingGeolocationFailure } from '../../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../../form/records/executionRecords';
import { buildFailedGeolocationCapture } from '../captureRecords';
import { createLocationDeps, type LocationDeps } from '../locationDeps';
import {
  readPendingStartPosition,
  removePendingStartPosition,
  savePendingStartPosition,
} from './pendingStart';
import { decideStartCaptureWindow, type StartSituation, startCaptureWindowMs } from './startDeadline';
import { StartCaptureWindow } from './startWindow';

export interface StartGeolocationOptions {
  isOffline(): boolean;
  /** Returns the stored capture, or null if it was stored unchanged. Rejects if it couldn't be stored. */
  persistStartGeolocation(
    executionId: string,
    capture: GeolocationCapture,
  ): Promise<GeolocationCapture | null>;
  /** Called when the start position is stored, or when the worker must change a setting to get one. */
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
  /** Failure that the worker must fix before a position can be captured, such as a missing permission. */
  blockingFailure: GeolocationCapture | null;
  window: StartCaptureWindow | null;
  unstoredCapture: GeolocationCapture | null;
  storing: Promise<GeolocationCapture> | null;
}

export class StartGeolocationController {
  private binding: Binding | null = null;

  constructor(
    private readonly options: StartGeolocationOptions,
    private readonly deps: LocationDeps = createLocationDeps(),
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
      unstoredCapture: null,
      storing: null,
    };
  }

  markWorkPersisted(executionId: string) {
    const binding = this.findOpenExecution(executionId);
    if (!binding) return;
    binding.hasPersistedWork = true;
    if (binding.unstoredCapture) this.storeStartPositionInBackground(binding, binding.unstoredCapture);
  }

  /**
   * For an execution whose runner was closed before the start position was stored. Stores the last known capture, or a
   * timeout if there is none. Returns null, or the failure if the worker must change a location setting first.
   */
  storeInterruptedStartPosition(executionId: string): GeolocationCapture | null {
    const binding = this.findOpenExecution(executionId);
    const capture = readPendingStartPosition(executionId) ?? {
      ...buildFailedGeolocationCapture('TIMEOUT', this.deps.now()),
      // unknown, as an older app version started the execution
      tentativa_em: null,
    };
    if (isBlockingGeolocationFailure(capture)) return capture;
    if (binding) this.storeStartPositionInBackground(binding, capture);
    return null;
  }

  canRetryStartAcquisition(executionId: string): boolean {
    const binding = this.findOpenExecution(executionId);
    return binding !== null && decideStartCaptureWindow(binding, this.deps.now()).allowed;
  }

  /** Whether a start position is being captured, or waits to be stored. */
  isAcquiring(executionId: string): boolean {
    const binding = this.findOpenExecution(executionId);
    return Boolean(binding?.window || binding?.unstoredCapture);
  }

  /** Starts a capture if the start position is missing and the time for it isn't over. Returns whether it did. */
  beginIfNeeded(executionId: string): boolean {
    const binding = this.findOpenExecution(executionId);
    if (!binding || this.isAcquiring(executionId)) return false;
    const decision = decideStartCaptureWindow(binding, this.deps.now());
    if (!decision.allowed) return false;
    if (decision.reason === 'PRE_START') {
      binding.windowMs = startCaptureWindowMs(this.options.isOffline());
      binding.initialStartAttemptAtMs = decision.anchorStartedAtMs;
    }
    binding.blockingFailure = null;
    binding.window = this.startPositionCapture(binding, decision.anchorStartedAtMs);
    savePendingStartPosition(
      executionId,
      buildFailedGeolocationCapture('TIMEOUT', decision.anchorStartedAtMs),
    );
    return true;
  }

  /** Like `beginIfNeeded`, but also returns true if a capture is already in progress. */
  retryStartIfEligible(executionId: string): boolean {
    return this.isAcquiring(executionId) || this.beginIfNeeded(executionId);
  }

  /**
   * Returns the start position to finish the execution with, or null if none is required. Rejects if it can't be
   * stored, as the execution would be finished without it.
   */
  async settleForFinalization(executionId: string): Promise<GeolocationCapture | null> {
    const binding = this.findOpenExecution(executionId);
    // ignore a failed write: the position is kept, and stored again below
    await binding?.storing?.catch(() => {});
    if (!binding) return null;
    const settled = binding.persistedGeo ?? binding.blockingFailure;
    if (settled || !geolocationRequiredAt(binding.mode, 'START', binding.isCorrection)) return settled;

    const capture = this.endPositionCapture(binding);
    if (capture) return this.storeStartPosition(binding, capture);
    binding.blockingFailure = buildFailedGeolocationCapture(
      binding.startedBeforeSession ? 'START_WINDOW_INTERRUPTED' : 'HISTORICAL_START_GEOLOCATION_MISSING',
      this.deps.now(),
    );
    return binding.blockingFailure;
  }

  /**
   * Called when the runner is closed. If answers were saved, stores the start position or the reason why it is missing.
   * Without such a record, the execution could never be continued.
   */
  cancel(executionId = this.binding?.executionId) {
    const { binding } = this;
    if (!binding || binding.executionId !== executionId) return;
    const capture = this.endPositionCapture(binding);
    if (capture && binding.hasPersistedWork) this.storeStartPositionInBackground(binding, capture);
    this.binding = null;
  }

  /** Ends the capture, and returns its position or its failure. */
  private endPositionCapture(binding: Binding): GeolocationCapture | undefined {
    const capture = binding.unstoredCapture ?? binding.window?.settleNowForFinalization();
    binding.window = null;
    return capture;
  }

  private findOpenExecution(executionId: string): Binding | null {
    return this.binding?.executionId === executionId ? this.binding : null;
  }

  private startPositionCapture(binding: Binding, startedAtMs: number) {
    return new StartCaptureWindow(
      {
        startedAtMs,
        windowMs: binding.windowMs,
        onSettled: (capture) => {
          binding.window = null;
          if (isBlockingGeolocationFailure(capture)) this.recordBlockingFailure(binding, capture);
          else this.storeStartPositionInBackground(binding, capture);
        },
      },
      this.deps,
    );
  }

  private recordBlockingFailure(binding: Binding, capture: GeolocationCapture) {
    binding.blockingFailure = capture;
    savePendingStartPosition(binding.executionId, capture);
    this.notifyCaptureChange(binding, capture);
  }

  private storeStartPositionInBackground(binding: Binding, capture: GeolocationCapture) {
    this.storeStartPosition(binding, capture).catch((failure) => {
      console.warn('A localização inicial será gravada com a próxima resposta ou a finalização.', failure);
    });
  }

  /** Concurrent calls share one write. */
  private storeStartPosition(binding: Binding, capture: GeolocationCapture): Promise<GeolocationCapture> {
    binding.unstoredCapture = capture;
    savePendingStartPosition(binding.executionId, capture);
    binding.storing ??= this.persistStartPosition(binding, capture).finally(() => {
      binding.storing = null;
    });
    return binding.storing;
  }

  private async persistStartPosition(binding: Binding, capture: GeolocationCapture) {
    const stored = await this.options.persistStartGeolocation(binding.executionId, capture);
    binding.persistedGeo = stored ?? capture;
    binding.unstoredCapture = null;
    removePendingStartPosition(binding.executionId);
    this.notifyCaptureChange(binding, binding.persistedGeo);
    return binding.persistedGeo;
  }

  private notifyCaptureChange(binding: Binding, capture: GeolocationCapture) {
    if (this.findOpenExecution(binding.executionId))
      this.options.onCapturedOrUpdated?.(binding.executionId, capture);
  }
}
