import { memo, useMemo } from 'react';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/formRecords';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { ReviewObservation } from '../question/cardProps';
import { RunnerQuestionCard } from '../question/RunnerQuestionCard';
import type { QuestionMedia } from '../session/questionMedia';
import { useTypedState } from './runnerContext';
import type { CardHandlers } from './useCardHandlers';
import type { WaitingCaptures } from './waitingCaptures';

interface RunnerQuestionProps {
  number: number;
  question: FormQuestion;
  executionId: string;
  media: QuestionMedia;
  /** Why the page can't be left. */
  issue?: RunnerValidationIssue;
  /** How its answer travels to the server, when it does so by itself. */
  operation?: OfflineAnswerOperation;
  captures?: WaitingCaptures;
  answerStored: boolean;
  required: boolean;
  disabled: boolean;
  reviewObservations?: readonly ReviewObservation[];
  currentRodada?: number | null;
  handlers: CardHandlers;
}

/**
 * Takes its draft from the state, so that no other card is drawn while somebody writes here. Every key asks all cards
 * whether theirs has changed: whatever changes less often comes from the section.
 */
export const RunnerQuestion = memo(function RunnerQuestion(props: RunnerQuestionProps) {
  const { question, media, issue, operation, captures, handlers, ...card } = props;
  const draft = useTypedState((state) => state.drafts[question.id]) ?? emptyAnswerDraft(question);
  const waiting = useMemo(
    () =>
      captures?.recoveredPendingMedia.filter(
        ({ capture_name }) => !draft.files.some(({ file }) => file.name === capture_name),
      ),
    [captures, draft.files],
  );
  return (
    <RunnerQuestionCard
      {...card}
      {...handlers}
      {...captures}
      recoveredPendingMedia={waiting}
      question={question}
      draft={draft}
      photos={media.photos}
      files={media.files}
      signatureMedia={media.signature}
      pending={issue}
      outboxOperation={operation}
    />
  );
});
