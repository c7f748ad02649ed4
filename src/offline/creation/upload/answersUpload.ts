/**
 * Sends the answers of one created execution, each by itself: what the server refuses holds back nothing else. It is
 * kept, and named to the worker.
 */
import type { AnswerPayload, ExecutionRecord } from '../../../form/records/executionRecords';
import { serversWord } from '../../refusals';
import type { CreatedExecutionState, OfflineCreatedExecution } from '../creationRecords';
import type { CreationServer } from '../creationServer';
import type { CreationVault } from '../creationVault';
import { noteAnswers, type UntitledRefusal } from './answerNotes';
import { hasPlaceFor, withoutUnwantedRemark, wouldLoseValue } from './placeInForm';
import { outgoingAnswers } from './sentWork';

interface Carrier {
  entry: OfflineCreatedExecution;
  ask<Answer>(request: (server: CreationServer) => Promise<Answer>): Promise<Answer>;
  inVault<Result>(work: (vault: CreationVault) => Promise<Result>): Promise<Result>;
}

const OTHER_QUESTION = 'A pergunta mudou no servidor e pede outro tipo de resposta.';
const NO_REMARK = 'O servidor não aceita mais a observação desta pergunta.';

/** Answers the first refusal that may be over some day; null when the finish has nothing to wait for. */
export async function sendAnswers(
  carrier: Carrier,
  execution: ExecutionRecord,
  state: CreatedExecutionState,
): Promise<unknown> {
  const { localId, refusedAnswers = [] } = carrier.entry;
  const known = await carrier.ask((server) => server.answers(execution.id));
  const answerIds = new Map(known.map(({ pergunta_id, id }) => [pergunta_id, id]));
  const refused = new Map<string, UntitledRefusal>(
    refusedAnswers.map((answer) => [answer.questionId, answer]),
  );
  const settled: Record<string, string> = {};
  let passing: unknown = null;
  try {
    for (const { payload, digest, isSent } of await outgoingAnswers(state)) {
      const { pergunta_id: questionId } = payload;
      const answerId = answerIds.get(questionId);
      const isRefusedForGood = refused.get(questionId)?.isFinal;
      if (isSent && (answerId || isRefusedForGood)) {
        // the worker has taken back what was refused: the server has the answer from before
        if (!isRefusedForGood) refused.delete(questionId);
        continue;
      }
      // nothing is lost with an emptied field, or with what only photos would have hung on
      if (!answerId && saysNothing(payload) && !hasPlaceFor(execution, payload)) {
        settled[questionId] = digest;
        refused.delete(questionId);
        continue;
      }
      const refusal = await sendAnswer(carrier, execution, payload, answerId);
      if (refusal) {
        const { sentence, isFinal, failure } = refusal;
        refused.set(questionId, { questionId, sentence, isFinal });
        if (!isFinal) passing ??= failure;
      } else refused.delete(questionId);
      if (!refusal || refusal.isFinal) settled[questionId] = digest;
    }
  } finally {
    // on a weak line, the next run goes on where this one was cut off
    await carrier.inVault((vault) => noteAnswers(vault, localId, [...refused.values()], settled));
  }
  return passing;
}

const saysNothing = ({ pergunta_id: _id, ...values }: AnswerPayload) =>
  Object.values(values).every((value) => value == null || String(value) === '');

/** Answers why the server doesn't take it, or not all of it; null once it has. */
async function sendAnswer(
  carrier: Carrier,
  execution: ExecutionRecord,
  answer: AnswerPayload,
  answerId: string | undefined,
): Promise<{ sentence: string; isFinal: boolean; failure?: unknown } | null> {
  if (wouldLoseValue(execution, answer)) return { sentence: OTHER_QUESTION, isFinal: true };
  const wanted = withoutUnwantedRemark(execution, answer);
  try {
    await carrier.ask<unknown>((server) =>
      answerId
        ? server.replaceAnswer(execution.id, answerId, wanted)
        : server.addAnswer(execution.id, wanted),
    );
    return wanted === answer ? null : { sentence: NO_REMARK, isFinal: true };
  } catch (failure) {
    const word = serversWord(failure);
    if (!word) throw failure;
    return { sentence: word.sentence, isFinal: !hasPlaceFor(execution, wanted), failure };
  }
}
