/**
 * Opens an execution from the server, or from the phone if the server doesn't respond. After opening it from the
 * server, prepares it in the background, so that the worker can go on if the connection is lost.
 */
import { START2_ENABLED } from '../../boot/buildSettings';
import { type OfflineProtocol, offlineProtocolFor } from '../../form/offlineEligibility';
import type { ExecutionStructure } from '../../form/records/executionRecords';
import { type AnswerPreparation, answerPreparation } from '../../form/records/fillingRecords';
import type { FormQuestion } from '../../form/records/formRecords';
import { sameJsonContent } from '../../text/data/canonicalJson';
import { CodedError } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import { parse } from '../../text/data/schema';
import type { OfferedPreparation } from '../outbox/outboxStorage';
import { allQuestions } from '../outbox/runnerStructures';
import { isExecutionNotFoundError } from '../refusals';
import { type OfflineAvailability, offlineUnavailableReason } from './unavailableReason';

export interface RunnerStructureLoader {
  id: string;
  onAvailability?(availability: OfflineAvailability): void;
  getOnline(): Promise<ExecutionStructure>;
  /** Missing if the phone can't store executions. */
  local?: {
    read(): Promise<ExecutionStructure>;
    /**
     * Waits until no other preparation is running, as each sends one request per question. Returns false if a newer
     * preparation has replaced this one.
     */
    mayBegin?(): Promise<boolean>;
    /** Whether the phone already has the same answers as the server: then no question needs a request. */
    holds?(structure: ExecutionStructure): Promise<boolean>;
    cache(
      structure: ExecutionStructure,
      preparations: OfferedPreparation[],
      requestedAt: string,
    ): Promise<void>;
    block(): Promise<void>;
    verify(): Promise<void>;
    /** Requests the preparation of one question. The response isn't validated yet. */
    prepare(questionId: string, protocol: OfflineProtocol, pendingStart: boolean): Promise<unknown>;
  };
  allowPendingPreparation?: boolean;
}

const createUnavailableStatus = (reason: string): OfflineAvailability => ({ state: 'unavailable', reason });

export async function openExecutionFromServer(loader: RunnerStructureLoader): Promise<ExecutionStructure> {
  const { local, onAvailability } = loader;
  let structure: ExecutionStructure;
  try {
    structure = await loader.getOnline();
  } catch (failure) {
    // an execution that the worker may no longer see must not be opened from the phone either
    if (local && isExecutionNotFoundError(failure)) await local.block().catch(() => {});
    throw failure;
  }
  if (structure.execution.status === 'PENDENTE' && local) {
    local.verify().then(
      () => onAvailability?.({ state: 'ready' }),
      (failure) =>
        onAvailability?.(
          START2_ENABLED && '_start2' in structure.execution
            ? offlineUnavailableReason(failure)
            : createUnavailableStatus('Prepare esta execução em Meu Trabalho antes de sair da internet.'),
        ),
    );
  } else {
    prepareExecutionForOfflineAnswers(loader, structure).catch((failure) =>
      onAvailability?.(offlineUnavailableReason(failure)),
    );
  }
  return structure;
}

export async function openExecutionFromPhone({
  local,
  onAvailability,
}: Pick<RunnerStructureLoader, 'local' | 'onAvailability'>): Promise<ExecutionStructure> {
  if (!local) throw new CodedError('OFFLINE_AUTHORIZATION_UNAVAILABLE');
  const structure = await local.read();
  try {
    await local.verify();
    onAvailability?.({ state: 'ready' });
  } catch (failure) {
    // only an execution that was begun opens despite the failure, as its answers can at least be read
    if (structure.execution.status === 'PENDENTE') throw failure;
    onAvailability?.(offlineUnavailableReason(failure));
  }
  return structure;
}

