/** State of the conflict dialog, and the events that change it. */
import type { ConflictResolutionView } from '../../../../offline/dormant/reconciliation/conflictView';
import type { ReconciliationDecision } from '../../../../offline/dormant/reconciliation/records/decisions';
import type { Choices } from './conflictControls';

export type ConflictAction = 'analyse' | 'replay' | 'conclude' | 'apply' | 'stage';

export interface ConflictState {
  /** Null until the conflict is loaded. */
  view: ConflictResolutionView | null;
  choices: Choices;
  running: ConflictAction | null;
  error: string;
}

export type ConflictEvent =
  | { type: 'viewRead'; view: ConflictResolutionView }
  | { type: 'readingFailed' }
  | { type: 'chosen'; questionId: string; decision: ReconciliationDecision['decision'] }
  | { type: 'actionBegun'; action: ConflictAction }
  /** The conflict was analysed again. Clears the choices, as the answers may have changed. */
  | { type: 'analysed' }
  | { type: 'stagingFailed' }
  | { type: 'actionEnded' };

export const INITIAL_CONFLICT_STATE: ConflictState = { view: null, choices: {}, running: null, error: '' };

export function conflictDialogReducer(state: ConflictState, event: ConflictEvent): ConflictState {
  switch (event.type) {
    case 'viewRead':
      return { ...state, view: event.view, choices: restoreStoredChoices(state.choices, event.view) };
    case 'readingFailed':
      return {
        ...state,
        error: 'Não foi possível consultar os detalhes locais do conflito. Os dados permanecem preservados.',
      };
    case 'chosen':
      return { ...state, choices: { ...state.choices, [event.questionId]: event.decision } };
    case 'actionBegun':
      return { ...state, running: event.action, error: '' };
    case 'analysed':
      return { ...state, choices: {} };
    case 'stagingFailed':
      return { ...state, error: 'Não foi possível salvar as decisões preparadas para a fila.' };
    case 'actionEnded':
      return { ...state, running: null };
  }
}

/** Restores the stored decisions, unless the user has already made new choices. */
function restoreStoredChoices(choices: Choices, { stagedDecisions }: ConflictResolutionView): Choices {
  if (Object.keys(choices).length > 0) return choices;
  return Object.fromEntries(stagedDecisions.map(({ question_id, decision }) => [question_id, decision]));
}
