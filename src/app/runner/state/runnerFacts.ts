/** What follows from the state: each rule has its name here, and the screen, the saves and the finish ask the same one. */
import type { LocalFirstState } from '../../../form/localFirstState';
import { geolocationRequiredAt } from '../../../form/positions/geolocation';
import { saveStrategyOf } from '../opened/openedExecution';
import type { RunnerState } from './runnerState';
import { isAnyUnsaved, isEmptyDraft, isUnkept } from './unsavedDrafts';

export interface RunnerRights {
  canStart: boolean;
  canRespond: boolean;
  canFinalize: boolean;
  canCancel: boolean;
}

export const isLocalFirst = ({ execution }: Pick<RunnerState, 'execution'>) =>
  saveStrategyOf(execution) === 'phone';

/** Kept on this phone until it is finished; nothing of it needs a connection. */
export const isLocal = ({ execution }: Pick<RunnerState, 'execution'>) =>
  saveStrategyOf(execution) !== 'server';

/** Where the phone's own copy stands on its way to the server. */
export function shownLocalState({
  execution,
  localView,
  finishedOnDevice,
}: RunnerState): LocalFirstState | undefined {
  const state = localView?.progress.localFirstState ?? execution._localfirst_state;
  return finishedOnDevice && state === 'EM_PREENCHIMENTO_LOCAL' ? 'AGUARDANDO_SINCRONIZACAO' : state;
}

export const isCorrection = ({ status }: Pick<RunnerState, 'status'>) => status === 'CORRECAO_SOLICITADA';

/** Finished on this phone, or over without it: whatever becomes of it now, it can't be changed here any more. */
export function isFrozen(state: RunnerState): boolean {
  switch (saveStrategyOf(state.execution)) {
    case 'phone':
      return state.finishedOnDevice || shownLocalState(state) !== 'EM_PREENCHIMENTO_LOCAL';
    case 'created':
      return state.finishedOnDevice || state.execution.status === 'FINALIZADA';
    default:
      return state.execution._late_answers === true;
  }
}

export function isEditable(state: RunnerState, { canStart, canRespond }: RunnerRights): boolean {
  const { execution, availability, finishedOnDevice } = state;
  if (finishedOnDevice || isFrozen(state) || !canRespond) return false;
  if (isLocalFirst(state) && availability?.state === 'unavailable') return false;
  if (execution.status === 'PENDENTE') return canStart;
  return execution.status === 'EM_ANDAMENTO' || execution.status === 'CORRECAO_SOLICITADA';
}

export const requiresPosition = (state: RunnerState, stage: 'START' | 'FINISH') =>
  geolocationRequiredAt(state.execution.geolocalizacao_modo_efetivo, stage, isCorrection(state));

/** The form asks for the place where the work began, and it couldn't be had: nothing may be entered until then. */
export function isStartSuspended(state: RunnerState, rights: RunnerRights): boolean {
  const { start, startFailure } = state.positions;
  return (
    isEditable(state, rights) &&
    isLocalFirst(state) &&
    requiresPosition(state, 'START') &&
    start === null &&
    startFailure !== null
  );
}

export type SaveProgress = 'idle' | 'saving' | 'saved' | 'error';

export function saveProgress({ saves }: Pick<RunnerState, 'saves'>): SaveProgress {
  if (Object.keys(saves.running).length > 0) return 'saving';
  if (saves.failures.size > 0) return 'error';
  return saves.hasSaved ? 'saved' : 'idle';
}

const draftFiles = ({ drafts }: RunnerState) => Object.values(drafts).flatMap(({ files }) => files);

/** Leaving now would lose something, or leave it where only this screen can see it. */
export function hasUnsavedWork(state: RunnerState): boolean {
  const progress = saveProgress(state);
  return (
    progress === 'saving' ||
    progress === 'error' ||
    isAnyUnsaved(state) ||
    draftFiles(state).some(isUnkept) ||
    (isLocalFirst(state) && state.media.captures.length > 0)
  );
}

export const unconfirmedOperations = ({ operations }: Pick<RunnerState, 'operations'>) =>
  operations.filter(({ state }) => state !== 'CONFIRMED');

/** Answers wait on this phone for the server: it can't be asked to finish yet. */
export function isWaitingForSync(state: RunnerState): boolean {
  if (isFrozen(state)) return true;
  return !isLocal(state) && (unconfirmedOperations(state).length > 0 || !state.operationsLoaded);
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
