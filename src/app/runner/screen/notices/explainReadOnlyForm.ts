/*
 * Picks one sentence that tells the worker why nothing can be entered. The checks run from the
 * most specific cause to the general status, and the first that applies wins, so their order
 * decides the text. Cases that another notice covers are ruled out at the start.
 */
import { executionActionFlags } from '../../../../form/access/executionAccess';
import { localFirstReadOnlyNotice } from '../../../../form/localFirstState';
import { EXECUTION_STATUSES } from '../../../../form/statuses';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { saveStrategyOf } from '../../opened/openedExecution';
import {
  getPhoneCopySyncState,
  hasFillingEnded,
  isCorrectionRequested,
  isEditable,
  type RunnerRights,
} from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';
import { executionEndedOnServerText } from './serverConflictNotice';

/** Explains why the form is read-only. Null if it isn't, or if another notice explains it. */
export function explainReadOnlyForm(
  state: RunnerState,
  rights: RunnerRights,
  words: PortalWords,
): string | null {
  if (isEditable(state, rights) || isCorrectionRequested(state) || executionEndedOnServerText(state))
    return null;
  // `CreatedOnPhoneNotice` explains this case
  if (saveStrategyOf(state.execution) === 'created' && hasFillingEnded(state)) return null;
  // Comes before the general text for the phone copy, which would otherwise hide that the answers
  // arrived too late.
  if (state.execution._late_answers) {
    return `Os dados deste aparelho chegaram tarde: ${phrase('a', words.execution)} já não os aceitava. Eles estão disponíveis somente para consulta. Você pode descartá-los na Fila de envio.`;
  }
  const local = localFirstReadOnlyNotice(getPhoneCopySyncState(state));
  if (local) return local;
  // Asks whether the form would be editable if availability were no obstacle. If rights or status
  // block it as well, the reason given for unavailability would mislead, and the later texts
  // apply.
  if (state.availability?.state === 'unavailable' && isEditable({ ...state, availability: null }, rights)) {
    return state.availability.reason;
  }
  // Here the answers are locked but finishing is still allowed, so the text points to the button.
  if (executionActionFlags(state.status, rights).canFinalize) {
    return `As respostas ${phrase('desta', words.execution)} estão disponíveis somente para consulta. Você pode concluir o envio pelo botão Finalizar.`;
  }
  // A phrase with a space is used as it stands; a single word such as `cancelada` is inflected.
  const told = EXECUTION_STATUSES[state.status].phrase;
  // a single participle has to agree with the gender of the Portal's word for an execution
  const agreeing = told.includes(' ') ? told : inflect(told, words.execution);
  return `${words.Execution} está ${agreeing} e disponível somente para consulta.`;
}
