/**
 * Captures the start position if a form requires one. The phone has a short time for that after the first save. While
 * the location is off, nothing is saved. If the server starts the execution, only the location settings are checked.
 */
import { isBlockingGeolocationFailure } from '../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../form/records/executionRecords';
import { buildFailedGeolocationCapture } from '../../core/location/captureRecords';
import {
  checkGeolocationRequirement,
  findCauseOfMissingPosition,
  type PermissionOptions,
} from '../../core/location/requirement/requirement';
import { readPendingStartPosition } from '../../core/location/start/pendingStart';
import { StartGeolocationController } from '../../core/location/start/StartGeolocationController';
import type { RunnerDeps } from '../opened/runnerDeps';
import type { RunnerStore } from '../state/RunnerStore';
import {
  isBlockedByMissingStartLocation,
  isCorrectionRequested,
  isEditable,
  isLocalFirst,
  isSavedOnPhone,
  requiresGeolocation,
} from '../state/runnerFacts';
import type { RunnerState } from '../state/runnerState';

const MISSED_START = {
  title: 'Localização inicial não registrada no início',
  message:
    'Não é possível continuar ou finalizar esta tarefa porque a localização obrigatória de início não foi registrada no momento real de início. Suas respostas e mídias foram preservadas com segurança; não é permitido capturar coordenadas tardias como início. Contate a administração para tratamento auditável.',
};
export const START_GEOLOCATION_MISSING_MESSAGE = MISSED_START.message;

/** Shown while nothing can be saved, as the location is off and the form requires a start position. */
export const START_LOCATION_NEEDED = 'Ative a localização para iniciar esta tarefa.';

export class StartGate {
  private readonly controller: StartGeolocationController;
  /** The running check of the location, shared by all callers. */
  private running: Promise<boolean> | null = null;
  private isCheckedOnline = false;
  /**
   * Whether the location permission was requested since the form was opened. It isn't requested again automatically.
   */
  private isAsked = false;
  /** Increased by `beginStartPositionCheck`, to ignore the results of earlier checks. */
  private binding = 0;

  constructor(
    private readonly store: RunnerStore,
    private readonly deps: RunnerDeps,
  ) {
    this.controller = new StartGeolocationController(
      {
        isOffline: deps.isOffline,
        persistStartGeolocation: async (executionId, capture) =>
          deps.identity && !isBlockingGeolocationFailure(capture)
            ? deps.localFirst.filling.recordStartGeolocation(deps.identity, executionId, capture)
            : null,
        onCapturedOrUpdated: (_, capture) => this.onStartPositionCaptured(capture),
      },
      deps.location,
    );
  }

  private get executionId() {
    return this.deps.executionId;
  }

  /** Whether the start position can still be captured. It always can if the server starts the execution. */
  canCaptureStartPosition(): boolean {
    return !isLocalFirst(this.store.getState()) || this.controller.canRetryStartAcquisition(this.executionId);
  }

  /** Starts to check or capture the start position for the current state. Returns a function that stops it. */
  beginStartPositionCheck(): () => void {
    const { store, deps } = this;
    const state = store.getState();
    this.running = null;
    this.isCheckedOnline = false;
    this.binding += 1;
    const { binding } = this;
    if (!isLocalFirst(state) || !deps.identity) return () => {};

    const { execution, positions } = state;
    const isBegun = hasExecutionStarted(state);
    this.controller.bindExecution({
      executionId: this.executionId,
      mode: execution.geolocalizacao_modo_efetivo,
      isCorrection: isCorrectionRequested(state),
      initialPersistedGeo: positions.start,
      startedBeforeSession: isBegun,
      hasPersistedWork: isBegun,
    });
    const isMissing =
      isEditable(state, deps.rights) && requiresGeolocation(state, 'START') && positions.start === null;
    if (isMissing && isBegun) {
      const refusal = this.storeEarlierStartPosition();
      if (refusal) store.dispatch({ type: 'startRefused', capture: refusal });
    } else if (isMissing) {
      this.checkLocationSettings().then((result) => {
        if (binding !== this.binding) return;
        if (result.allowed) store.dispatch({ type: 'startPossible' });
        else this.reportMissingStartPosition(result.capture, true, result.message);
      });
    }
    return () => {
      this.binding += 1;
      this.running = null;
      this.controller.cancel(this.executionId);
    };
  }

