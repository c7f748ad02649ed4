/*
 * Draws the narrow progress panel: title, answer count, distance, upload queue and a thin bar.
 * Title, page, progress and save status come from the parent, while hooks read the rest from the
 * runner. The save status appears here just for an error in an execution that can be edited.
 */
import { Box, LinearProgress, Stack, Typography } from '@mui/material';
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { isEditable, isLocalFirst } from '../../state/runnerFacts';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import type { SaveStatus } from './describeSaveStatus';
import { SaveStatusIcon } from './SaveStatusIcon';
import { UploadQueueSummary } from './UploadQueueSummary';
import { useSavedProgress } from './useSavedProgress';
import { useTargetDistanceText } from './useTargetDistanceText';

export interface ProgressPanelProps {
  /** Empty if the page has no section. */
  pageTitle: string;
  /**
   * `index` counts from zero: without a title, index 2 is shown as "Seção 3".
   */
  page: { index: number; count: number };
  progress: RunnerProgress;
  saveStatus: SaveStatus | null;
}

/** Progress for phones: the current section, and how many answers are saved. */
export function CompactProgressPanel({ pageTitle, page, progress, saveStatus }: ProgressPanelProps) {
  const { deps } = useRunnerContext().runner;
  const isPhoneCopy = useRunnerState(isLocalFirst);
  // The rights are not part of the state, so the selector takes them from `deps`.
  const canEdit = useRunnerState((state) => isEditable(state, deps.rights));
  const share = useSavedProgress(progress);
  const distance = useTargetDistanceText();
  // For a local-first execution, the text shows the same count as the share behind the bar.
  // Otherwise it shows `progress.answered` while the bar keeps using `share.percent`, so text and
  // bar then draw on different figures.
  const count = isPhoneCopy ? share.count : progress.answered;
  return (
    <Box
      sx={{
        bgcolor: 'background.paper',
        borderBottom: 1,
        borderColor: 'divider',
        px: 2,
        py: 1,
        mx: -2,
      }}
    >
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        <Typography component="h2" variant="subtitle2" noWrap sx={{ flex: 1 }}>
          {pageTitle || `Seção ${page.index + 1}`}
        </Typography>
        {canEdit && saveStatus?.tone === 'error' && (
          <Stack direction="row" spacing={0.5} sx={{ alignItems: 'center', color: 'error.main' }}>
            <SaveStatusIcon tone={saveStatus.tone} />
            <Typography variant="caption">{saveStatus.text}</Typography>
          </Stack>
        )}
      </Stack>
      <Typography variant="caption" component="div">
        {[`${count} de ${progress.total}`, distance].filter(Boolean).join(' · ')}
      </Typography>
      <UploadQueueSummary />
      <LinearProgress
        variant="determinate"
        value={share.percent}
        aria-label="Respostas gravadas"
        sx={{ height: 4, borderRadius: 2 }}
      />
    </Box>
  );
}
