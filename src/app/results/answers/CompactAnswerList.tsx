/*
 * Renders an execution's answers as a dense list. `AnswerSections` hands a question to the render
 * function, which draws it as a `CompactQuestion` with the settings taken from the list's props.
 * The headings and the rows share one `columns` template, so they line up. Inside a question, the
 * answer goes to `CompactAnswerValue`, while observations and thumbnails go to a separate area
 * through `CompactEvidence`. Screen width acts in two ways: CSS breakpoints rearrange the grid,
 * and `isCard` changes the element's id and the button text.
 */
import { Box, Chip, Typography } from '@mui/material';
import { memo } from 'react';
import { countText } from '../../../text/numbers';
import { useIsNarrowScreen } from '../../core/layout/useIsNarrowScreen';
import { buildPhotoComparison } from '../evidence/evidenceGroups';
import { AnswerObservations } from './AnswerObservations';
import {
  type AnswerDisplayProps,
  type AnswerListProps,
  AnswerSections,
  type ShownQuestion,
} from './AnswerSections';
import { formatScore, getQuestionScore, isAnswered } from './answeredQuestions';
import { ColumnHeadings } from './ColumnHeadings';
import { CompactAnswerValue } from './CompactAnswerValue';
import { QuestionEvidence } from './QuestionEvidence';
import type { QuestionReport } from './reportContent';
import { ScoreChip } from './ScoreChip';

/** Shows each answer as a table row, or as a card on narrow screens. */
export function CompactAnswerList(props: AnswerListProps) {
  const { showScore = false, currentRodada, onPreviewMedia, onCompareEvidence } = props;
  // These are spread into `CompactQuestion` one by one, so its `memo` compares the single values.
  // A new object here on each render does no harm, but a new callback from the parent redraws the
  // questions.
  const displayProps = { showScore, currentRodada, onPreviewMedia, onCompareEvidence };
  const isNarrow = useIsNarrowScreen();
  // The wide grid names three areas side by side, so a hidden score keeps its track at zero width:
  // `3fr 2fr 104px` with scores, `3fr 2fr 0` without.
  const columns = `3fr 2fr ${showScore ? '104px' : '0'}`;
  return (
    <AnswerSections
      {...props}
      testId="execution-compact-answers"
      head="count"
      rowHeight={64}
      columnHeads={
        <ColumnHeadings columns={columns} names={['Pergunta', 'Resposta', showScore && 'Pontuação']} />
      }
    >
      {(question) => <CompactQuestion {...displayProps} {...question} isCard={isNarrow} columns={columns} />}
    </AnswerSections>
  );
}

interface CompactQuestionProps extends AnswerDisplayProps, ShownQuestion {
  /** Whether the screen is too narrow for table rows. */
  isCard: boolean;
  columns: string;
}

/**
 * Memoised with React's shallow comparison, so a question is drawn again when `report` or another
 * prop is a different object or value.
 */
const CompactQuestion = memo(function CompactQuestion(props: CompactQuestionProps) {
  const { report, label, isHighlighted, isCard, columns, showScore = false } = props;
  const { question, answer } = report;
  const hasAnswer = isAnswered(report);
  const score = getQuestionScore(report);
  // In a wide row the answer and the score span both grid rows, and the second row (`1fr`) takes
  // up the extra height of a long answer, which keeps the evidence right under the title. Where
  // there is no score, `formatScore` gives an empty text: a row then shows the dash from
  // `ScoreChip` to fill its column, while a card hides the area.
  return (
    <Box
      id={`answer-${isCard ? 'card' : 'row'}-${answer?.id ?? question.id}`}
      sx={{
        display: 'grid',
        gridTemplateColumns: { xs: '1fr auto', md: columns },
        gridTemplateRows: { md: 'auto 1fr' },
        gridTemplateAreas: {
          xs: '"question score" "answer answer" "more more"',
          md: '"question answer score" "more answer score"',
        },
        columnGap: 2,
        rowGap: 0.5,
        px: 1.5,
        py: 1,
        border: isHighlighted ? 2 : 1,
        borderColor: isHighlighted ? 'primary.main' : 'divider',
        borderRadius: 1,
        bgcolor: isHighlighted ? 'action.selected' : hasAnswer ? undefined : 'grey.100',
        '& > *': { minWidth: 0 },
      }}
    >
      <Typography variant="body2" sx={{ gridArea: 'question', fontWeight: 600, overflowWrap: 'anywhere' }}>
        {label} {question.titulo}
      </Typography>
      <Box sx={{ gridArea: 'answer', typography: 'body2' }}>
        {hasAnswer ? <CompactAnswerValue {...report} /> : <em>Não respondida</em>}
      </Box>
      {showScore && (
        <Box
          sx={{
            gridArea: 'score',
            typography: 'body2',
            display: formatScore(score) ? 'block' : { xs: 'none', md: 'block' },
          }}
        >
          <ScoreChip {...score} />
        </Box>
      )}
      <Box sx={{ gridArea: 'more', display: 'grid', gap: 1, '&:empty': { display: 'none' } }}>
        <AnswerObservations
          executorObservation={answer?.observacao}
          reviewerObservations={report.observations}
          currentRodada={props.currentRodada}
        />
        <CompactEvidence {...props} />
      </Box>
    </Box>
  );
});

function CompactEvidence(props: CompactQuestionProps) {
  const { report, label, isCard, onPreviewMedia, onCompareEvidence } = props;
  const { question, photos, signature } = report;
  // the files of a file question are its answer, which `CompactAnswerValue` shows
  const files = question.tipo_pergunta_codigo === 'ARQUIVO' ? [] : report.files;
  // The compare button needs both a comparison for this report and a handler from the parent. If
  // either is absent, `onCompare` stays undefined and `QuestionEvidence` leaves the button out.
  const comparison = buildPhotoComparison(report, label);
  return (
    <QuestionEvidence
      {...{ question, photos, signature, files, onPreviewMedia }}
      heading={formatEvidenceCounts({ photos, signature, files }).map((text) => (
        <Chip key={text} size="small" label={text} />
      ))}
      onCompare={comparison && onCompareEvidence ? () => onCompareEvidence(comparison) : undefined}
      compareText={isCard ? 'Comparar' : undefined}
    />
  );
}

/**
 * Builds one text for each kind of evidence present. Kinds without content leave `false` or
 * `undefined` in the list, which the filter drops: two photos and a signature without files give
 * two texts. The texts name different kinds, so they can serve as React keys.
 */
function formatEvidenceCounts({
  photos,
  signature,
  files,
}: Pick<QuestionReport, 'photos' | 'signature' | 'files'>) {
  return [
    photos.length > 0 && countText(photos.length, 'foto', 'fotos'),
    signature && '1 assinatura',
    files.length > 0 && countText(files.length, 'anexo', 'anexos'),
  ].filter((text) => typeof text === 'string');
}
