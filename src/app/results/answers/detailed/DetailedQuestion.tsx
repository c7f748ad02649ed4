/*
 * Draws one question of a result as a card: the head on top, then the reference illustration
 * beside the answer, the observations and the attached evidence. The parts read the same `report`,
 * so the answer, its media and the reviewers' notes belong together. The comparison of
 * illustration and photos is built once, and the same callback goes to the illustration and to the
 * evidence list, so both open the same comparison.
 */
import InfoIcon from '@mui/icons-material/InfoOutlined';
import { Box, Chip, Paper, Stack, Typography } from '@mui/material';
import { memo } from 'react';
import { QuestionIllustration } from '../../../core/illustrations/QuestionIllustration';
import { ChipRow } from '../../../core/widgets/chips/ChipRow';
import { LazyBlock } from '../../../core/widgets/lists/VirtualList';
import { buildPhotoComparison, type PreviewIllustration } from '../../evidence/evidenceGroups';
import { AnswerObservations } from '../AnswerObservations';
import { type AnswerDisplayProps, type ShownQuestion, WeightChip } from '../AnswerSections';
import { formatScore, getQuestionScore } from '../answeredQuestions';
import { QuestionEvidence } from '../QuestionEvidence';
import { ScoreChip } from '../ScoreChip';
import { DetailedAnswerValue } from './DetailedAnswerValue';

export interface DetailedQuestionProps extends AnswerDisplayProps, ShownQuestion {
  /** The execution whose illustrations are shown. */
  executionId: string;
  /**
   * Gets the question's id, its title and the picture's URL. Without it, the illustration receives
   * no zoom handler.
   */
  onPreviewIllustration?: PreviewIllustration;
}

/** Estimated height of the illustration's card in pixels. */
const ILLUSTRATION_HEIGHT = 338;

/**
 * `memo` compares props shallowly, so a caller that passes a new `report` or a new inline callback
 * on each render makes the card render again each time.
 */
export const DetailedQuestion = memo(function DetailedQuestion(props: DetailedQuestionProps) {
  const { report, label, isHighlighted, onCompareEvidence, onPreviewIllustration } = props;
  // `answer` is null for an unanswered question, and an answer that exists only on the phone has
  // no `id`. In both cases the card's element id falls back to the question's id.
  const { question, answer } = report;
  const comparison = buildPhotoComparison(report, label);
  // Stays undefined unless there is both something to compare and a handler.
  // `showComparisonAction` tests this value, so the action isn't requested without a callback
  // behind it.
  const compare = comparison && onCompareEvidence ? () => onCompareEvidence(comparison) : undefined;
  // An empty path counts as no illustration. This flag switches the second column, its test id and
  // the illustration block together, so that no column is reserved for a missing picture.
  const hasIllustration = Boolean(question.imagem_ilustrativa_caminho);
  return (
    <Paper
      variant="outlined"
      id={`answer-card-${answer?.id ?? question.id}`}
      data-testid={`detailed-question-${question.id}`}
      sx={{ p: { xs: 1.5, sm: 2 }, ...(isHighlighted && { border: 2, borderColor: 'primary.main' }) }}
    >
      <QuestionHead {...props} />
      <Box
        data-testid={hasIllustration ? `detailed-split-layout-${question.id}` : undefined}
        sx={{
          display: 'grid',
          gap: 2,
          gridTemplateColumns: { xs: 'minmax(0, 1fr)', md: hasIllustration ? 'minmax(260px, 38%) 1fr' : '' },
        }}
      >
        {hasIllustration && (
          // a result may have more images than fit in a phone's memory
          <LazyBlock height={ILLUSTRATION_HEIGHT}>
            {() => (
              <QuestionIllustration
                executionId={props.executionId}
                questionId={question.id}
                questionTitle={question.titulo}
                illustrationPath={question.imagem_ilustrativa_caminho}
                onZoom={
                  onPreviewIllustration && ((url) => onPreviewIllustration(question.id, question.titulo, url))
                }
                showComparisonAction={compare !== undefined}
                onOpenComparison={compare}
              />
            )}
          </LazyBlock>
        )}
        <Stack spacing={1.5} sx={{ minWidth: 0 }}>
          <DetailedAnswerValue
            report={report}
            showScore={props.showScore ?? false}
            onPreviewMedia={props.onPreviewMedia}
          />
          <AnswerObservations
            title="Observações"
            executorObservation={answer?.observacao}
            reviewerObservations={report.observations}
            currentRodada={props.currentRodada}
          />
          <AttachedEvidence {...props} onCompare={compare} />
        </Stack>
      </Box>
    </Paper>
  );
});

/**
 * `showScore` governs both the score and the weight chip, but the weight also needs `pontua`. The
 * photo requirement and the description don't depend on it.
 */
function QuestionHead({ report, label, showScore = false }: DetailedQuestionProps) {
  const { question } = report;
  // With a minimum of 2 the chip reads "Foto obrigatória · mín. 2"; with 0 or no minimum it reads
  // just "Foto obrigatória".
  const { exige_foto, minimo_fotos = 0 } = question;
  // The score is computed even when it stays hidden. Its formatted text is empty for a question
  // that neither scores nor has points, and then the chip is left out.
  const score = getQuestionScore(report);
  return (
    <Box sx={{ mb: 1.5 }}>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'start' }}>
        <Chip size="small" variant="outlined" label={label} />
        <Typography component="h4" sx={{ flex: 1, minWidth: 0, fontWeight: 600, overflowWrap: 'anywhere' }}>
          {question.titulo}
          {question.obrigatoria && (
            <Box component="span" title="Obrigatória" sx={{ color: 'error.main' }}>
              {' *'}
            </Box>
          )}
        </Typography>
        {showScore && formatScore(score) && <ScoreChip {...score} unit="pts" />}
      </Stack>
      <ChipRow sx={{ mt: 0.5 }}>
        {showScore && question.pontua && <WeightChip weight={question.peso} />}
        {exige_foto && (
          <Chip
            size="small"
            variant="outlined"
            label={minimo_fotos > 0 ? `Foto obrigatória · mín. ${minimo_fotos}` : 'Foto obrigatória'}
          />
        )}
      </ChipRow>
      {question.descricao && (
        <Stack direction="row" spacing={0.5} sx={{ mt: 0.5, color: 'text.secondary' }}>
          <InfoIcon fontSize="small" aria-hidden />
          <Typography variant="body2">{question.descricao}</Typography>
        </Stack>
      )}
    </Box>
  );
}

/**
 * Takes the card's props plus the prepared `onCompare`, so it doesn't build the comparison a
 * second time.
 */
function AttachedEvidence(props: DetailedQuestionProps & { onCompare?: () => void }) {
  const { question, photos, ...media } = props.report;
  // `DetailedAnswerValue` already shows a signature or files that are the answer itself
  const signature = question.tipo_pergunta_codigo === 'ASSINATURA' ? undefined : media.signature;
  // An empty list instead of undefined, because the length is read below.
  const files = question.tipo_pergunta_codigo === 'ARQUIVO' ? [] : media.files;
  // Counts after the exclusions above, so that the heading matches the list under it: a file
  // question with 1 photo and 2 files shows "(1)".
  const count = photos.length + files.length + (signature ? 1 : 0);
  return (
    <QuestionEvidence
      {...{ question, photos, signature, files }}
      heading={<Typography variant="caption">Evidências anexadas ({count})</Typography>}
      onPreviewMedia={props.onPreviewMedia}
      onCompare={props.onCompare}
    />
  );
}
