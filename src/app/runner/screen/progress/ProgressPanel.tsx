import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { useRunner, useRunnerState } from '../runnerContext';
import { useRunnerProgress } from '../useRunnerProgress';
import { CompactProgress } from './CompactProgress';
import { FullProgress, type FullProgressProps } from './FullProgress';
import { SaveIndicator } from './SaveIndicator';
import { type SaveLook, saveLook } from './saveLook';

/** Where one is in the form, and whether all of it is safe: little on a phone, more at a desk. */
export function ProgressPanel(props: Omit<FullProgressProps, 'progress' | 'look'>) {
  const { isInAndroidApp } = useRunner().runner.world;
  const progress = useRunnerProgress();
  const isWide = useMediaQuery<Theme>((theme) => theme.breakpoints.up('sm'));
  const panel = { ...props, progress, look: useSaveLook(progress) };
  if (isInAndroidApp) return <CompactProgress {...panel} />;
  return (
    <>
      {isWide ? <FullProgress {...panel} /> : <CompactProgress {...panel} />}
      <SaveIndicator look={panel.look} />
    </>
  );
}

function useSaveLook(progress: RunnerProgress): SaveLook | null {
  const tone = useRunnerState((state) => saveLook(state, progress)?.tone);
  const text = useRunnerState((state) => saveLook(state, progress)?.text);
  const sentence = useRunnerState((state) => saveLook(state, progress)?.sentence);
  return tone && text && sentence ? { tone, text, sentence } : null;
}
