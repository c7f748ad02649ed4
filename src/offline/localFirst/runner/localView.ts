/**
 * An execution of this phone as the screens know one from the server: the same structure and the same answers, with
 * marks that say where they come from. Once the server has processed it, its receipt tells what counts.
 */
import { localAnswerId } from '../../../form/filling/localAnswerIds';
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
import { isThrownAway } from '../upload/dispositions';
import { cellToAnswerPayload } from '../values/cells';

export interface LocalAnswer extends AnswerPayload {
  /**
   * The server's response id where it has given one, otherwise an id computed from the question id
   * alone.
   */
  id: string;
  /** Still waits for the server, or was refused by it. */
  _outbox_state?: OutboxOperationState;
}

export interface LocalExecutionView {
  progress: LocalExecutionProgress;
  /**
   * The same array as `respostas` of the execution. Questions answered only by a photo or a
   * signature are missing here.
   */
  answers: LocalAnswer[];
  /**
   * Empty once the records hold a confirmation or a receipt. Until then it has the entries of
   * `answers` plus those for questions that only have media.
   */
  pendingAnswers: LocalAnswer[];
}

/** The marks tell screens that an execution is the phone's own copy, and what has become of it. */
export interface LocalExecution extends Omit<ExecutionRecord, 'respostas'> {
  respostas: LocalAnswer[];
  _localfirst: true;
  _localfirst_state: LocalFirstState;
  /**
   * Taken from the phone's record alone, so it can be false while the status is EM_ANDAMENTO
   * because the server already knew the execution as begun.
   */
  _localfirst_started: boolean;
  _localfirst_error?: string;
  _illustrations_ready?: boolean;
  /** The score is the server's, not one that the phone computed. */
  _score_source?: 'BACKEND';
  /**
   * Set to true or false only if there is a receipt. Without one the mark is absent, not false.
   */
  _db_first_discarded?: boolean;
  _db_first_deleted?: boolean;
  /** The server has it but didn't say which answers it holds. */
  _db_first_unavailable?: boolean;
  _db_first_receipt?: DbFirstReceipt;
  /** What the worker had entered before the execution ended without it. */
  _local_preserved_answers?: LocalAnswer[];
}

export interface LocalView {
  binding: OfflineBinding;
  records: LocalRecords;
  structure: Omit<ExecutionStructure, 'execution'> & { execution: LocalExecution };
  localView: LocalExecutionView;
}

/**
 * Builds the view from the records alone, without storing anything. The structure is checked
 * first, then a receipt decides which of the two views is used. If there is a receipt, a
 * confirmation in the same records is not consulted.
 */
export function buildLocalView(records: LocalRecords): LocalView {
  const { head, prepared, dbFirstReceipt } = records;
  const { binding } = head;
  const sections = activeSectionsAndQuestions(prepared.structure.sections);
  const execution = withLocalContent(prepared.structure.execution, head);
  const count = sections.reduce((total, section) => total + section.questions.length, 0);
  // Answers are looked up in the plan while screens draw the sections, so both must belong to the
  // same form. Sections with 3 and 4 active questions give a count of 7, and a plan with 8
  // questions is refused.
  const isSound =
    sameJsonContent(execution.formulario_snapshot, prepared.plan.snapshot) &&
    execution.id === binding.executionId &&
    count === prepared.plan.questions.length;
  if (!isSound) throwCoded('LOCALFIRST_STRUCTURE_INVALID');

  const shown = dbFirstReceipt
    ? viewOfProcessed(records, execution, dbFirstReceipt)
    : viewOfLocal(records, execution);
  return {
    binding,
    records,
    structure: { execution: shown.execution, sections },
    localView: shown.localView,
  };
}

