/*
 * Renders the answers of a report as table rows on wider screens and as stacked cards on narrow
 * ones. ReviewAnswerList picks the columns and gives AnswerSections a function that draws a
 * ReviewedQuestion for the question it receives. A row puts question, answer, optional score and
 * the reviewer's notes into one CSS grid, so the number and order of its children must match the
 * column template. The props for the notes are spread down to QuestionNotes, while media clicks go
 * up through onPreviewMedia.
 */
import { Box, Chip, Typography } from '@mui/material';
import { SignatureThumbnail } from '../../../../core/media/SignatureThumbnail';
import { AnswerObservations } from '../../../answers/AnswerObservations';
import { AnswerSections, type ShownQuestion } from '../../../answers/AnswerSections';
import { isAnswered } from '../../../answers/answeredQuestions';
import { ColumnHeadings } from '../../../answers/ColumnHeadings';
import { CompactAnswerValue } from '../../../answers/CompactAnswerValue';
import { QuestionEvidence } from '../../../answers/QuestionEvidence';
import type { ReportContent } from '../../../answers/reportContent';
import { ScoreChip } from '../../../answers/ScoreChip';
import type { PreviewMedia } from '../../../evidence/evidenceGroups';
import { QuestionNotes, type QuestionNotesProps } from './QuestionNotes';

/**
 * Includes the props of QuestionNotes, because the whole object is spread into each row and from
 * there into the notes cell.
 */
export interface ReviewAnswerListProps extends QuestionNotesProps {
  content: ReportContent;
  showScore: boolean;
  emptyMessage: string;
  onPreviewMedia: PreviewMedia;
}

/** Shows each answer with the reviewer's notes as a table row, or as a card on narrow screens. */
export function ReviewAnswerList(props: ReviewAnswerListProps) {
  const { content, showScore, emptyMessage, onPreviewMedia } = props;
  // Headings and rows share this template, so that they line up. Without scores, three tracks meet
  // three cells; a cell added without its track would push the notes onto a second line.
  const columns = showScore ? '4fr 5fr 60px 6fr' : '4fr 5fr 6fr';
  // In the order of the tracks. The third entry is `false` when scores are hidden.
  const names = ['Pergunta', 'Resposta', showScore && 'Nota', 'Observação do Revisor'];
  return (
    <AnswerSections
      {...content}
      {...{ emptyMessage, onPreviewMedia }}
      testId="review-answers"
      head="description"
      rowHeight={150}
      columnHeads={<ColumnHeadings columns={columns} names={names} />}
    >
      {(question) => <ReviewedQuestion {...props} {...question} columns={columns} />}
    </AnswerSections>
  );
}

/**
 * Below `md` the grid has a single track, so the cells stack and their captions appear. The grey
 * background uses the same isAnswered test that makes AnswerValue show its chip.
 */
function ReviewedQuestion(props: ReviewAnswerListProps & ShownQuestion & { columns: string }) {
  const { report, label, showScore, columns } = props;
  // `answer` can be missing, hence the optional chaining below. A missing score becomes null, but
  // a score of 0 stays 0.
  const { question, answer } = report;
  return (
    <Box
      sx={{
        display: 'grid',
        gridTemplateColumns: { xs: 'minmax(0, 1fr)', md: columns },
        gap: { xs: 1, md: 2 },
        p: 1.5,
        border: 1,
        borderColor: 'divider',
        borderRadius: 1,
        '& > *': { minWidth: 0 },
        bgcolor: isAnswered(report) ? undefined : 'grey.100',
      }}
    >
      <div>
        <CardCaption>Pergunta</CardCaption>
        <Typography variant="body2" sx={{ fontWeight: 600, overflowWrap: 'anywhere' }}>
          {label} {question.titulo}
        </Typography>
      </div>
      <Box sx={{ display: 'grid', gap: 1, alignContent: 'start', typography: 'body2' }}>
        <div>
          <CardCaption>Resposta</CardCaption>
          <AnswerValue {...props} />
        </div>
        <AnswerObservations executorObservation={answer?.observacao} reviewerObservations={[]} />
        {/* only photos, as the answer above already shows signatures and files */}
        <QuestionEvidence question={question} photos={report.photos} onPreviewMedia={props.onPreviewMedia} />
      </Box>
      {showScore && (
        <Box sx={{ typography: 'body2' }}>
          <CardCaption>Nota</CardCaption>
          <ScoreChip obtained={answer?.nota_obtida ?? null} possible={null} />
        </Box>
      )}
      <QuestionNotes {...props} />
    </Box>
  );
}

/** Replaces the column heading on narrow screens. */
const CardCaption = ({ children }: { children: string }) => (
  <Typography variant="caption" color="textSecondary" sx={{ display: { xs: 'block', md: 'none' } }}>
    {children}
  </Typography>
);

/**
 * The order of the checks matters: an unanswered question gets the chip before a signature is
 * looked at, and CompactAnswerValue gets just what is left. A signature is previewed as a list of
 * one, so its index is 0.
 */
function AnswerValue({ report, onPreviewMedia }: ReviewAnswerListProps & ShownQuestion) {
  const { question, signature } = report;
  if (!isAnswered(report)) return <Chip size="small" label="Não respondida" />;
  if (!signature) return <CompactAnswerValue {...report} />;
  return (
    <SignatureThumbnail
      item={signature}
      onPreview={() => onPreviewMedia([signature], 0, `${question.titulo} - assinatura`)}
    />
  );
}
