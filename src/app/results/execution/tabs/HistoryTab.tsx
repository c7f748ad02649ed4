/*
 * Shows the timeline of an execution's events and, if it has a review, the review's status beside
 * it. Events name options by id, so the labels are collected here and passed to the timeline.
 */
import { Alert, Box } from '@mui/material';
import { useMemo } from 'react';
import { errorText } from '../../../../client/errors';
import { allIdsOf } from '../../../../form/formItems';
import { type FormSection, parseFormSnapshot } from '../../../../form/records/formRecords';
import { ExecutionHistoryTimeline } from '../../../core/timeline/execution/ExecutionHistoryTimeline';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import type { LoadedResult } from '../useExecutionResult';
import { ReviewStatusPanel } from './ReviewStatusPanel';

export function HistoryTab({ result }: { result: LoadedResult }) {
  const { structure, timeline, review, isOffline } = result;
  const words = usePortalWords();
  // the form's snapshot still has options that the server's report leaves out
  const optionLabels = useMemo(() => {
    // Parsing the snapshot is memoised by `structure`, so that polling the history doesn't repeat
    // it.
    const { secoes } = parseFormSnapshot(structure.execution.formulario_snapshot);
    // The snapshot comes last, so its label wins if both sources have the same id.
    return mapOptionIdsToLabels([...structure.sections, ...secoes]);
  }, [structure]);
  // Events that were loaded before stay visible offline. `isLoadingError` is true only if the
  // first load failed, so a failed poll doesn't replace the timeline with an error.
  return (
    <Box
      data-testid="execution-history-tab"
      sx={{
        display: 'grid',
        gap: 3,
        gridTemplateColumns: {
          xs: 'minmax(0, 1fr)',
          lg: review ? 'minmax(0, 2fr) minmax(0, 1fr)' : 'minmax(0, 1fr)',
        },
        alignItems: 'start',
      }}
    >
      <div data-testid="execution-timeline-column">
        {isOffline && !timeline.data ? (
          <Alert severity="info">O histórico é carregado quando houver conexão.</Alert>
        ) : (
          <ExecutionHistoryTimeline
            events={timeline.data ?? []}
            loading={timeline.isLoading}
            error={timeline.isLoadingError ? errorText(timeline.error) : ''}
            onRetry={() => void timeline.refetch()}
            optionLabels={optionLabels}
          />
        )}
      </div>
      {review && <ReviewStatusPanel review={review} title={words.Review} />}
    </Box>
  );
}

/** Maps each id of an option to its label, as phones may report any of its ids. */
function mapOptionIdsToLabels(sections: readonly FormSection[]): Map<string, string> {
  const options = sections.flatMap((section) => section.questions).flatMap((question) => question.options);
  // An option with the ids `a` and `b` and the label " Sim " gives two entries, both "Sim". If an
  // id occurs again, the later label replaces the earlier one.
  return new Map(
    options.flatMap((option) => allIdsOf(option).map((id) => [id, option.descricao.trim()] as const)),
  );
}