/** As lists and screens ask for it; with the status that the server gave the execution, once it has. */
export const localProgress = (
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

/**
 * What differs between the two views. The sections, binding and records are the same for both, so
 * `buildLocalView` adds them itself.
 */
type Shown = Pick<LocalView, 'localView'> & { execution: LocalExecution };

/** What the worker did to the execution itself, laid over what the server knew of it. */
function withLocalContent(execution: ExecutionRecord, head: HeadRecord): ExecutionRecord {
  const { geolocalizacao_inicio: start, geolocalizacao_fim: finish } = head;
  // The spreads come after the server's fields and therefore win. A missing position leaves the
  // server's fields alone. A final observation of null is laid over the server's text as well;
  // only undefined keeps that text.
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

/**
 * Coordinates that the server already has are kept, and only the latitude is tested for both. The
 * loose comparison matches null and undefined but not 0, so a known latitude on the equator isn't
 * overwritten.
 */
const hasNewCoordinates = (capture: GeolocationCapture, known: number | null | undefined) =>
  hasCapturedCoordinates(capture) && known == null;

function viewOfLocal(records: LocalRecords, execution: ExecutionRecord): Shown {
  const { head, prepared, confirmation } = records;
  const shownAnswers = localAnswers(records);
  const hasBegun = head.started || prepared.structure.execution.status === 'EM_ANDAMENTO';
  // A status from the confirmation wins. Otherwise the execution counts as begun if either the
  // phone or the server's prepared copy says so.
  const status = confirmation?.execution_status ?? (hasBegun ? 'EM_ANDAMENTO' : 'PENDENTE');
  return {
    execution: {
      ...markedExecution(head, execution, status, shownAnswers),
      ...(confirmation && scoreOf(confirmation)),
    },
    localView: {
      progress: localProgress(head, confirmation?.execution_status),
      answers: shownAnswers,
      pendingAnswers: confirmation ? [] : [...shownAnswers, ...answersOfMediaAlone(records, shownAnswers)],
    },
  };
}

/** Those of the phone, under the ids that the server has given them; after a reconciliation, its result. */
function localAnswers({ answers, confirmation }: LocalRecords): LocalAnswer[] {
  // Without a confirmation the map is empty, and the lookups below fall back to what was entered.
  const known = new Map(confirmation?.answers.map((answer) => [answer.question_id, answer]));
  return answers.flatMap(({ question, payload: entered }) => {
    // The default applies only if the payload is undefined: a null payload in the confirmation
    // isn't replaced by the entered one, and the question is then left out.
    const { payload = entered, response_id: responseId = null } = known.get(question.id) ?? {};
    if (!payload) return [];
    return responseId
      ? { ...payload, pergunta_id: question.id, id: responseId }
      : pendingAnswer(question, payload);
  });
}

/** A photo or a signature answers its question without a value. */
function answersOfMediaAlone({ prepared, mediaAttachments }: LocalRecords, others: LocalAnswer[]) {
  // Several photos of one question count once. With media on questions A, A and B and an answer
  // for B, only A is left and gets one entry.
  const attached = new Set(mediaAttachments.map(({ question_id }) => question_id));
  for (const { pergunta_id } of others) attached.delete(pergunta_id);
  return prepared.plan.questions
    .filter(({ id }) => attached.has(id))
    .map((question) => pendingAnswer(question, { pergunta_id: question.id }));
}

/**
 * What was entered on the phone is no longer shown as the answers here. It is passed on
 * separately, and only if the execution was discarded. A null projection and an empty one both
 * show no answers, but only null marks the execution as unavailable.
 */
function viewOfProcessed(records: LocalRecords, prepared: ExecutionRecord, receipt: DbFirstReceipt): Shown {
  const { head, answers } = records;
  const { execution_status: status, disposition } = receipt;
  const taken = acceptedAnswers(records, receipt);
  const isDiscarded = isThrownAway(receipt);
  return {
    execution: {
      ...markedExecution(head, prepared, status, taken),
      ...(receipt.observacao_final !== undefined && { observacao_final: receipt.observacao_final }),
      ...scoreOf(receipt),
      _db_first_discarded: isDiscarded,
      _db_first_deleted: disposition === 'DISCARDED_DELETED',
      _db_first_unavailable: receipt.projection === null,
      _db_first_receipt: receipt,
      ...(isDiscarded && {
        _local_preserved_answers: answers.flatMap(({ question, payload }) =>
          payload ? [pendingAnswer(question, payload)] : [],
        ),
      }),
    },
    localView: {
      progress: localProgress(head, status),
      answers: taken,
      pendingAnswers: [],
    },
  };
}

function scoreOf({
  resumo_pontuacao,
  nota_final = null,
}: Pick<DbFirstReceipt, 'resumo_pontuacao' | 'nota_final'>) {
  // Without a score summary the spread adds nothing, so the execution keeps the score fields it
  // had. The grade may come as text: "8.5" becomes 8.5. Null is tested first because Number(null)
  // is 0, which would turn a missing grade into a zero.
  return (
    resumo_pontuacao && {
      resumo_pontuacao,
      nota_final: nota_final === null ? null : Number(nota_final),
      _score_source: 'BACKEND' as const,
    }
  );
}

function acceptedAnswers({ prepared }: LocalRecords, { projection }: DbFirstReceipt): LocalAnswer[] {
  return (projection ?? []).flatMap(({ question_id, response_id, cell }) => {
    // An entry whose question isn't in the plan, or whose cell yields no payload, is left out
    // instead of failing the whole view.
    const question = prepared.plan.questions.find(({ id }) => id === question_id);
    const payload = question && cellToAnswerPayload(question, cell);
    return payload ? { ...payload, id: response_id ?? localAnswerId(question_id) } : [];
  });
}

function pendingAnswer({ id }: FormQuestion, payload: AnswerPayload): LocalAnswer {
  // The id is set after the payload is spread, so the question it is filed under decides, not what
  // the payload says.
  return { ...payload, pergunta_id: id, id: localAnswerId(id), _outbox_state: 'PENDING' };
}

function markedExecution(
  head: HeadRecord,
  execution: ExecutionRecord,
  status: ExecutionStatus,
  respostas: LocalAnswer[],
): LocalExecution {
  // Status and answers follow the spread so that they replace those of the prepared execution.
  // Callers spread their own fields after this result, so theirs win in turn.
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