export async function prepareExecutionForOfflineAnswers(
  loader: RunnerStructureLoader,
  structure: ExecutionStructure,
): Promise<void> {
  const { local, onAvailability = () => {}, allowPendingPreparation = false } = loader;
  const { status } = structure.execution;
  const pendingStart = status === 'PENDENTE' && allowPendingPreparation;
  if (!local) {
    onAvailability(createUnavailableStatus('A autorização offline não está disponível neste contexto.'));
    return;
  }
  if (status !== 'EM_ANDAMENTO' && !pendingStart) {
    const reason =
      status === 'PENDENTE'
        ? 'Salve a primeira resposta com internet para iniciar a execução e habilitar a preparação offline.'
        : 'A preparação offline exige uma execução em andamento.';
    onAvailability(createUnavailableStatus(reason));
    return;
  }
  const protocol = offlineProtocolFor(structure);
  if (!protocol) {
    onAvailability(offlineUnavailableReason(new CodedError('OFFLINE_QUESTION_UNSUPPORTED')));
    return;
  }
  if ((await local.mayBegin?.()) === false) return;
  onAvailability({ state: 'preparing' });
  if (!(await local.holds?.(structure))) {
    const askedAt = new Date().toISOString();
    const accepted = await requestQuestionPreparations(local, structure, protocol, pendingStart);
    await local.cache(
      replaceAnswersFromPreparations(structure, accepted, protocol),
      toOutboxPreparations(accepted, protocol, pendingStart),
      askedAt,
    );
  }
  await local.verify();
  onAvailability({ state: 'ready' });
}

async function requestQuestionPreparations(
  local: NonNullable<RunnerStructureLoader['local']>,
  structure: ExecutionStructure,
  protocol: OfflineProtocol,
  pendingStart: boolean,
): Promise<AnswerPreparation[]> {
  const { id, formulario_snapshot: form } = structure.execution;
  const isValidPreparation = (received: AnswerPreparation, question: FormQuestion) =>
    received.protocol === protocol &&
    received.pending_start === pendingStart &&
    received.execution_id === id &&
    received.question_id === question.id &&
    isSha256Hex(received.base_revision) &&
    (protocol === 1 ||
      (received.answer_type === question.tipo_pergunta_codigo &&
        sameJsonContent(received.formulario_snapshot, form)));

  const questions = allQuestions(structure);
  let lastFailure: unknown;
  const preparations = await Promise.all(
    questions.map(async (question) => {
      try {
        const preparation = parse(
          answerPreparation,
          await local.prepare(question.id, protocol, pendingStart),
        );
        if (!preparation || !isValidPreparation(preparation, question)) return [];
        // each response repeats the whole form, and all answers: hundreds of copies would fill the phone's memory
        return [{ ...preparation, formulario_snapshot: null, ...(protocol === 2 && { respostas: [] }) }];
      } catch (failure) {
        lastFailure = failure;
        return [];
      }
    }),
  );
  const accepted = preparations.flat();
  const isEnough = accepted.length > 0 && (protocol === 1 || accepted.length === questions.length);
  if (!isEnough) throw lastFailure ?? new CodedError('OFFLINE_PREPARATION_MISSING');
  return accepted;
}

/** Replaces the answers by those that the server sent with the revisions. */
function replaceAnswersFromPreparations(
  { execution, sections }: ExecutionStructure,
  accepted: readonly AnswerPreparation[],
  protocol: OfflineProtocol,
): ExecutionStructure {
  const respostas =
    protocol === 2 ? accepted.flatMap(({ answer }) => answer ?? []) : (accepted.at(-1)?.respostas ?? []);
  return { sections, execution: { ...execution, respostas } };
}

function toOutboxPreparations(
  accepted: readonly AnswerPreparation[],
  protocol: OfflineProtocol,
  pendingStart: boolean,
): OfferedPreparation[] {
  const revision = accepted.at(-1)?.base_revision;
  return accepted
    .filter(({ base_revision }) => protocol === 2 || base_revision === revision)
    .map(({ question_id, answer_type, base_revision, answer }) => ({
      ...(protocol === 2 && { protocol, answerType: answer_type }),
      questionId: question_id,
      baseRevision: base_revision,
      responseId: answer?.id ?? null,
      ...(pendingStart && { pendingStart }),
    }));
}
