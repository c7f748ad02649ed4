/*
 * Shows the executor's observation followed by those of the reviewers, each as a block with a
 * caption. The blocks of the current review round are highlighted. Nothing is rendered, not even
 * the title, if there are no observations.
 */
import { Box, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { ReviewObservation } from '../../../form/records/reviewRecords';
import { reviewCycleLabel } from '../../../text/words/reviewCycles';

interface AnswerObservationsProps {
  executorObservation?: string | null;
  reviewerObservations: readonly ReviewObservation[];
  /** The review's current round; by default, the latest with an observation. */
  currentRodada?: number;
  /** Heading above all observations. If set, the worker's own observation is captioned just "Executor". */
  title?: string;
}

export function AnswerObservations(props: AnswerObservationsProps) {
  const { executorObservation, reviewerObservations, title } = props;
  // Rounds 1, 3 and 2 give 3, so the third is highlighted. The leading 1 keeps the result finite
  // for an empty list, where `Math.max` would return -Infinity.
  const { currentRodada = Math.max(1, ...reviewerObservations.map(({ rodada }) => rodada)) } = props;
  // Text of spaces alone counts as no observation. Trimming serves only this test; the text is
  // shown as it was entered.
  const isFromExecutor = Boolean(executorObservation?.trim());
  if (!isFromExecutor && reviewerObservations.length === 0) return null;
  return (
    <Stack spacing={0.5}>
      {title && <Typography variant="caption">{title}</Typography>}
      {isFromExecutor && (
        <Observation caption={title ? 'Executor' : 'Observação do executor'}>
          {executorObservation}
        </Observation>
      )}
      {reviewerObservations.map((observation) => (
        <Observation
          key={observation.id}
          caption={reviewCycleLabel(observation.rodada)}
          isCurrent={observation.rodada === currentRodada}
        >
          {observation.observacao}
        </Observation>
      ))}
    </Stack>
  );
}

interface ObservationProps {
  caption: string;
  isCurrent?: boolean;
  children: ReactNode;
}

/**
 * The highlight is purely visual: a coloured left border and background.
 */
export function Observation({ caption, isCurrent = false, children }: ObservationProps) {
  return (
    <Box
      sx={{
        px: 1,
        py: 0.5,
        borderLeft: 3,
        borderColor: isCurrent ? 'warning.main' : 'divider',
        bgcolor: isCurrent ? '#fff4e5' : 'grey.100',
      }}
    >
      <Typography variant="caption" sx={{ fontWeight: 600 }}>
        {caption}
      </Typography>
      <Typography variant="body2" sx={MULTILINE_TEXT}>
        {children}
      </Typography>
    </Box>
  );
}

/**
 * Keeps the line breaks that were typed, and breaks long words that would overflow the block.
 */
const MULTILINE_TEXT = { whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' };
