import type { FormQuestion } from '../../../../form/records/formRecords';
import type { ReviewObservation, ReviewRecord } from '../../../../form/records/reviewRecords';

export type GuidanceByQuestion = ReadonlyMap<string, readonly ReviewObservation[]>;

/** Groups the reviewer's remarks by question, the oldest round first. */
export function groupRemarksByQuestion(review: ReviewRecord | null | undefined): GuidanceByQuestion {
  const given = (review?.observacoes ?? [])
    .filter(({ observacao }) => observacao)
    .sort((one, other) => one.rodada - other.rodada);
  const questions = new Set(given.map(({ pergunta_id }) => pergunta_id));
  return new Map([...questions].map((id) => [id, given.filter(({ pergunta_id }) => pergunta_id === id)]));
}

/** Tries all ids of the question, as remarks may use its id in the original form or in the execution's copy. */
export function findRemarksOfQuestion(
  guidance: GuidanceByQuestion,
  { id, id_original, snapshot_id }: FormQuestion,
) {
  return guidance.get(id) ?? guidance.get(id_original ?? '') ?? guidance.get(snapshot_id ?? '');
}
