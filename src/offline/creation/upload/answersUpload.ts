/**
 * Sends the answers of one created execution one by one, so that a refused answer doesn't block the others. Refused
 * answers are kept and shown to the worker.
 */
import type { AnswerPayload, ExecutionAnswer, ExecutionRecord } from '../../../form/records/executionRecords';
import { getLastingRefusal, RefusalBackoff } from '../../refusals';
import type { CreatedExecutionState, OfflineCreatedExecution } from '../creationRecords';
import type { CreationRequests } from '../creationRequests';
import type { CreationVault } from '../creationVault';
import { storeAnswerUploadResults, type UntitledRefusal } from './answerResults';
import {
  canExecutionTakeAnswer,
  withoutDisallowedRemark,
  wouldServerDropAnswerValue,
} from './frozenFormChecks';
import { listOutgoingAnswers, type OutgoingAnswer } from './sentWork';

interface AnswerUploadContext {
  entry: OfflineCreatedExecution;
  callServerAsWorker<Result>(request: (server: CreationRequests) => Promise<Result>): Promise<Result>;
  withVault<Result>(work: (vault: CreationVault) => Promise<Result>): Promise<Result>;
}

const OTHER_QUESTION = 'A pergunta mudou no servidor e pede outro tipo de resposta.';
const NO_REMARK = 'O servidor não aceita mais a observação desta pergunta.';

/** Returns the first refusal that may be temporary, as the finish must wait for it; null if there is none. */
export async function sendAnswers(
  upload: AnswerUploadContext,
  execution: ExecutionRecord,
  state: CreatedExecutionState,
): Promise<unknown> {
  const { localId, refusedAnswers = [] } = upload.entry;
  const known = await upload.callServerAsWorker((server) => server.answers(execution.id));
  const serverAnswers = new Map(known.map((answer) => [answer.pergunta_id, answer]));
  const refused = new Map<string, UntitledRefusal>(
    refusedAnswers.map((answer) => [answer.questionId, answer]),
  );
  const settled: Record<string, string> = {};
  let temporaryRefusal: unknown = null;
  const backoff = new RefusalBackoff(Date.now);
  const refusedBefore = refusedAnswers.map(({ questionId, digest }) => `${questionId} ${digest}`);
  /** New answers get -1, so they sort first. */
  const retryOrderOf = ({ payload, digest }: OutgoingAnswer) =>
    refusedBefore.indexOf(`${payload.pergunta_id} ${digest}`);
  const outgoing = await listOutgoingAnswers(state);
  try {
    for (const answer of outgoing.sort((one, other) => retryOrderOf(one) - retryOrderOf(other))) {
      const { payload, digest, isSent } = answer;
      const { pergunta_id: questionId } = payload;
      const present = serverAnswers.get(questionId);
      const isRefusedForGood = refused.get(questionId)?.isFinal;
      if (isSent && (present || isRefusedForGood)) {
        // the server already has this answer, as the worker has changed it back
        if (!isRefusedForGood) refused.delete(questionId);
        continue;
      }
      // an empty answer needn't be sent if the server has none and its form can't take one
      if (!present && isEmptyAnswer(payload) && !canExecutionTakeAnswer(execution, payload)) {
        settled[questionId] = digest;
        refused.delete(questionId);
        continue;
      }
      // after several refusals in a row, answers that were refused before wait for the next upload
      if (backoff.isRefusedWorkPaused && retryOrderOf(answer) >= 0) continue;
      const refusal = await sendAnswer(upload, execution, payload, present);
      refused.delete(questionId);
      if (refusal) {
        const { failure, ...details } = refusal;
        refused.set(questionId, { questionId, ...details, digest });
        if (!details.isFinal) temporaryRefusal ??= failure;
      }
      if (!refusal?.isFinal) backoff.recordSendResult(refusal ? 'refused' : 'taken');
      if (!refusal || refusal.isFinal) settled[questionId] = digest;
    }
  } finally {
    // stored even after a connection error, so that the next upload sends only the rest
    await upload.withVault((vault) =>
      storeAnswerUploadResults(vault, localId, [...refused.values()], settled),
    );
  }
  return temporaryRefusal;
}

const isEmptyAnswer = ({ pergunta_id: _id, ...values }: AnswerPayload) =>
  Object.values(values).every((value) => value == null || String(value) === '');

/** Returns why the server refuses the answer or part of it; null if it accepts everything. */
async function sendAnswer(
  upload: AnswerUploadContext,
  execution: ExecutionRecord,
  answer: AnswerPayload,
  present: ExecutionAnswer | undefined,
): Promise<(Omit<UntitledRefusal, 'questionId'> & { failure?: unknown }) | null> {
  const standingSince = present?.updated_at ?? null;
  if (wouldServerDropAnswerValue(execution, answer))
    return { sentence: OTHER_QUESTION, isFinal: true, standingSince };
  const wanted = withoutDisallowedRemark(execution, answer);
  try {
    const stored = await upload.callServerAsWorker((server) =>
      present
        ? server.replaceAnswer(execution.id, present.id, wanted)
        : server.addAnswer(execution.id, wanted),
    );
    if (wanted === answer) return null;
    return { sentence: NO_REMARK, isFinal: true, standingSince: stored?.updated_at };
  } catch (failure) {
    const refusal = getLastingRefusal(failure);
    if (!refusal) throw failure;
    return {
      sentence: refusal.sentence,
      isFinal: !canExecutionTakeAnswer(execution, wanted),
      standingSince,
      failure,
    };
  }
}
