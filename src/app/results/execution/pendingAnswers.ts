import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { ReportAnswer } from '../answers/reportContent';

/**
 * Replaces the server's answers with newer ones that this phone hasn't sent yet. The server's ids stay, as photos refer
 * to them. Answers with `files` that still have to be uploaded are marked as pending.
 */
export function mergePendingAnswers(
  stored: readonly ReportAnswer[],
  pending: readonly (AnswerPayload & { id: string })[] = [],
  files: readonly Pick<EvidenceQueueItem, 'question'>[] = [],
): ReportAnswer[] {
  const pendingByQuestion = new Map(pending.map((answer) => [answer.pergunta_id, answer]));
  const shown = stored.map((answer) => {
    const newer = pendingByQuestion.get(answer.pergunta_id);
    pendingByQuestion.delete(answer.pergunta_id);
    return newer ? { ...newer, id: answer.id } : answer;
  });
  return [...shown, ...pendingByQuestion.values()].map((answer) =>
    files.some(({ question }) => question === answer.pergunta_id)
      ? { ...answer, _outbox_state: 'PENDING' }
      : answer,
  );
}
