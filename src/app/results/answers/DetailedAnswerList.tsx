import { type AnswerListProps, AnswerSections } from './AnswerSections';
import { DetailedQuestion, type DetailedQuestionProps } from './detailed/DetailedQuestion';

type DetailedAnswerListProps = AnswerListProps &
  Pick<DetailedQuestionProps, 'executionId' | 'onPreviewIllustration'>;

/** The answers as they were asked for, each beside the picture that its question showed. */
export function DetailedAnswerList(props: DetailedAnswerListProps) {
  const { executionId, onPreviewIllustration, showScore, currentRodada, onPreviewMedia, onCompareEvidence } =
    props;
  const look = { showScore, currentRodada, onPreviewMedia, onCompareEvidence };
  return (
    <AnswerSections
      {...props}
      testId="execution-detailed-answers"
      head={showScore ? 'count and weight' : 'count'}
      rowHeight={160}
    >
      {(question) => <DetailedQuestion {...look} {...question} {...{ executionId, onPreviewIllustration }} />}
    </AnswerSections>
  );
}
