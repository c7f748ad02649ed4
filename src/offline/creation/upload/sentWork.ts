/** What of a created execution the server has already taken. */
import type { AnswerPayload } from '../../../form/records/executionRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import type { CreatedAnswer, CreatedExecutionState } from '../creationRecords';

export interface OutgoingAnswer {
  payload: AnswerPayload;
  digest: string;
  /** The server has been sent exactly this. */
  isSent: boolean;
}

async function outgoing(
  { id, updated_at, ...payload }: CreatedAnswer,
  { syncedAnswerDigests = {} }: CreatedExecutionState,
): Promise<OutgoingAnswer> {
  const digest = await digestCanonicalJson(payload);
  return { payload, digest, isSent: syncedAnswerDigests[payload.pergunta_id] === digest };
}

export const outgoingAnswers = (state: CreatedExecutionState): Promise<OutgoingAnswer[]> =>
  Promise.all(state.answers.map((answer) => outgoing(answer, state)));

export async function hasSentAnswers(state: CreatedExecutionState): Promise<boolean> {
  return (await outgoingAnswers(state)).every(({ isSent }) => isSent);
}

/** The closing remark and the finish itself reach the server together, at the very end. */
export async function isAllSent(state: CreatedExecutionState): Promise<boolean> {
  return state.localStatus === 'EM_ANDAMENTO' && !state.observacao_final && hasSentAnswers(state);
}