  /**
   * Called before each save with the strategy `phone`. Returns false after telling the worker why nothing can be saved.
   */
  async canSaveAnswersOnPhone(): Promise<boolean> {
    const state = this.store.getState();
    if (!requiresGeolocation(state, 'START') || state.positions.start || this.resumeStartPositionCapture())
      return true;
    if (!this.canCaptureStartPosition()) {
      const capture = state.positions.startFailure ?? this.buildMissingStartPositionFailure();
      this.reportMissingStartPosition(capture, false);
      return false;
    }
    this.running ??= this.checkLocationAndCaptureStartPosition().finally(() => {
      this.running = null;
    });
    return this.running;
  }

  /** Returns true if the start position is being captured, or was captured earlier and can be stored now. */
  private resumeStartPositionCapture(): boolean {
    return (
      this.controller.isAcquiring(this.executionId) ||
      (hasExecutionStarted(this.store.getState()) && this.storeEarlierStartPosition() === null)
    );
  }

  /**
   * Stores the start position that was captured before the form was reopened. Returns why that isn't possible, or null.
   */
  private storeEarlierStartPosition(): GeolocationCapture | null {
    const { execution } = this.store.getState();
    const isBegunElsewhere = Boolean(execution.iniciado_em) && !execution._localfirst_started;
    return isBegunElsewhere
      ? this.buildStartFailure('START_WINDOW_INTERRUPTED')
      : this.controller.storeInterruptedStartPosition(this.executionId);
  }

  private async checkLocationAndCaptureStartPosition(): Promise<boolean> {
    const { binding, store } = this;
    const result = await this.checkLocationSettings();
    if (binding !== this.binding) return false;
    if (result.allowed) {
      store.dispatch({ type: 'startPossible' });
      return (
        this.controller.beginIfNeeded(this.executionId) ||
        this.controller.isAcquiring(this.executionId) ||
        store.getState().positions.start !== null
      );
    }
    this.reportMissingStartPosition(result.capture, this.canCaptureStartPosition(), result.message);
    return false;
  }

  /** Whether the location has yet to be checked before the server starts a planned execution. */
  get needsLocationCheck(): boolean {
    const state = this.store.getState();
    // executions that were created on this phone start on the server without a position
    const isPlannedThere = state.status === 'PENDENTE' && !isSavedOnPhone(state);
    return isPlannedThere && requiresGeolocation(state, 'START') && !this.isCheckedOnline;
  }

  /**
   * Called before the first answer or photo of a planned execution is sent. Returns false, after telling the worker
   * why, if it can't be sent yet.
   */
  async canSaveAnswersOnServer(): Promise<boolean> {
    if (!this.needsLocationCheck) return true;
    const result = await this.checkLocationSettings();
    if (result.allowed) return this.unblockSavesAfterLocationCheck();
    this.reportMissingStartPosition(result.capture, true, result.message);
    return false;
  }

  /** Whether saves are blocked by the missing start position, of which the worker was already told. */
  get isSavingBlocked(): boolean {
    const state = this.store.getState();
    const isRefusedOnline = this.needsLocationCheck && state.positions.startFailure !== null;
    return isRefusedOnline || isBlockedByMissingStartLocation(state, this.deps.rights);
  }

  /** Checks, without asking the worker, whether blocked saves can go on. */
  async tryToUnblockSaves(): Promise<boolean> {
    return (
      this.isSavingBlocked &&
      (await this.checkLocationSettings({ requestPermission: false })).allowed &&
      this.unblockSavesAfterLocationCheck()
    );
  }

