import { Box } from '@mui/material';
import { useRunner } from '../runnerContext';
import { useRunnerProgress } from '../useRunnerProgress';
import { CompactProgress, type ProgressPanelProps } from './CompactProgress';
import { FullProgress, type FullProgressProps } from './FullProgress';
import { SaveIndicator } from './SaveIndicator';

/** Where one is in the form, and whether all of it is safe: little on a phone, more at a desk. */
export function ProgressPanel(props: Omit<FullProgressProps, keyof Pick<ProgressPanelProps, 'progress'>>) {
  const { isInAndroidApp } = useRunner().runner.world;
  const panel = { ...props, progress: useRunnerProgress() };
  if (isInAndroidApp) return <CompactProgress {...panel} />;
  return (
    <>
      <Box sx={{ display: { xs: 'contents', sm: 'none' } }}>
        <CompactProgress {...panel} />
      </Box>
      <Box sx={{ display: { xs: 'none', sm: 'contents' } }}>
        <FullProgress {...panel} />
      </Box>
      <SaveIndicator progress={panel.progress} />
    </>
  );
}
