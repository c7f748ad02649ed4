import { memo, useMemo } from 'react';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/formRecords';
import { useQueuedPhotoPreview } from '../media/useQueuedPhotoPreview';
import type { ReviewObservation, RunnerQuestionCardProps } from '../question/cardProps';
import { RunnerQuestionCard } from '../question/RunnerQuestionCard';
import type { QuestionMedia, SavedMedia } from '../session/questionMedia';
import type { RunnerOperation } from '../session/runnerState';
import { useRunnerState } from './runnerContext';
import type { CardHandlers } from './useCardHandlers';

interface RunnerQuestionProps {
  number: number;
  question: FormQuestion;
  executionId: string;
  media: QuestionMedia;
  /** Why the page can't be left. */
  issue?: RunnerValidationIssue;
  /** How its answer travels to the server, when it does so by itself. */
  operation?: RunnerOperation;
  required: boolean;
  disabled: boolean;
  reviewObservations?: readonly ReviewObservation[];
  currentRodada?: number | null;
  handlers: CardHandlers;
}

/** Takes from the state what concerns this question alone, so that no other card is drawn while somebody writes here. */
export const RunnerQuestion = memo(function RunnerQuestion(props: RunnerQuestionProps) {
  const { question, media, issue, operation, handlers, ...card } = props;
  const { id } = question;
  const draft = useRunnerState((state) => state.drafts[id]);
  const answerStored = useRunnerState((state) => state.answers[id] !== undefined);
  return (
    <RunnerQuestionCard
      {...card}
      {...handlers}
      {...useWaitingCaptures(id)}
      question={question}
      draft={draft ?? emptyAnswerDraft(question)}
      photos={media.photos}
      files={media.files}
      signatureMedia={useSignature(media)}
      pending={issue}
      outboxOperation={operation}
      answerStored={answerStored}
    />
  );
});

/** Camera photos of this question that the phone's store has still to take over. */
function useWaitingCaptures(questionId: string): Partial<RunnerQuestionCardProps> {
  const { captures, isRecovering, captureErrors } = useRunnerState((state) => state.media);
  const files = useRunnerState((state) => state.drafts[questionId]?.files);
  const waiting = useMemo(
    () =>
      captures.filter(
        (capture) =>
          capture.question_id === questionId &&
          !files?.some(({ file }) => file.name === capture.capture_name),
      ),
    [captures, files, questionId],
  );
  if (waiting.length === 0) return {};
  return { recoveredPendingMedia: waiting, pendingRecovering: isRecovering, pendingErrors: captureErrors };
}

/** One that still waits to be sent has its picture in the queue. */
function useSignature({ signature }: QuestionMedia): SavedMedia | null {
  const isQueued = useRunnerState(
    (state) => signature !== null && state.queued.some(({ key }) => key === signature.id),
  );
  const url = useQueuedPhotoPreview(isQueued ? signature?.id : undefined);
  return useMemo(
    () => signature && (url ? { ...signature, _local_preview_url: url } : signature),
    [signature, url],
  );
}
