/** Which answers of a created execution the server already has. */
import type { AnswerPayload } from '../../../form/records/executionRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import type { CreatedAnswer, CreatedExecutionState } from '../creationRecords';

export interface OutgoingAnswer {
  payload: AnswerPayload;
  digest: string;
  /** Whether exactly this answer was already sent. */
  isSent: boolean;
}

async function toOutgoingAnswer(
  { id, updated_at, ...payload }: CreatedAnswer,
  { syncedAnswerDigests = {} }: CreatedExecutionState,
): Promise<OutgoingAnswer> {
  const digest = await digestCanonicalJson(payload);
  return { payload, digest, isSent: syncedAnswerDigests[payload.pergunta_id] === digest };
}

export const listOutgoingAnswers = (state: CreatedExecutionState): Promise<OutgoingAnswer[]> =>
  Promise.all(state.answers.map((answer) => toOutgoingAnswer(answer, state)));

export async function areAllAnswersSent(state: CreatedExecutionState): Promise<boolean> {
  return (await listOutgoingAnswers(state)).every(({ isSent }) => isSent);
}

/** False if there is a final observation or the execution is finished, as both are sent together at the end. */
export async function isExecutionFullySent(state: CreatedExecutionState): Promise<boolean> {
  return state.localStatus === 'EM_ANDAMENTO' && !state.observacao_final && areAllAnswersSent(state);
}
