import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { ReportAnswer } from '../answers/reportContent';

/**
 * What this phone has not sent yet lies over what the server knows. An answer keeps the server's id: its photos are
 * found by that.
 */
export function withPendingAnswers(
  stored: readonly ReportAnswer[],
  pending: readonly (AnswerPayload & { id: string })[] = [],
): ReportAnswer[] {
  const waiting = new Map(pending.map((answer) => [answer.pergunta_id, answer]));
  const shown = stored.map((answer) => {
    const newer = waiting.get(answer.pergunta_id);
    waiting.delete(answer.pergunta_id);
    return newer ? { ...newer, id: answer.id } : answer;
  });
  return [...shown, ...waiting.values()];
}
