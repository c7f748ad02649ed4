import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { ReportAnswer } from '../answers/reportContent';

/**
 * What this phone has not sent yet lies over what the server knows. An answer keeps the server's id: its photos are
 * found by that. `files` may wait here by themselves, also in a browser, and are part of an answer all the same.
 */
export function withPendingAnswers(
  stored: readonly ReportAnswer[],
  pending: readonly (AnswerPayload & { id: string })[] = [],
  files: readonly Pick<EvidenceQueueItem, 'question'>[] = [],
): ReportAnswer[] {
  const waiting = new Map(pending.map((answer) => [answer.pergunta_id, answer]));
  const shown = stored.map((answer) => {
    const newer = waiting.get(answer.pergunta_id);
    waiting.delete(answer.pergunta_id);
    return newer ? { ...newer, id: answer.id } : answer;
  });
  return [...shown, ...waiting.values()].map((answer) =>
    files.some(({ question }) => question === answer.pergunta_id)
      ? { ...answer, _outbox_state: 'PENDING' }
      : answer,
  );
}
