import { executionActionFlags } from '../../../../form/access/executionAccess';
import { EXECUTION_STATUS_PHRASES } from '../../../../form/filling/statusPhrases';
import { localFirstReadOnlyNotice } from '../../../../form/localFirstState';
import { contractionDestaOf } from '../../../../text/words/articles';
import { isCorrection, isEditable, type RunnerRights, shownLocalState } from '../../session/runnerFacts';
import type { RunnerState } from '../../session/runnerState';
import type { RunnerWords } from '../runnerWords';
import { isTakenBack } from './serverState';

/** Why nothing can be entered; null while something can, and where another notice says it. */
export function readOnlyNotice(state: RunnerState, rights: RunnerRights, words: RunnerWords): string | null {
  if (isEditable(state, rights) || isCorrection(state) || isTakenBack(state)) return null;
  const local = localFirstReadOnlyNotice(shownLocalState(state), state.execution._localfirst_error);
  if (local) return local;
  if (state.availability?.state === 'unavailable' && isEditable({ ...state, availability: null }, rights)) {
    return state.availability.reason;
  }
  if (executionActionFlags(state.status, rights).canFinalize) {
    return `As respostas ${contractionDestaOf(words.Execution)} ${words.execution} estão disponíveis somente para consulta. Você pode concluir o envio pelo botão Finalizar.`;
  }
  // a single participle speaks of the execution itself and agrees with the Portal's word for it
  const phrase = EXECUTION_STATUS_PHRASES[state.status].replace(/^(\p{L}+ad)a$/u, `$1${words.article}`);
  return `${words.Execution} está ${phrase} e disponível somente para consulta.`;
}
