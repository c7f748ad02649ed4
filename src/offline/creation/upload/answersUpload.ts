/**
 * Sends the answers of one created execution one by one, so that a refused answer doesn't block the others. Refused
 * answers are kept and shown to the worker.
 */
import type { AnswerPayload, ExecutionAnswer, ExecutionRecord } from '../../../form/records/executionRecords';
import { RefusalBackoff, refusalOfWork } from '../../refusals';
import type { CreatedExecutionState, OfflineCreatedExecution } from '../creationRecords';
import type { CreationServer } from '../creationServer';
import type { CreationVault } from '../creationVault';
import { noteAnswers, type UntitledRefusal } from './answerNotes';
import { hasPlaceFor, withoutUnwantedRemark, wouldLoseValue } from './placeInForm';
import { type OutgoingAnswer, outgoingAnswers } from './sentWork';

interface Carrier {
  entry: OfflineCreatedExecution;
  ask<Result>(request: (server: CreationServer) => Promise<Result>): Promise<Result>;
  inVault<Result>(work: (vault: CreationVault) => Promise<Result>): Promise<Result>;
}

const OTHER_QUESTION = 'A pergunta mudou no servidor e pede outro tipo de resposta.';
const NO_REMARK = 'O servidor não aceita mais a observação desta pergunta.';

/** Returns the first refusal that may be temporary, as the finish must wait for it; null if there is none. */
export async function sendAnswers(
  carrier: Carrier,
  execution: ExecutionRecord,
  state: CreatedExecutionState,
): Promise<unknown> {
  const { localId, refusedAnswers = [] } = carrier.entry;
  const known = await carrier.ask((server) => server.answers(execution.id));
  const standing = new Map(known.map((answer) => [answer.pergunta_id, answer]));
  const refused = new Map<string, UntitledRefusal>(
    refusedAnswers.map((answer) => [answer.questionId, answer]),
  );
  const settled: Record<string, string> = {};
  let passing: unknown = null;
  const backoff = new RefusalBackoff(Date.now);
  const turns = refusedAnswers.map(({ questionId, digest }) => `${questionId} ${digest}`);
  /** New answers get -1, so they sort first. */
  const turnOf = ({ payload, digest }: OutgoingAnswer) => turns.indexOf(`${payload.pergunta_id} ${digest}`);
  const outgoing = await outgoingAnswers(state);
  try {
    for (const answer of outgoing.sort((one, other) => turnOf(one) - turnOf(other))) {
      const { payload, digest, isSent } = answer;
      const { pergunta_id: questionId } = payload;
      const present = standing.get(questionId);
      const isRefusedForGood = refused.get(questionId)?.isFinal;
      if (isSent && (present || isRefusedForGood)) {
        // the worker has restored the answer that the server already has
        if (!isRefusedForGood) refused.delete(questionId);
        continue;
      }
      // an empty answer needn't be sent if the server has none and its form can't take one
      if (!present && saysNothing(payload) && !hasPlaceFor(execution, payload)) {
        settled[questionId] = digest;
        refused.delete(questionId);
        continue;
      }
      // after several refusals, answers refused before wait for the next upload, and so does the finish
      if (backoff.isTripped && turnOf(answer) >= 0) continue;
      const refusal = await sendAnswer(carrier, execution, payload, present);
      refused.delete(questionId);
      if (refusal) {
        const { failure, ...word } = refusal;
        refused.set(questionId, { questionId, ...word, digest });
        if (!word.isFinal) passing ??= failure;
      }
      if (!refusal?.isFinal) backoff.record(refusal ? 'refused' : 'taken');
      if (!refusal || refusal.isFinal) settled[questionId] = digest;
    }
  } finally {
    // also after a connection error, so that the next upload continues from here
    await carrier.inVault((vault) => noteAnswers(vault, localId, [...refused.values()], settled));
  }
  return passing;
}

const saysNothing = ({ pergunta_id: _id, ...values }: AnswerPayload) =>
  Object.values(values).every((value) => value == null || String(value) === '');

/** Returns why the server refuses the answer or part of it; null if it accepts everything. */
async function sendAnswer(
  carrier: Carrier,
  execution: ExecutionRecord,
  answer: AnswerPayload,
  present: ExecutionAnswer | undefined,
): Promise<(Omit<UntitledRefusal, 'questionId'> & { failure?: unknown }) | null> {
  const standingSince = present?.updated_at ?? null;
  if (wouldLoseValue(execution, answer)) return { sentence: OTHER_QUESTION, isFinal: true, standingSince };
  const wanted = withoutUnwantedRemark(execution, answer);
  try {
    const stored = await carrier.ask((server) =>
      present
        ? server.replaceAnswer(execution.id, present.id, wanted)
        : server.addAnswer(execution.id, wanted),
    );
    if (wanted === answer) return null;
    return { sentence: NO_REMARK, isFinal: true, standingSince: stored?.updated_at };
  } catch (failure) {
    const word = refusalOfWork(failure);
    if (!word) throw failure;
    return { sentence: word.sentence, isFinal: !hasPlaceFor(execution, wanted), standingSince, failure };
  }
}
