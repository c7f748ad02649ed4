/**
 * Handles the upload of an execution that has ended on the server meanwhile: the phone may delete its copy, and the
 * timeline records what was discarded.
 */
import type { DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import type { Caller } from '../../access';
import type { Execution } from '../../data/executions';
import { findAnswer, listQuestions } from '../../executions/filling/answers';
import { addTimelineEvent } from '../../executions/timeline';
import type { Service } from '../../service';
import { toAnswerCell } from '../cells';
import type { DiscardDisposition } from './acceptance';
import type { ProcessingResult } from './receipt';
import { buildUploadReport } from './report';

/**
 * processUpload calls this only for a finish without draft_sync on a deleted, finalized or
 * cancelled execution. The result becomes a stored receipt, so a repetition of the same request is
 * answered from there and adds no second timeline event.
 */
export function discardUpload(
  service: Service,
  caller: Caller,
  execution: Execution,
  request: DbFirstRequest,
  disposition: DiscardDisposition,
): ProcessingResult {
  const { record } = execution;
  const { answers, media_items = [], snapshot, observacao_final } = request.original_package;
  // Cleared questions need not appear among the answers, so they are collected separately;
  // otherwise the phone's clearing would be lost without being counted.
  const cleared = request.intents.filter(({ intent }) => intent.operation === 'CLEAR');
  const questionIds = new Set([
    ...answers.map(({ pergunta_id }) => pergunta_id),
    ...cleared.map(({ question_id }) => question_id),
  ]);
  const isDeleted = disposition === 'DISCARDED_DELETED';
  // The report and the returned result both use this object, so the timeline and the receipt can't
  // disagree about what was discarded.
  const told = {
    disposition,
    finalization: {
      outcome: 'NOT_FINALIZED' as const,
      performed: false,
      reason: isDeleted ? 'EXECUTION_DELETED' : 'EXECUTION_TERMINAL',
    },
    counts: { applied: 0, discarded: questionIds.size, equivalent: 0, kept_database: 0 },
  };
  const mediaCounts =
    request.version === 2 ? { applied: 0, discarded: media_items.length, kept_database: 0 } : undefined;

  // the phone's own form, as the execution may have another one by now
  const questions = listQuestions(snapshot);
  const decision = isDeleted ? ('DISCARD_DELETED' as const) : ('DISCARD_TERMINAL' as const);
  const given = new Map(answers.map((answer) => [answer.pergunta_id, answer]));
  // Each row sets the server's present answer beside the phone's, which keeps the discarded value
  // readable on the timeline after the phone has deleted its copy.
  const answerRows = questions
    .filter(({ id }) => questionIds.has(id))
    .map((question) => ({
      question,
      decision,
      server: toAnswerCell(question, findAnswer(record, question.id)),
      mobile: toAnswerCell(question, given.get(question.id)),
    }));
  // A file is paired with its question by id. One whose question isn't in the phone's form
  // produces no row, although mediaCounts still includes it.
  const mediaRows = media_items.flatMap((item) =>
    questions.filter(({ id }) => id === item.question_id).map((question) => ({ item, question, decision })),
  );
  const report = buildUploadReport(told, mediaCounts, answerRows, mediaRows);
  // The event has to exist before the result is built, because its id is returned as log_event_id.
  const event = addTimelineEvent(service, execution, caller, 'MOBILE_PACOTE_TRATADO', report);
  const server = record.observacao_final;
  return {
    ...told,
    mediaCounts,
    observation:
      observacao_final === undefined ? null : { decision: 'NOT_APPLIED', server, mobile: observacao_final },
    log_event_id: event.id,
    processed_at: service.clock.timestamp(),
  };
}
