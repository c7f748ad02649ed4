/*
 * Renders the head card of an execution's result: number, status and review chips, then the title
 * with the score, two grids of facts, the caller's chips and the final remark. The texts come from
 * the functions in `executionFacts`, so the components here decide only what is shown and how it
 * is laid out. `ExecutionOverview` hands name and text pairs to `LabelledValueGrid` and the score
 * texts to `GradeAndPoints`, and none of them keeps state.
 */
import { Box, Chip, Paper, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { ExecutionStatus } from '../../../../form/records/executionRecords';
import { getStatusDisplay, REVIEW_STATUSES } from '../../../../form/statuses';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { StatusChip } from '../../../core/widgets/chips/StatusChip';
import type { LoadedResult } from '../useExecutionResult';
import {
  formatGradeAndPoints,
  formatReviewSummary,
  isScoreVisible,
  listExecutionDates,
  listExecutionPeople,
} from './executionFacts';

interface ExecutionOverviewProps {
  result: LoadedResult;
  /**
   * The status chip shows this value and not the status inside `result`, so the caller decides
   * which one counts.
   */
  status: ExecutionStatus;
  onShowHistory: () => void;
  /** Chips that link to the tabs below. */
  children: ReactNode;
}

/** Card with an execution's status, score, people and dates. */
export function ExecutionOverview({ result, status, onShowHistory, children }: ExecutionOverviewProps) {
  // `timeline.data` may still be undefined on the first renders. The card doesn't wait for it, as
  // `listExecutionPeople` then takes the executor from the execution itself.
  const { structure, review, timeline } = result;
  const { execution } = structure;
  const words = usePortalWords();
  return (
    <Paper variant="outlined" data-testid="execution-general" sx={{ p: 2, mb: 2 }}>
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
        <Chip size="small" variant="outlined" label={formatExecutionNumber(execution.numero_execucao)} />
        <StatusChip value={status} />
        {review && (
          <Chip
            size="small"
            color={getStatusDisplay(REVIEW_STATUSES, review.status).color}
            label={formatReviewSummary(review, words)}
            onClick={onShowHistory}
          />
        )}
      </Stack>
      <Stack
        direction="row"
        useFlexGap
        spacing={2}
        sx={{ flexWrap: 'wrap', justifyContent: 'space-between', alignItems: 'baseline', my: 1 }}
      >
        <Typography component="h1" variant="h5" sx={{ fontWeight: 800, overflowWrap: 'anywhere' }}>
          {execution.formulario_nome || `Detalhes de ${words.execution}`}
        </Typography>
        {isScoreVisible(execution) && <GradeAndPoints texts={formatGradeAndPoints(execution)} />}
      </Stack>
      <LabelledValueGrid
        facts={listExecutionPeople(execution, timeline.data, words)}
        columns={{ md: 'repeat(2, minmax(0, 1fr))' }}
        testId="execution-header-meta-groups"
      />
      <LabelledValueGrid
        facts={listExecutionDates(execution)}
        columns={{ sm: 'repeat(3, auto)' }}
        testId="execution-header-dates-row"
      />
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', mt: 1.5 }}>
        {children}
      </Stack>
      {execution.observacao_final && (
        <Box sx={{ mt: 1.5 }}>
          <Typography variant="caption" color="textSecondary">
            Observação final:
          </Typography>
          <Typography sx={{ fontStyle: 'italic', whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>
            “{execution.observacao_final}”
          </Typography>
        </Box>
      )}
    </Paper>
  );
}

/**
 * Expects the grade first and the points second, in the order of `formatGradeAndPoints`. That
 * function leaves out the points if one of the two numbers is null; `points` is then undefined and
 * its span stays empty.
 */
function GradeAndPoints({ texts: [grade, points] }: { texts: string[] }) {
  return (
    <Box data-testid="execution-score-indicator">
      <Typography component="span" sx={{ fontWeight: 700, mr: 1 }}>
        {grade}
      </Typography>
      <Typography component="span" variant="body2" color="textSecondary">
        {points}
      </Typography>
    </Box>
  );
}

interface LabelledValueGridProps {
  /**
   * The names also serve as React keys, so they must differ within one grid. Texts may repeat, for
   * example when the same person is assignee and executor.
   */
  facts: [name: string, text: string][];
  /**
   * Template for each breakpoint and the widths above it. Below the smallest one given there is no
   * template, so the facts stack in a single column.
   */
  columns: Partial<Record<'sm' | 'md', string>>;
  testId: string;
}

function LabelledValueGrid({ facts, columns, testId }: LabelledValueGridProps) {
  return (
    <Box
      data-testid={testId}
      sx={{
        display: 'grid',
        gridTemplateColumns: columns,
        justifyContent: 'start',
        columnGap: 4,
        rowGap: 0.5,
        mb: 0.5,
        typography: 'body2',
      }}
    >
      {facts.map(([name, text]) => (
        <Box key={name} sx={{ overflowWrap: 'anywhere' }}>
          <Box component="span" sx={{ color: 'text.secondary' }}>
            {name}:
          </Box>{' '}
          {text}
        </Box>
      ))}
    </Box>
  );
}
