/*
 * Merges refused answers and refused files into one queue entry per execution. The ids from both
 * lists are joined without repeats, then each id is looked up in both lists again, so an entry can
 * combine two reasons.
 */
import type { WaitingEvidence } from '../../../../offline/evidence/waitingEvidence';
import type { RefusedAnswers } from '../../../../offline/outbox/refusedAnswers';
import type { LocalQueueEntry } from './routineRows';

/** Builds a send queue entry for each execution with refused answers or photos, if its answers are sent one by one. */
export function buildRefusedQueueEntries(
  answers: readonly RefusedAnswers[],
  evidence: readonly WaitingEvidence[],
): LocalQueueEntry[] {
  const refusedFiles = evidence.filter(({ refusal }) => refusal);
  // A Set keeps the first position of each id: answers for a and b with files for b and c give a,
  // b, c.
  const ids = [...answers.map(({ id }) => id), ...refusedFiles.map(({ executionId }) => executionId)];
  return [...new Set(ids)].map((id) =>
    buildRefusedQueueEntry(
      id,
      answers.find((entry) => entry.id === id),
      refusedFiles.find(({ executionId }) => executionId === id),
    ),
  );
}

function buildRefusedQueueEntry(
  id: string,
  answers?: RefusedAnswers,
  files?: WaitingEvidence,
): LocalQueueEntry {
  // Either source may be missing. If both give the same sentence, it appears once.
  const sentences = [answers?.sentence, files?.refusal?.sentence].filter(Boolean);
  const unknown = { numero_execucao: id, formulario_nome: '', alvo_nome: '' };
  // One source that is over is enough to make the whole entry unwanted.
  const isOver = answers?.isOver || files?.refusal?.isOver;
  return {
    id,
    saveStrategy: 'server',
    workItem: null,
    execution: { id, ...(files?.items[0]?.executionNames ?? answers?.execution ?? unknown) },
    refusal: [...new Set(sentences)].join('\n'),
    ...(files && { hasRefusedFiles: true }),
    ...(isOver ? { state: 'CONFLITO', isUnwanted: true } : { state: 'ERRO_RECUPERAVEL', isStillOpen: true }),
  };
}
