/*
 * Renders the answers in the roomy layout: `AnswerSections` receives all the list's props and
 * hands its questions to the render function, which passes them to `DetailedQuestion` together
 * with the display settings, the execution's id and the illustration callback. The section heads
 * mention weights only when scores are shown.
 */
import { type AnswerListProps, AnswerSections } from './AnswerSections';
import { DetailedQuestion, type DetailedQuestionProps } from './detailed/DetailedQuestion';

type DetailedAnswerListProps = AnswerListProps &
  Pick<DetailedQuestionProps, 'executionId' | 'onPreviewIllustration'>;

/** Shows each answer as it was entered in the form, beside the question's illustration. */
export function DetailedAnswerList(props: DetailedAnswerListProps) {
  const { executionId, onPreviewIllustration, showScore, currentRodada, onPreviewMedia, onCompareEvidence } =
    props;
  const displayProps = { showScore, currentRodada, onPreviewMedia, onCompareEvidence };
  return (
    <AnswerSections
      {...props}
      testId="execution-detailed-answers"
      head={showScore ? 'count and weight' : 'count'}
      rowHeight={160}
    >
      {(question) => (
        <DetailedQuestion {...displayProps} {...question} {...{ executionId, onPreviewIllustration }} />
      )}
    </AnswerSections>
  );
}
