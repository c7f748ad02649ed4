/*
 * Sorts the captures in the local media by question, in the shape that the question cards take as
 * props.
 */
import type { RunnerQuestionCardProps } from '../question/cardProps';
import type { LocalMedia } from '../state/runnerState';

export type WaitingCaptures = Required<
  Pick<RunnerQuestionCardProps, 'recoveredPendingMedia' | 'pendingRecovering' | 'pendingErrors'>
>;

export function groupUnstoredPhotosByQuestion({
  captures,
  isRecovering,
  captureErrors,
}: LocalMedia): ReadonlyMap<string, WaitingCaptures> {
  // Several captures of one question produce its key repeatedly, each time with the full group, so
  // it doesn't matter that the last one wins: three captures of two questions give two entries. A
  // question without captures has no entry, and so gets no errors either.
  return new Map(
    captures.map(({ question_id }) => [
      question_id,
      {
        recoveredPendingMedia: captures.filter((capture) => capture.question_id === question_id),
        pendingRecovering: isRecovering,
        pendingErrors: captureErrors,
      },
    ]),
  );
}
