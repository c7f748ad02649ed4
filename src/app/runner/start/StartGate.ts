/**
 * A form can require the position of the place where the work began. It must come from that very moment, so the first
 * thing that is stored opens a short time in which the phone may find it. Until that is possible nothing is stored.
 * With a connection the server starts the execution; here it is only checked that the device lets a position be taken.
 */
import { isBlockingGeolocationFailure } from '../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../form/records/executionRecords';
import { buildFailedGeolocationCapture } from '../../core/location/captureRecords';
import {
  geolocationRequirementCheck,
  geolocationRequirementReason,
  type PermissionManner,
} from '../../core/location/requirement/requirement';
import { notedStart } from '../../core/location/start/notedStart';
import { StartGeolocationController } from '../../core/location/start/StartGeolocationController';
import type { RunnerDeps } from '../opened/runnerDeps';
import type { RunnerStore } from '../state/RunnerStore';
import {
  isBlockedByStartPosition,
  isCorrection,
  isEditable,
  isLocalFirst,
  isSavedOnPhone,
  requiresPosition,
} from '../state/runnerFacts';
import type { RunnerState } from '../state/runnerState';

const MISSED_START = {
  title: 'Localização inicial não registrada no início',
  message:
    'Não é possível continuar ou finalizar esta tarefa porque a localização obrigatória de início não foi registrada no momento real de início. Suas respostas e mídias foram preservadas com segurança; não é permitido capturar coordenadas tardias como início. Contate a administração para tratamento auditável.',
};
export const START_GEOLOCATION_MISSING_MESSAGE = MISSED_START.message;

/** Why nothing is stored before the form's start position can be had. */
export const START_LOCATION_NEEDED = 'Ative a localização para iniciar esta tarefa.';