  /** Called after each save. The first save starts the time limit for capturing the start position. */
  onAnswerOrFileSaved(): void {
    this.controller.markWorkPersisted(this.executionId);
    this.store.dispatch({ type: 'workStored' });
  }

  /** Called when the location is available again. Returns false if it is too late for the start position. */
  unblockSavesAfterLocationCheck(): boolean {
    if (!isLocalFirst(this.store.getState())) this.isCheckedOnline = true;
    else if (!this.resumeStartPositionCapture() && !this.controller.retryStartIfEligible(this.executionId))
      return false;
    this.store.dispatch({ type: 'startPossible' });
    return true;
  }

  /**
   * Ends the capture of the start position before the finish, and returns the result; null if the form requires none.
   */
  async finishStartPositionCapture(): Promise<GeolocationCapture | null> {
    const state = this.store.getState();
    if (!isLocalFirst(state) || !this.deps.identity || !requiresGeolocation(state, 'START')) return null;
    if (state.positions.start) return state.positions.start;
    this.resumeStartPositionCapture();
    const capture = await this.controller.settleForFinalization(this.executionId);
    if (capture) {
      const type = isBlockingGeolocationFailure(capture) ? 'startRefused' : 'startCaptured';
      this.store.dispatch({ type, capture });
    }
    return capture ?? this.buildMissingStartPositionFailure();
  }

  /** Tells the worker that the start position is missing. `canRetry` is false if it is too late to capture it. */
  reportMissingStartPosition(capture: GeolocationCapture, canRetry: boolean, message?: string): void {
    this.store.dispatch({ type: 'startRefused', capture });
    this.store.dispatch({
      type: 'positionMissing',
      block: {
        phase: 'START',
        reason: findCauseOfMissingPosition(capture),
        ...(canRetry ? { message } : MISSED_START),
        // until the execution has started, the first answer is only on the screen
        preservesData: this.store.getState().status !== 'PENDENTE',
        canRevalidate: canRetry,
      },
      resumes: canRetry ? 'START' : null,
    });
  }

  private onStartPositionCaptured(capture: GeolocationCapture): void {
    if (!isBlockingGeolocationFailure(capture)) this.store.dispatch({ type: 'startCaptured', capture });
    // ignores the failure if the server's data has brought a start position meanwhile
    else if (!this.store.getState().positions.start)
      this.reportMissingStartPosition(capture, this.canCaptureStartPosition());
  }

  private checkLocationSettings(manner: PermissionOptions = { requestPermission: !this.isAsked }) {
    this.isAsked = true;
    const state = this.store.getState();
    return checkGeolocationRequirement(
      {
        mode: state.execution.geolocalizacao_modo_efetivo,
        phase: 'START',
        isCorrection: isCorrectionRequested(state),
        ...manner,
      },
      this.deps.location,
    );
  }

  buildMissingStartPositionFailure(): GeolocationCapture {
    return this.buildStartFailure('HISTORICAL_START_GEOLOCATION_MISSING');
  }

  private buildStartFailure(
    code: 'START_WINDOW_INTERRUPTED' | 'HISTORICAL_START_GEOLOCATION_MISSING',
  ): GeolocationCapture {
    return buildFailedGeolocationCapture(code, this.deps.location.now());
  }
}

function hasExecutionStarted({ execution, status, media }: RunnerState): boolean {
  return (
    status !== 'PENDENTE' ||
    Boolean(execution.iniciado_em) ||
    execution.respostas.length > 0 ||
    Boolean(execution.observacao_final?.trim()) ||
    media.items.length > 0 ||
    // a camera photo taken while the location was off doesn't start the execution until it is stored
    (media.captures.length > 0 && readPendingStartPosition(execution.id) !== null)
  );
}
