/**
 * Converts an execution on this phone to the format in which screens get executions from the server, with marks for its
 * local state. Once the server has processed it, the answers come from the server's receipt.
 */
import { createLocalAnswerId } from '../../../form/filling/localAnswerIds';
import { activeSectionsAndQuestions } from '../../../form/formItems';
import { isAcceptedByServer, type LocalFirstState } from '../../../form/localFirstState';
import { hasCapturedCoordinates } from '../../../form/positions/geolocation';
import type {
  AnswerPayload,
  ExecutionRecord,
  ExecutionStatus,
  ExecutionStructure,
  GeolocationCapture,
} from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { DbFirstReceipt, OfflineBinding } from '../../../form/records/uploadRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import type { OutboxOperationState } from '../../outbox/outboxRecords';
import type { LocalExecutionProgress } from '../../routine/localProgress';
import type { HeadRecord } from '../records/head';
import type { LocalRecords } from '../store/reading';
import { isDiscardedByServer } from '../upload/dispositions';
import { cellToAnswerPayload } from '../values/cells';

export interface LocalAnswer extends AnswerPayload {
  id: string;
  /** State in the outbox. Answers of the `phone` strategy are PENDING until the server has accepted the execution. */
  _outbox_state?: OutboxOperationState;
}

export interface LocalExecutionView {
  progress: LocalExecutionProgress;
  answers: LocalAnswer[];
  pendingAnswers: LocalAnswer[];
}

/** Members that begin with an underscore tell screens that this is the phone's copy, and in which state it is. */
export interface LocalExecution extends Omit<ExecutionRecord, 'respostas'> {
  respostas: LocalAnswer[];
  _localfirst: true;
  _localfirst_state: LocalFirstState;
  _localfirst_started: boolean;
  _localfirst_error?: string;
  _illustrations_ready?: boolean;
  /** The score comes from the server and wasn't computed on the phone. */
  _score_source?: 'BACKEND';
  _db_first_discarded?: boolean;
  _db_first_deleted?: boolean;
  /** The server has processed the execution, but its receipt doesn't contain the answers. */
  _db_first_unavailable?: boolean;
  _db_first_receipt?: DbFirstReceipt;
  /** The worker's answers, if the server discarded them because the execution had already ended. */
  _local_preserved_answers?: LocalAnswer[];
  /** The worker's final observation in that case. */
  _local_preserved_observation?: string | null;
}

export interface DisplayedExecution {
  binding: OfflineBinding;
  records: LocalRecords;
  structure: Omit<ExecutionStructure, 'execution'> & { execution: LocalExecution };
  localView: LocalExecutionView;
}

export function buildDisplayedExecution(records: LocalRecords): DisplayedExecution {
  const { head, prepared, dbFirstReceipt } = records;
  const { binding } = head;
  const sections = activeSectionsAndQuestions(prepared.structure.sections);
  const execution = withLocalPositionsAndObservation(prepared.structure.execution, head);
  const count = sections.reduce((total, section) => total + section.questions.length, 0);
  const isValid =
    sameJsonContent(execution.formulario_snapshot, prepared.plan.snapshot) &&
    execution.id === binding.executionId &&
    count === prepared.plan.questions.length;
  if (!isValid) throwCoded('LOCALFIRST_STRUCTURE_INVALID');

  const shown = dbFirstReceipt
    ? buildExecutionFromReceipt(records, execution, dbFirstReceipt)
    : buildExecutionFromLocalAnswers(records, execution);
  return {
    binding,
    records,
    structure: { execution: shown.execution, sections },
    localView: shown.localView,
  };
}

/** Progress in the format of lists and screens, with the server's status once it is known. */
export const toLocalExecutionProgress = (
  { state, started }: Pick<HeadRecord, 'state' | 'started'>,
  serverStatus?: ExecutionStatus,
): LocalExecutionProgress => ({
  started,
  confirmedStart: state === 'CONFIRMADA_SERVIDOR',
  pendingAnswers: !isAcceptedByServer({ state }),
  conflict: state === 'CONFLITO',
  localFirstState: state,
  ...(serverStatus && { localFirstServerStatus: serverStatus }),
});

type DisplayedContent = Pick<DisplayedExecution, 'localView'> & { execution: LocalExecution };

/** Adds the positions and the final observation that were recorded on the phone. */
function withLocalPositionsAndObservation(execution: ExecutionRecord, head: HeadRecord): ExecutionRecord {
  const { geolocalizacao_inicio: start, geolocalizacao_fim: finish } = head;
  return {
    ...execution,
    ...(start && {
      geolocalizacao_inicio: start,
      ...(hasNewCoordinates(start, execution.latitude_inicio) && {
        latitude_inicio: start.latitude,
        longitude_inicio: start.longitude,
      }),
    }),
    ...(finish && {
      geolocalizacao_fim: finish,
      ...(hasNewCoordinates(finish, execution.latitude_fim) && {
        latitude_fim: finish.latitude,
        longitude_fim: finish.longitude,
      }),
    }),
    ...(head.observacao_final !== undefined && { observacao_final: head.observacao_final }),
  };
}

