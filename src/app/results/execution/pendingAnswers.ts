import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { ReportAnswer } from '../answers/reportContent';

/**
 * Merges answers that this phone has still to send into the server's. They keep the server's id, as photos refer to it.
 * `files` still to upload, also in a browser, mark their answer as pending.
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
