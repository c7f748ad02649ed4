import { Box, Chip, Typography } from '@mui/material';
import { useSyncExternalStore } from 'react';
import { questionTypeOf } from '../../../../../form/formItems';
import { reviewCycleLabel } from '../../../../../text/words/reviewCycles';
import { AnswerObservations } from '../../../answers/AnswerObservations';
import { AnswerSections, type ShownQuestion } from '../../../answers/AnswerSections';
import { isAnswered, questionScore, scoreText } from '../../../answers/answeredQuestions';
import { CompactAnswerValue } from '../../../answers/CompactAnswerValue';
import { QuestionEvidence } from '../../../answers/QuestionEvidence';
import { type ReportContent, roundOf } from '../../../answers/reportContent';
import { ScoreChip } from '../../../answers/ScoreChip';
import type { PreviewMedia } from '../../../evidence/evidenceGroups';
import { isUnsaved, type ReviewNotes } from '../notes/ReviewNotes';
import { LeftoverNoteField } from './LeftoverNoteField';
import { ReviewNoteField } from './ReviewNoteField';

export interface ReviewAnswerListProps {
  content: ReportContent;
  notes: ReviewNotes;
  /** Of the review; from 1. */
  round: number;
  /** Notes can be written. */
  isEditable: boolean;
  showScore: boolean;
  emptyMessage: string;
  onPreviewMedia: PreviewMedia;
}

/** The answers, each with what the reviewer has to say of it: a line for each question, on a phone a card. */
export function ReviewAnswerList(props: ReviewAnswerListProps) {
  const { content, showScore, emptyMessage, onPreviewMedia } = props;
  return (
    <AnswerSections
      {...content}
      {...{ showScore, emptyMessage, onPreviewMedia }}
      testId="review-answers"
      rowHeight={90}
    >
      {(question) => <ReviewedQuestion {...props} {...question} />}
    </AnswerSections>
  );
}

function ReviewedQuestion(props: ReviewAnswerListProps & ShownQuestion) {
  const { report, label, showScore, onPreviewMedia } = props;
  const { question, answer, photos, signature } = report;
  const hasAnswer = isAnswered(report);
  const score = questionScore(report);
  return (
    <Box
      sx={{
        display: 'grid',
        gridTemplateColumns: { xs: 'minmax(0, 1fr)', md: '5fr 6fr 7fr' },
        gap: { xs: 1, md: 2 },
        p: 1.5,
        border: 1,
        borderColor: 'divider',
        borderRadius: 1,
        '& > *': { minWidth: 0 },
        bgcolor: hasAnswer ? undefined : 'grey.100',
      }}
    >
      <Box sx={{ display: 'grid', gap: 0.5, alignContent: 'start', justifyItems: 'start' }}>
        <Typography variant="body2" sx={{ fontWeight: 600, overflowWrap: 'anywhere' }}>
          {label} {question.titulo}
        </Typography>
        {showScore && scoreText(score) && <ScoreChip {...score} unit="pts" />}
      </Box>
      <Box sx={{ display: 'grid', gap: 1, alignContent: 'start', typography: 'body2' }}>
        {hasAnswer ? (
          <CompactAnswerValue {...report} />
        ) : (
          <Chip size="small" label="Não respondida" sx={{ justifySelf: 'start' }} />
        )}
        <AnswerObservations executorObservation={answer?.observacao} reviewerObservations={[]} />
        <QuestionEvidence
          {...{ question, photos, signature, onPreviewMedia }}
          // a question for files shows them as its answer
          files={questionTypeOf(question) === 'ARQUIVO' ? [] : report.files}
          heading={null}
        />
      </Box>
      <QuestionNotes {...props} />
    </Box>
  );
}

function QuestionNotes(props: ReviewAnswerListProps & ShownQuestion) {
  const { report, notes } = props;
  const leftovers = useSyncExternalStore(notes.subscribe, notes.readLeftovers);
  const own = leftovers.filter(({ questionId }) => questionId === report.question.id);
  if (own.length === 0) return <PresentNotes {...props} />;
  return (
    <Box sx={{ display: 'grid', gap: 1.5, alignContent: 'start' }}>
      {own.map((leftover) => (
        <LeftoverNoteField key={leftover.round} notes={notes} leftover={leftover} />
      ))}
      <PresentNotes {...props} />
    </Box>
  );
}

function PresentNotes({ report, notes, round, isEditable }: ReviewAnswerListProps & ShownQuestion) {
  const { question, observations } = report;
  const note = useSyncExternalStore(notes.subscribe, () => notes.read(question.id));
  const earlier = observations.filter((observation) => roundOf(observation) < round);
  // what somebody still writes, or could not save, is not taken away by a decision that somebody else has made meanwhile
  if (!isEditable && !isUnsaved(note)) {
    if (observations.length === 0) {
      // under the other answers on a narrow screen it would tell nothing
      return <Typography sx={{ display: { xs: 'none', md: 'block' }, typography: 'body2' }}>—</Typography>;
    }
    return <AnswerObservations reviewerObservations={observations} currentRodada={round} />;
  }
  return (
    <Box sx={{ display: 'grid', gap: 1.5, alignContent: 'start' }}>
      <AnswerObservations reviewerObservations={earlier} currentRodada={round} />
      <ReviewNoteField
        notes={notes}
        note={note}
        questionId={question.id}
        questionTitle={question.titulo}
        label={round > 1 ? `Observação (${reviewCycleLabel(round)} - Atual)` : 'Observação do revisor'}
      />
    </Box>
  );
}
