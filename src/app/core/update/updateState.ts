/** State of the update prompt, from the first blocked execution to the opened installer. */
import type { UpdateStage } from './updateProcedure';

/**
 * `run` goes from `idle` through `requested` and `running` back to `idle`, where an outcome is
 * set. The dialog can be closed only while `run` is `idle`.
 */
export interface UpdateState {
  dialog: 'blocked' | 'update' | null;
  /** `requested` lasts until the user has left the runner, where no update may start. */
  run: 'idle' | 'requested' | 'running';
  /**
   * Stays as it is when a run fails, because the failure text is chosen by it.
   */
  stage: UpdateStage;
  /** Progress of the download. */
  percent: number;
  /** How the last update attempt ended. */
  outcome: { text: string; hasFailed: boolean } | null;
}

export type UpdateAction =
  | { type: 'taskRefused' }
  | { type: 'updateOpened' }
  | { type: 'dialogClosed' }
  | { type: 'updateRequested' }
  | { type: 'runStarted' }
  | { type: 'stageReached'; stage: UpdateStage }
  | { type: 'packageProgressed'; percent: number }
  | { type: 'installerOpened'; permissionRequired: boolean }
  | { type: 'runFailed' };

export const INITIAL_UPDATE_STATE: UpdateState = {
  dialog: null,
  run: 'idle',
  stage: 'checking',
  percent: 0,
  outcome: null,
};

export function appUpdateReducer(state: UpdateState, action: UpdateAction): UpdateState {
  switch (action.type) {
    case 'taskRefused':
      // While an update is requested or running, a refused task leaves the dialog alone, so the
      // progress isn't replaced by the `blocked` prompt.
      return state.run === 'idle' ? { ...state, dialog: 'blocked' } : state;
    case 'updateOpened':
      return { ...state, dialog: 'update' };
    case 'dialogClosed':
      return state.run === 'idle' ? { ...state, dialog: null } : state;
    case 'updateRequested':
      return { ...state, run: 'requested' };
    case 'runStarted':
      // Starts again from the initial state. Otherwise a second attempt would show the percentage
      // and the outcome of the first until new ones arrive.
      return { ...INITIAL_UPDATE_STATE, dialog: 'update', run: 'running' };
    case 'stageReached':
      return { ...state, stage: action.stage };
    case 'packageProgressed':
      return { ...state, percent: action.percent };
    // The run ends here even if Android still needs a permission. That counts as no failure, only
    // the text differs, and as `run` is `idle` the dialog can be closed again.
    case 'installerOpened':
      return {
        ...state,
        run: 'idle',
        outcome: {
          text: action.permissionRequired ? PERMISSION_REQUIRED : INSTALLER_OPENED,
          hasFailed: false,
        },
      };
    case 'runFailed':
      return {
        ...state,
        run: 'idle',
        outcome: { text: describeUpdateFailure(state.stage), hasFailed: true },
      };
  }
}

/**
 * This constant and the next one stand below the reducer that uses them. That works because they
 * are read only when an action is handled, after the module has loaded.
 */
const PERMISSION_REQUIRED =
  'Autorize a atualização do aplicativo nas configurações do Android. Depois, volte e toque em Atualizar agora.';
const INSTALLER_OPENED =
  'Confirme a atualização do aplicativo no instalador Android. Se cancelar, seus dados e a versão atual serão preservados.';

/**
 * Expects the stage at which the run stopped. If the sync after the download fails, the stage is
 * `syncing` again, so the user reads about pending data and not about the download.
 */
function describeUpdateFailure(stage: UpdateStage): string {
  if (stage === 'downloading') {
    return 'Não foi possível baixar e validar o aplicativo. Confira sua conexão e tente novamente. Seus dados foram preservados.';
  }
  if (stage === 'installing') {
    return 'A instalação não foi liberada. Confira a autorização do Android e tente novamente. Suas tarefas e seus dados permanecem preservados.';
  }
  // Covers both `checking` and `syncing`.
  return 'A atualização não poderá prosseguir enquanto existirem dados pendentes de confirmação ou gravações em andamento. Confira sua conexão e tente sincronizar novamente. Suas tarefas e seus dados permanecem preservados.';
}
