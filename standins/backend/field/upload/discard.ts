/**
 * Handles the upload of an execution that has ended on the server meanwhile: the phone may delete its copy, and the
 * timeline records what was discarded.
 */
import type { DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import type { Caller } from '../../access';
import type { Execution } from '../../data/executions';
import { answerTo, frozenQuestions } from '../../executions/filling/answers';
import { addEvent } from '../../executions/timeline';
import type { Service } from '../../service';
import { cellOf } from '../cells';
import type { Ending } from './outcome';
import type { Treatment } from './receipt';
import { phoneReport } from './report';

/**
 * Stores none of the package's answers or files. It describes them in a report, adds that to the
 * timeline and returns the same disposition and counts for the receipt.
 */
export function discard(
  service: Service,
  caller: Caller,
  execution: Execution,
  request: DbFirstRequest,
  disposition: Ending,
): Treatment {
  const { record } = execution;
  const { answers, media_items = [], snapshot, observacao_final } = request.original_package;
  const cleared = request.intents.filter(({ intent }) => intent.operation === 'CLEAR');
  // The set counts each question once: answers to q1 and q2 together with a clearing of q2 give 2
  // discarded, not 3.
  const questionIds = new Set([
    ...answers.map(({ pergunta_id }) => pergunta_id),
    ...cleared.map(({ question_id }) => question_id),
  ]);
  const isDeleted = disposition === 'DISCARDED_DELETED';
  const told = {
    disposition,
    finalization: {
      outcome: 'NOT_FINALIZED' as const,
      performed: false,
      reason: isDeleted ? 'EXECUTION_DELETED' : 'EXECUTION_TERMINAL',
    },
    counts: { applied: 0, discarded: questionIds.size, equivalent: 0, kept_database: 0 },
  };
  // Requests of other versions get undefined instead of zeros, so a missing count can be told from
  // a count of nothing.
  const mediaCounts =
    request.version === 2 ? { applied: 0, discarded: media_items.length, kept_database: 0 } : undefined;

  // the phone's own form, as the execution may have another one by now
  const questions = frozenQuestions(snapshot);
  const decision = isDeleted ? ('DISCARD_DELETED' as const) : ('DISCARD_TERMINAL' as const);
  // A question that was only cleared has no entry here, so its mobile cell is made from undefined.
  const given = new Map(answers.map((answer) => [answer.pergunta_id, answer]));
  // Starting from the form's questions puts the rows in the order of the form. An answer to a
  // question that the form lacks gets no row, yet is still included in the discarded count.
  const answerRows = questions
    .filter(({ id }) => questionIds.has(id))
    .map((question) => ({
      question,
      decision,
      server: cellOf(question, answerTo(record, question.id)),
      mobile: cellOf(question, given.get(question.id)),
    }));
  const mediaRows = media_items.flatMap((item) =>
    questions.filter(({ id }) => id === item.question_id).map((question) => ({ item, question, decision })),
  );
  const report = phoneReport(told, mediaCounts, answerRows, mediaRows);
  const event = addEvent(service, execution, caller, 'MOBILE_PACOTE_TRATADO', report);
  const server = record.observacao_final;
  // An undefined observation was not mentioned by the phone and gives null. An explicit null was
  // sent as an empty text and is reported as NOT_APPLIED.
  return {
    ...told,
    mediaCounts,
    observation:
      observacao_final === undefined ? null : { decision: 'NOT_APPLIED', server, mobile: observacao_final },
    log_event_id: event.id,
    processed_at: service.clock.timestamp(),
  };
}
