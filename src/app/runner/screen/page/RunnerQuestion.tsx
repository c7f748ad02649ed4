/*
 * Connects one question to its card. The outer component turns the props into the names that the
 * card expects and renders the frame, the illustration and the conflict alert. The inner one
 * subscribes to the draft and renders the inputs. Both are memoized, so a key press in one
 * question needn't render the card around it or its neighbours.
 */
import { memo, useMemo } from 'react';
import type { RunnerValidationIssue } from '../../../../form/filling/answerIssues';
import { emptyAnswerDraft } from '../../../../form/filling/draftValues';
import type { FormQuestion } from '../../../../form/records/formRecords';
import type { ReviewObservation } from '../../../../form/records/reviewRecords';
import type { OfflineAnswerOperation } from '../../../../offline/outbox/outboxRecords';
import type { RunnerQuestionCardProps } from '../../question/cardProps';
import { QuestionInputs } from '../../question/QuestionInputs';
import { RunnerQuestionCard } from '../../question/RunnerQuestionCard';
import { RunnerQuestionIllustration } from '../../question/RunnerQuestionIllustration';
import type { QuestionMedia } from '../../state/questionMedia';
import { signatureSaveKey } from '../../state/runnerState';
import type { WaitingCaptures } from '../groupUnstoredPhotosByQuestion';
import { ConflictingAnswerAlert } from '../notices/ConflictingAnswerAlert';
import { useAnswerDraft, useRunnerContext, useRunnerState } from '../runnerContext';
import type { CardHandlers } from './useQuestionCardHandlers';

interface RunnerQuestionProps {
  question: FormQuestion;
  executionId: string;
  media: QuestionMedia;
  /** The mistake that keeps the worker from leaving the page. */
  issue?: RunnerValidationIssue;
  /** The question's answer in the outbox, if there is one. */
  operation?: OfflineAnswerOperation;
  /**
   * Text about an earlier answer that the server refused; undefined once that answer has been
   * replaced.
   */
  refusal?: string;
  captures?: WaitingCaptures;
  /**
   * The section card sets this only if the answer's valor_data has a value; an answer without it
   * leaves this false.
   */
  answerStored: boolean;
  required: boolean;
  disabled: boolean;
  reviewObservations?: readonly ReviewObservation[];
  currentRodada?: number;
  handlers: CardHandlers;
}

export const RunnerQuestion = memo(function RunnerQuestion(props: RunnerQuestionProps) {
  // Takes out what has to be renamed or spread; what remains in question is the question record
  // together with flags such as required and disabled.
  const { executionId, media, issue, operation, captures, handlers, ...question } = props;
  // Later spreads win over earlier ones, so a handler or capture field would replace a prop of the
  // same name. Spreading undefined captures adds nothing. The executionId is left out, as only the
  // illustration uses it.
  const card = {
    ...question,
    ...handlers,
    ...captures,
    photos: media.photos,
    files: media.files,
    signatureMedia: media.signature,
    pending: issue,
    outboxOperation: operation,
  };
  return (
    <RunnerQuestionCard
      {...card}
      illustration={<RunnerQuestionIllustration executionId={executionId} question={props.question} />}
    >
      <AnswerWithDraft {...card} />
      <ConflictingAnswerAlert question={card.question} disabled={card.disabled} />
    </RunnerQuestionCard>
  );
});

/** Reads the draft itself, so that typing re-renders only this component. */
const AnswerWithDraft = memo(function AnswerWithDraft(props: Omit<RunnerQuestionCardProps, 'draft'>) {
  const { question, recoveredPendingMedia, outboxOperation } = props;
  // A question that has no draft yet starts from an empty one, so the inputs always get a draft.
  const draft = useAnswerDraft(question.id) ?? emptyAnswerDraft(question);
  const { signatures } = useRunnerContext().runner;
  // The image is kept by the runner outside the state. It is handed on only while a failed save is
  // recorded under the question's signature key; otherwise the result is undefined.
  const unsavedSignature = useRunnerState(({ saves }) =>
    saves.failures.has(signatureSaveKey(question.id))
      ? signatures.unsaved.get(question.id)?.image
      : undefined,
  );
  // if another user has answered since, `ConflictingAnswerAlert` explains the conflict
  const hasRival = useRunnerState(({ conflictingDrafts }) => question.id in conflictingDrafts);
  // Leaves out recovered captures that the draft already holds, as they would appear twice. With
  // a.jpg and b.jpg recovered and a.jpg in the draft, only b.jpg remains. Files are matched by
  // name alone.
  const waiting = useMemo(
    () =>
      recoveredPendingMedia?.filter(
        ({ capture_name }) => !draft.files.some(({ file }) => file.name === capture_name),
      ),
    [recoveredPendingMedia, draft.files],
  );
  return (
    <QuestionInputs
      {...props}
      {...{ draft, unsavedSignature }}
      outboxOperation={hasRival ? null : outboxOperation}
      recoveredPendingMedia={waiting}
    />
  );
});
