/** Selectors of the runner's state, which the screen, the saves and the finish share. */
import type { LocalFirstState } from '../../../form/localFirstState';
import { geolocationRequiredAt } from '../../../form/positions/geolocation';
import { saveStrategyOf, startsWithFirstAnswer } from '../opened/openedExecution';
import type { RunnerState } from './runnerState';
import { hasUnsavedDrafts, isEmptyDraft, isUnsavedFile } from './unsavedDrafts';

export interface RunnerRights {
  canStart: boolean;
  canRespond: boolean;
  canFinalize: boolean;
  canCancel: boolean;
}

export const isLocalFirst = ({ execution }: Pick<RunnerState, 'execution'>) =>
  saveStrategyOf(execution) === 'phone';

/** Whether the phone keeps the execution until it is finished, so that filling it needs no connection. */
export const isSavedOnPhone = ({ execution }: Pick<RunnerState, 'execution'>) =>
  saveStrategyOf(execution) !== 'server';

/** Returns how far the phone's copy has been filled and sent; undefined for other executions. */
export function getPhoneCopySyncState({
  execution,
  localView,
  finishedOnDevice,
}: RunnerState): LocalFirstState | undefined {
  const state = localView?.progress.localFirstState ?? execution._localfirst_state;
  return finishedOnDevice && state === 'EM_PREENCHIMENTO_LOCAL' ? 'AGUARDANDO_SINCRONIZACAO' : state;
}

export const isCorrectionRequested = ({ status }: Pick<RunnerState, 'status'>) =>
  status === 'CORRECAO_SOLICITADA';

/** Whether the form can't be edited any more, as the execution was finished on this phone or ended elsewhere. */
export function hasFillingEnded(state: RunnerState): boolean {
  switch (saveStrategyOf(state.execution)) {
    case 'phone':
      return state.finishedOnDevice || getPhoneCopySyncState(state) !== 'EM_PREENCHIMENTO_LOCAL';
    case 'created':
      return state.finishedOnDevice || state.execution.status === 'FINALIZADA';
    default:
      return state.execution._late_answers === true;
  }
}

export function isEditable(state: RunnerState, { canStart, canRespond }: RunnerRights): boolean {
  const { execution, availability, finishedOnDevice } = state;
  if (finishedOnDevice || hasFillingEnded(state) || !canRespond) return false;
  const isPhoneCopy = isLocalFirst(state) || startsWithFirstAnswer(execution);
  if (isPhoneCopy && availability?.state === 'unavailable') return false;
  if (execution.status === 'PENDENTE') return canStart;
  return execution.status === 'EM_ANDAMENTO' || execution.status === 'CORRECAO_SOLICITADA';
}

export const requiresGeolocation = (state: RunnerState, stage: 'START' | 'FINISH') =>
  geolocationRequiredAt(state.execution.geolocalizacao_modo_efetivo, stage, isCorrectionRequested(state));

/** Whether input is blocked, as the form requires a start location that could not be determined. */
export function isBlockedByMissingStartLocation(state: RunnerState, rights: RunnerRights): boolean {
  const { start, startFailure } = state.positions;
  return (
    isEditable(state, rights) &&
    isLocalFirst(state) &&
    requiresGeolocation(state, 'START') &&
    start === null &&
    startFailure !== null
  );
}

export type SaveProgress = 'idle' | 'saving' | 'saved' | 'error';

export function getSaveProgress({ saves }: Pick<RunnerState, 'saves'>): SaveProgress {
  if (Object.keys(saves.running).length > 0) return 'saving';
  if (saves.failures.size > 0) return 'error';
  return saves.hasSaved ? 'saved' : 'idle';
}

const listDraftFiles = ({ drafts }: RunnerState) => Object.values(drafts).flatMap(({ files }) => files);

/** Whether leaving the screen now could lose entries, photos or files. */
export function hasUnsavedWork(state: RunnerState): boolean {
  const progress = getSaveProgress(state);
  return (
    progress === 'saving' ||
    progress === 'error' ||
    hasUnsavedDrafts(state) ||
    listDraftFiles(state).some(isUnsavedFile) ||
    (isLocalFirst(state) && state.media.captures.length > 0)
  );
}

export const listUnconfirmedOperations = ({ operations }: Pick<RunnerState, 'operations'>) =>
  operations.filter(({ state }) => state !== 'CONFIRMED');

/** Whether answers still wait on this phone. The server can finish the execution only when it has them. */
export function isWaitingForSync(state: RunnerState): boolean {
  if (hasFillingEnded(state)) return true;
  return !isSavedOnPhone(state) && (listUnconfirmedOperations(state).length > 0 || !state.operationsLoaded);
}

export function hasAnyInput(state: RunnerState, hasServerMedia: boolean): boolean {
  const { answers, media, finalObservation, drafts } = state;
  return (
    Object.keys(answers).length > 0 ||
    media.items.length > 0 ||
    media.captures.length > 0 ||
    hasServerMedia ||
    finalObservation.trim() !== '' ||
    !Object.values(drafts).every(isEmptyDraft)
  );
}