export class StartGate {
  private readonly controller: StartGeolocationController;
  /** One question to the device at a time: all who ask meanwhile share what it says. */
  private running: Promise<boolean> | null = null;
  private isCheckedOnline = false;
  /** By itself the program asks for the permission once in a visit: afterwards it is up to the worker. */
  private isAsked = false;
  /** Moves when the gate is bound anew: what it said before counts no more. */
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
        onCapturedOrUpdated: (_, capture) => this.captured(capture),
      },
      deps.location,
    );
  }

  private get id() {
    return this.deps.executionId;
  }

  /** Whether the start position could still be had. Elsewhere the server starts the execution, whenever that is. */
  canRetry(): boolean {
    return !isLocalFirst(this.store.read()) || this.controller.canRetryStartAcquisition(this.id);
  }

  /** From here on the gate watches over the execution as it is now. Returns the function that ends it. */
  bind(): () => void {
    const { store, deps } = this;
    const state = store.read();
    this.running = null;
    this.isCheckedOnline = false;
    this.binding += 1;
    const { binding } = this;
    if (!isLocalFirst(state) || !deps.identity) return () => {};

    const { execution, positions } = state;
    const isBegun = hasBegun(state);
    this.controller.bindExecution({
      executionId: this.id,
      mode: execution.geolocalizacao_modo_efetivo,
      isCorrection: isCorrection(state),
      initialPersistedGeo: positions.start,
      startedBeforeSession: isBegun,
      hasPersistedWork: isBegun,
    });
    const isMissing =
      isEditable(state, deps.rights) && requiresPosition(state, 'START') && positions.start === null;
    if (isMissing && isBegun) {
      const refusal = this.storeInterrupted();
      if (refusal) store.dispatch({ type: 'startRefused', capture: refusal });
    } else if (isMissing) {
      this.check().then((result) => {
        if (binding !== this.binding) return;
        if (result.allowed) store.dispatch({ type: 'startPossible' });
        else this.refuse(result.capture, true, result.message);
      });
    }
    return () => {
      this.binding += 1;
      this.running = null;
      this.controller.cancel(this.id);
    };
  }

  /** Asked before anything is stored on the `phone` road. False has told the worker why. */
  async allowsLocalWork(): Promise<boolean> {
    const state = this.store.read();
    if (!requiresPosition(state, 'START') || state.positions.start || this.pursueStart()) return true;
    if (!this.canRetry()) {
      const capture = state.positions.startFailure ?? this.missingStart();
      this.refuse(capture, false);
      return false;
    }
    this.running ??= this.begin().finally(() => {
      this.running = null;
    });
    return this.running;
  }

  /** Whether a position is being looked for or stored: if need be, what is known of it from an earlier visit. */
  private pursueStart(): boolean {
    return (
      this.controller.isAcquiring(this.id) ||
      (hasBegun(this.store.read()) && this.storeInterrupted() === null)
    );
  }

  /** Returns why work that has begun can't go on without its start position; null when it can. */
  private storeInterrupted(): GeolocationCapture | null {
    const { execution } = this.store.read();
    const isBegunElsewhere = Boolean(execution.iniciado_em) && !execution._localfirst_started;
    return isBegunElsewhere
      ? this.failure('START_WINDOW_INTERRUPTED')
      : this.controller.storeInterrupted(this.id);
  }

  private async begin(): Promise<boolean> {
    const { binding, store } = this;
    const result = await this.check();
    if (binding !== this.binding) return false;
    if (result.allowed) {
      store.dispatch({ type: 'startPossible' });
      return (
        this.controller.beginIfNeeded(this.id) ||
        this.controller.isAcquiring(this.id) ||
        store.read().positions.start !== null
      );
    }
    this.refuse(result.capture, this.canRetry(), result.message);
    return false;
  }

  /** Whether a planned execution may begin on the server has yet to be asked. */
  get mustAskOnline(): boolean {
    const state = this.store.read();
    // what was created on this phone rests there, and begins on the server without a position
    const isPlannedThere = state.status === 'PENDENTE' && !isSavedOnPhone(state);
    return isPlannedThere && requiresPosition(state, 'START') && !this.isCheckedOnline;
  }

  /** Asked before the first answer or photo of a planned execution goes to the server. */
  async allowsOnlineWork(): Promise<boolean> {
    if (!this.mustAskOnline) return true;
    const result = await this.check();
    if (result.allowed) return this.resume();
    this.refuse(result.capture, true, result.message);
    return false;
  }

  /** The worker has been told why nothing can be stored yet: another try would only say so again. */
  get isHeldBack(): boolean {
    const state = this.store.read();
    const isRefusedOnline = this.mustAskOnline && state.positions.startFailure !== null;
    return isRefusedOnline || isBlockedByStartPosition(state, this.deps.rights);
  }

  /** Looks, without a word to the worker, whether what is held back can go on. */
  async reopens(): Promise<boolean> {
    return this.isHeldBack && (await this.check({ requestPermission: false })).allowed && this.resume();
  }

  /** Something was stored: the time in which the start position can be found runs from now. */
  workStored(): void {
    this.controller.markWorkPersisted(this.id);
    this.store.dispatch({ type: 'workStored' });
  }

  /** The worker has changed the device's settings, and they fit now. False when the moment of the start is over. */
  resume(): boolean {
    if (!isLocalFirst(this.store.read())) this.isCheckedOnline = true;
    else if (!this.pursueStart() && !this.controller.retryStartIfEligible(this.id)) return false;
    this.store.dispatch({ type: 'startPossible' });
    return true;
  }

  /** The start position to finish with, at the latest moment for it; null when the form asks for none. */
  async settleForFinish(): Promise<GeolocationCapture | null> {
    const state = this.store.read();
    if (!isLocalFirst(state) || !this.deps.identity || !requiresPosition(state, 'START')) return null;
    if (state.positions.start) return state.positions.start;
    this.pursueStart();
    const capture = await this.controller.settleForFinalization(this.id);
    if (capture) {
      const type = isBlockingGeolocationFailure(capture) ? 'startRefused' : 'startCaptured';
      this.store.dispatch({ type, capture });
    }
    return capture ?? this.missingStart();
  }

  /** Says that the start position is missing. With `canRetry` false it can't be had any more. */
  refuse(capture: GeolocationCapture, canRetry: boolean, message?: string): void {
    this.store.dispatch({ type: 'startRefused', capture });
    this.store.dispatch({
      type: 'positionMissing',
      block: {
        phase: 'START',
        reason: geolocationRequirementReason(capture),
        ...(canRetry ? { message } : MISSED_START),
        // the very first answer was held back: it stands only on the screen
        preservesData: this.store.read().status !== 'PENDENTE',
        canRevalidate: canRetry,
      },
      resumes: canRetry ? 'START' : null,
    });
  }

  private captured(capture: GeolocationCapture): void {
    if (!isBlockingGeolocationFailure(capture)) this.store.dispatch({ type: 'startCaptured', capture });
    // the position may have come with the execution itself meanwhile
    else if (!this.store.read().positions.start) this.refuse(capture, this.canRetry());
  }

  private check(manner: PermissionManner = { requestPermission: !this.isAsked }) {
    this.isAsked = true;
    const state = this.store.read();
    return geolocationRequirementCheck(
      {
        mode: state.execution.geolocalizacao_modo_efetivo,
        phase: 'START',
        isCorrection: isCorrection(state),
        ...manner,
      },
      this.deps.location,
    );
  }

  missingStart(): GeolocationCapture {
    return this.failure('HISTORICAL_START_GEOLOCATION_MISSING');
  }

  private failure(
    code: 'START_WINDOW_INTERRUPTED' | 'HISTORICAL_START_GEOLOCATION_MISSING',
  ): GeolocationCapture {
    return buildFailedGeolocationCapture(code, this.deps.location.now());
  }
}

function hasBegun({ execution, status, media }: RunnerState): boolean {
  return (
    status !== 'PENDENTE' ||
    Boolean(execution.iniciado_em) ||
    execution.respostas.length > 0 ||
    Boolean(execution.observacao_final?.trim()) ||
    media.items.length > 0 ||
    // the camera keeps a photo over the end of the app, also one that was taken while no position could be had: that
    // one begins the work only when it is stored
    (media.captures.length > 0 && notedStart(execution.id) !== null)
  );
}
