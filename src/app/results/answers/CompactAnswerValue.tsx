/*
 * Renders an answer in the little space of a compact question. A rating that has a value is
 * handled first and returns early. Other answers become a wrapping line of signature chip, file
 * cards and texts, with a description of the hidden answer when none of these exist.
 */
import { Chip, Stack, Typography } from '@mui/material';
import { formatRating } from '../../../form/answerTexts';
import { answerKindOf } from '../../../form/questionTypes';
import { notaInputRules } from '../../../form/scores/ratings';
import { AttachmentCard } from '../../core/media/AttachmentCard';
import { describeHiddenAnswer, formatQuestionAnswer } from './answeredQuestions';
import { ReadOnlyStars } from './ReadOnlyStars';
import type { QuestionReport } from './reportContent';

export function CompactAnswerValue(report: QuestionReport) {
  const { question, answer, signature, files } = report;
  const texts = formatQuestionAnswer(report);
  const rating = answerKindOf(question) === 'rating' ? answer?.valor_numero : null;
  // Compared with null because a rating of 0 is an answer too.
  if (rating != null) {
    const { mode, max } = notaInputRules(question);
    // Only whole stars can be drawn, so 3.6 fills four of them, while the text beside them is made
    // from the unrounded value.
    return (
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
        {mode === 'ESTRELAS' && <ReadOnlyStars count={Math.round(rating)} max={max} />}
        <span>{formatRating(question, rating)}</span>
      </Stack>
    );
  }
  // Photos are not tested here, as `CompactEvidence` shows them: a photo question without texts
  // gets "Fotografia registrada" as its answer.
  if (!signature && files.length === 0 && texts.length === 0) return describeHiddenAnswer(report);
  return (
    <Stack direction="row" useFlexGap spacing={0.5} sx={{ flexWrap: 'wrap' }}>
      {signature && <Chip size="small" label="Assinatura coletada" />}
      {files.map((file) => (
        <AttachmentCard key={file.id} item={file} compact />
      ))}
      {texts.map((text) =>
        answerKindOf(question) === 'choice' ? (
          <Chip key={text} size="small" variant="outlined" label={text} sx={WRAPPING_CHIP} />
        ) : (
          <Typography key={text} variant="body2" sx={{ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>
            {text}
          </Typography>
        ),
      )}
    </Stack>
  );
}

/** Options may be whole sentences, so their chips wrap. */
const WRAPPING_CHIP = { height: 'auto', '& .MuiChip-label': { whiteSpace: 'normal', py: 0.25 } };
