import { Alert, Paper, Stack, Typography } from '@mui/material';
import { type ReactNode, useState } from 'react';
import { ignorePressesOnMovedRows } from '../../core/presses/unseenContent';
import type { RunnerQuestionCardProps } from './cardProps';
import { questionTitleId } from './fieldNames';
import { QuestionHeader } from './QuestionHeader';
import { questionAnchorId } from './questionAnchor';
import { ReviewerGuidanceBox } from './ReviewerGuidanceBox';

type CardProps = Omit<RunnerQuestionCardProps, 'draft'>;

interface CardFrameProps extends CardProps {
  /** Shown only if the question has an illustration. */
  illustration: ReactNode;
  children: ReactNode;
}

/** Frame of a question around its answer. It gets no draft, so that typing doesn't re-render it. */
export function RunnerQuestionCard(props: CardFrameProps) {
  const { question, pending, required, illustration, children } = props;
  const issue = required ? pending?.label : (pending?.labelIfOptional ?? pending?.label);
  const [lastIssue, setLastIssue] = useState(issue);
  if (issue && issue !== lastIssue) setLastIssue(issue);
  return (
    <Paper
      id={questionAnchorId(question.id)}
      role="group"
      aria-labelledby={questionTitleId(question)}
      aria-invalid={issue ? true : undefined}
      tabIndex={-1}
      variant="outlined"
      sx={{
        p: 2,
        // skips the rendering of cards outside the viewport, as each rendered field slows down typing
        contentVisibility: 'auto',
        containIntrinsicSize: 'auto 160px',
        ...(issue && { borderColor: 'error.main', outline: 1, outlineColor: 'error.main' }),
      }}
    >
      <Stack ref={ignorePressesOnMovedRows} spacing={1.5}>
        <QuestionHeader {...props} />
        <ReviewGuidance {...props} />
        {lastIssue && (
          // keeps its space once corrected, as the answer would move away from the next tick or stroke
          <Alert severity="error" sx={{ visibility: issue ? 'visible' : 'hidden' }}>
            {lastIssue}
          </Alert>
        )}
        {question.descricao && (
          <Typography color="textSecondary" sx={{ whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}>
            {question.descricao}
          </Typography>
        )}
        {question.imagem_ilustrativa_caminho && illustration}
        {children}
      </Stack>
    </Paper>
  );
}

function ReviewGuidance({ reviewObservations, reviewObservation, currentRodada }: CardProps) {
  const single = reviewObservation ? [{ id: 'single', rodada: 1, observacao: reviewObservation }] : [];
  return <ReviewerGuidanceBox observations={reviewObservations ?? single} currentRodada={currentRodada} />;
}
