/**
 * Builds an execution with an offline start as screens expect it from the server, including the answers on the phone.
 */
import { createLocalAnswerId } from '../../../form/filling/localAnswerIds';
import { activeSectionsAndQuestions } from '../../../form/formItems';
import type {
  ExecutionAnswer,
  ExecutionRecord,
  ExecutionStructure,
} from '../../../form/records/executionRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import type { LocalAnswer, LocalExecutionView } from '../../localFirst/runner/displayedExecution';
import { hasSameQuestions } from '../../localFirst/store/preparing/preparationPlan';
import type { StoreTransaction } from '../../localFirst/store/transaction';
import type { OfflineAnswerOperation } from '../../outbox/outboxRecords';
import { findOfflineStartRecords, hasUnsentAnswers } from './readStart';
import {
  assertStart2Envelope,
  type StartQuestionRecord,
  type StartRecords,
  type StartState,
  type StartStructureRecord,
  start2RecordKeys,
} from './startRecords';

/**
 * The literal true lets code tell these executions from others by a single member.
 */
export interface StartedExecution extends ExecutionRecord {
  _start2: true;
  _start2_state: StartState;
}

/**
 * The answers appear in two forms: localView has one for each question as it is displayed,
 * operations has one for each step of sending, so a question can occur there several times.
 */
export interface StartView {
  records: StartRecords;
  structure: ExecutionStructure & { execution: StartedExecution };
  operations: OfflineAnswerOperation[];
  localView: LocalExecutionView;
}

/** Null if the execution wasn't prepared for an offline start. */
export async function readStart2Execution(tx: StoreTransaction): Promise<StartView | null> {
  const records = await findOfflineStartRecords(tx);
  if (!records) return null;
  const { context, preparation } = records;
  const stored = (await tx.get(
    (
      await start2RecordKeys(tx.binding)
    ).structure,
  )) as StartStructureRecord | null;
  // Records without their structure are an error, not null, because null tells callers that
  // nothing was prepared. The return also lets TypeScript rule out null below.
  if (!stored) return throwCoded('START2_RUNNER_MISSING');
  assertStart2Envelope(stored, 'tovalin.start2.runner', context.binding, context.generation);
  const { execution, sections } = stored.structure;
  // The structure is stored apart from the preparation. It is used only if the execution, the
  // form's snapshot and the questions all agree; otherwise answers could be shown under questions
  // they weren't given to.
  const isSame =
    execution.id === context.binding.executionId &&
    sameJsonContent(execution.formulario_snapshot, preparation.snapshot) &&
    hasSameQuestions(sections, preparation.questions);
  if (!isSame) throwCoded('START2_RUNNER_SNAPSHOT_MISMATCH');

  // Built once for both the execution's respostas and the returned localView, so that the two
  // can't differ.
  const localView = buildStart2LocalView(records);
  // Stays null until there is a starting answer with a receipt from the phone.
  const { started_at = null } = context.first?.offline_receipt ?? {};
  // The members after the spread replace those stored at preparation, which know nothing of the
  // start or of the answers.
  return {
    records,
    structure: {
      execution: {
        ...execution,
        status: context.official_status,
        iniciado_em: started_at,
        // answers on the phone lack members that the server adds, but that the runner doesn't need
        respostas: localView.answers as ExecutionAnswer[],
        _start2: true,
        _start2_state: context.state,
      },
      sections: activeSectionsAndQuestions(sections),
    },
    operations: listAnswerOperations(records),
    localView,
  };
}

export function buildStart2LocalView(records: StartRecords): LocalExecutionView {
  const { context, questions } = records;
  const { first, receipt, state } = context;
  // Questions with neither a local nor a confirmed answer give null and are left out.
  const shown = questions.flatMap((question) => buildDisplayedAnswer(records, question) ?? []);
  // After an offline start that hasn't been sent, started is true, confirmedStart false and
  // pendingAnswers true. The starting answer is checked separately, as it is kept in the context
  // and not among its question's operations.
  return {
    progress: {
      started: first !== null,
      confirmedStart: receipt !== null,
      pendingAnswers: questions.some(hasUnsentAnswers) || (first !== null && first.state !== 'CONFIRMED'),
      conflict: state === 'CONFLICT',
    },
    answers: shown,
    pendingAnswers: shown.filter((answer) => answer._outbox_state),
  };
}

/**
 * Picks the latest content of a question: its draft, then the next_draft or payload of the last
 * unconfirmed operation, then the confirmed answer. With operations CONFIRMED and PENDING and no
 * draft, the payload of the pending one is shown.
 */
function buildDisplayedAnswer({ context }: StartRecords, question: StartQuestionRecord): LocalAnswer | null {
  const { question_id, draft, operations, confirmed, response_id } = question;
  const { first, receipt, state } = context;
  // The starting answer stands in only for its own question, and only until the receipt arrives.
  const starting = !receipt && first?.question_id === question_id ? first : undefined;
  const waiting = operations.findLast((operation) => operation.state !== 'CONFIRMED') ?? starting;
  const local = draft ?? waiting?.next_draft ?? waiting?.payload;
  // Returned without an added _outbox_state, by which buildStart2LocalView tells answers that
  // still have to be sent.
  if (!local) return confirmed;
  // Local members win over confirmed ones. Without a response_id the answer gets a local id made
  // from its question.
  return {
    ...confirmed,
    ...local,
    id: response_id ?? createLocalAnswerId(question_id),
    pergunta_id: question_id,
    _outbox_state: state === 'CONFLICT' ? 'CONFLICT' : 'PENDING',
  };
}

/** Includes drafts, so that the worker sees all answers that still have to be sent. */
function listAnswerOperations({ context, preparation, questions }: StartRecords): OfflineAnswerOperation[] {
  const drafts = questions.flatMap(({ question_id, draft, response_id }): OfflineAnswerOperation[] => {
    if (!draft) return [];
    const question = preparation.questions.find(({ id }) => id === question_id);
    // Made for display and counting, not stored. A draft for question q7 that has no response_id
    // becomes the POST `draft:q7`; with one it becomes a PUT.
    return [
      {
        protocol: 2,
        answer_type: question?.tipo_pergunta_codigo,
        operation_id: `draft:${question_id}`,
        execution_id: context.binding.executionId,
        question_id,
        response_id,
        method: response_id ? 'PUT' : 'POST',
        payload: draft,
        state: 'PENDING',
        base_revision: '',
        created_at: '',
        updated_at: '',
      },
    ];
  });
  // The starting answer comes first and drafts come last. A question with a pending operation and
  // a draft gives two entries, and the totals of a sync count both.
  const all = [...(context.first ? [context.first] : []), ...questions.flatMap((each) => each.operations)];
  // An execution's conflict extends to all its unconfirmed answers. They are changed in copies, so
  // the records that readStart2Execution also returns keep their states.
  return [...all, ...drafts].map((operation) =>
    context.state === 'CONFLICT' && operation.state !== 'CONFIRMED'
      ? { ...operation, state: 'CONFLICT' }
      : operation,
  );
}
