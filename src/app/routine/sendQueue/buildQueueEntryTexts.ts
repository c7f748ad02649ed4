import { CHANGED_BY_PLANNER } from '../../../offline/localFirst/records/errorCodes';
import { offlineUnavailableReason } from '../../../offline/runnerReadiness/unavailableReason';
import { inflect, phrase } from '../../../text/words/agreement';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { toSixDigitNumber } from '../data/rows/toSixDigitNumber';
import { isQueueEntryDiscardable } from './queueEntries';

/**
 * Texts for the card of a send queue entry. Names in the work package take precedence over those stored with the
 * execution.
 */
export function buildQueueEntryTexts(entry: LocalQueueEntry, words: PortalWords) {
  const { workItem, execution } = entry;
  return {
    title: `${words.Execution} ${executionNumberOf(entry)}`,
    form: workItem?.routine.formulario_nome || execution.formulario_nome,
    target: workItem?.routine.alvo_nome || execution.alvo_nome,
    reason: getWaitingReason(entry, words),
  };
}

const executionNumberOf = ({ id, workItem, execution }: LocalQueueEntry) =>
  toSixDigitNumber(workItem?.routine.numero_execucao || execution.numero_execucao || id);

/** Returns why the entry hasn't been sent; null if the label of its state says enough. */
function getWaitingReason(entry: LocalQueueEntry, { execution }: PortalWords): string | null {
  const { blockedBy, state, refusal } = entry;
  // the phone also sets this code if a planner has changed the execution
  const isReplaced = entry.conflictCode === 'WORK_PACKAGE_LOCAL_CONFLICT';
  const conflictCode = isReplaced ? CHANGED_BY_PLANNER : entry.conflictCode;
  const isKnown = state === 'CONFLITO' && /^(LOCAL|DB)FIRST_/.test(conflictCode ?? '');
  if (isKnown) {
    if (isQueueEntryDiscardable(entry)) return null;
    const { reason } = offlineUnavailableReason(conflictCode);
    if (conflictCode !== CHANGED_BY_PLANNER) return reason;
    return `${reason} Só quem planeja pode liberar o envio: desfazendo a alteração ou cancelando ${phrase('a', execution)}.`;
  }
  if (refusal) return refusal;
  if (!blockedBy) return null;
  return `Será ${inflect('enviada', execution)} depois ${phrase('da', execution)} ${executionNumberOf(blockedBy)}, que está com o envio bloqueado.`;
}