const hasNewCoordinates = (capture: GeolocationCapture, known: number | null | undefined) =>
  hasCapturedCoordinates(capture) && known == null;

function buildExecutionFromLocalAnswers(records: LocalRecords, execution: ExecutionRecord): DisplayedContent {
  const { head, prepared, confirmation } = records;
  const shownAnswers = listLocalAnswers(records);
  const hasBegun = head.started || prepared.structure.execution.status === 'EM_ANDAMENTO';
  const status = confirmation?.execution_status ?? (hasBegun ? 'EM_ANDAMENTO' : 'PENDENTE');
  return {
    execution: {
      ...withLocalAnswersAndState(head, execution, status, shownAnswers),
      ...(confirmation && serverScoreOf(confirmation)),
    },
    localView: {
      progress: toLocalExecutionProgress(head, confirmation?.execution_status),
      answers: shownAnswers,
      pendingAnswers: confirmation ? [] : [...shownAnswers, ...listMediaOnlyAnswers(records, shownAnswers)],
    },
  };
}

/**
 * Answers get the server's ids once it has confirmed them. After a reconciliation, the merged answers replace the
 * phone's.
 */
function listLocalAnswers({ answers, confirmation }: LocalRecords): LocalAnswer[] {
  const known = new Map(confirmation?.answers.map((answer) => [answer.question_id, answer]));
  return answers.flatMap(({ question, payload: entered }) => {
    const { payload = entered, response_id: responseId = null } = known.get(question.id) ?? {};
    if (!payload) return [];
    return responseId
      ? { ...payload, pergunta_id: question.id, id: responseId }
      : toPendingAnswer(question, payload);
  });
}

/** Answers to questions that have only photos, signatures or files, and no value. */
function listMediaOnlyAnswers({ prepared, mediaAttachments }: LocalRecords, others: LocalAnswer[]) {
  const attached = new Set(mediaAttachments.map(({ question_id }) => question_id));
  for (const { pergunta_id } of others) attached.delete(pergunta_id);
  return prepared.plan.questions
    .filter(({ id }) => attached.has(id))
    .map((question) => toPendingAnswer(question, { pergunta_id: question.id }));
}

function buildExecutionFromReceipt(
  records: LocalRecords,
  prepared: ExecutionRecord,
  receipt: DbFirstReceipt,
): DisplayedContent {
  const { head, answers } = records;
  const { execution_status: status, disposition } = receipt;
  const taken = listAcceptedAnswers(records, receipt);
  const isDiscarded = isDiscardedByServer(receipt);
  return {
    execution: {
      ...withLocalAnswersAndState(head, prepared, status, taken),
      ...(receipt.observacao_final !== undefined && { observacao_final: receipt.observacao_final }),
      ...serverScoreOf(receipt),
      _db_first_discarded: isDiscarded,
      _db_first_deleted: disposition === 'DISCARDED_DELETED',
      _db_first_unavailable: receipt.projection === null,
      _db_first_receipt: receipt,
      ...(isDiscarded && {
        _local_preserved_answers: answers.flatMap(({ question, payload }) =>
          payload ? [toPendingAnswer(question, payload)] : [],
        ),
        _local_preserved_observation: head.observacao_final ?? null,
      }),
    },
    localView: {
      progress: toLocalExecutionProgress(head, status),
      answers: taken,
      pendingAnswers: [],
    },
  };
}

function serverScoreOf({
  resumo_pontuacao,
  nota_final = null,
}: Pick<DbFirstReceipt, 'resumo_pontuacao' | 'nota_final'>) {
  return (
    resumo_pontuacao && {
      resumo_pontuacao,
      nota_final: nota_final === null ? null : Number(nota_final),
      _score_source: 'BACKEND' as const,
    }
  );
}

function listAcceptedAnswers({ prepared }: LocalRecords, { projection }: DbFirstReceipt): LocalAnswer[] {
  return (projection ?? []).flatMap(({ question_id, response_id, cell }) => {
    const question = prepared.plan.questions.find(({ id }) => id === question_id);
    const payload = question && cellToAnswerPayload(question, cell);
    return payload ? { ...payload, id: response_id ?? createLocalAnswerId(question_id) } : [];
  });
}

function toPendingAnswer({ id }: FormQuestion, payload: AnswerPayload): LocalAnswer {
  return { ...payload, pergunta_id: id, id: createLocalAnswerId(id), _outbox_state: 'PENDING' };
}

function withLocalAnswersAndState(
  head: HeadRecord,
  execution: ExecutionRecord,
  status: ExecutionStatus,
  respostas: LocalAnswer[],
): LocalExecution {
  return {
    ...execution,
    status,
    respostas,
    _localfirst: true,
    _localfirst_state: head.state,
    _localfirst_started: head.started,
    ...(head.error && { _localfirst_error: head.error }),
  };
}
