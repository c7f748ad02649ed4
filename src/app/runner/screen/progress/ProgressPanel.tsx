import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { memo } from 'react';
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { visibleQuestions } from '../../state/visibleForm';
import { useRunner, useRunnerState } from '../runnerContext';
import { useShownPage } from '../useFilling';
import { useRunnerProgress } from '../useRunnerProgress';
import { CompactProgress } from './CompactProgress';
import { FullProgress } from './FullProgress';
import { SaveIndicator } from './SaveIndicator';
import { type SaveLook, saveLook } from './saveLook';

/** Shows the current section and whether all answers are saved: briefly on phones, in detail in wide windows. */
export const ProgressPanel = memo(function ProgressPanel() {
  const { isInAndroidApp } = useRunner().runner.deps;
  const { filling, index, sections } = useShownPage();
  const progress = useRunnerProgress();
  const isWide = useMediaQuery<Theme>((theme) => theme.breakpoints.up('sm'));
  const panel = {
    pageTitle: sections.map(({ nome }) => nome).join(' · '),
    questionCount: sections.flatMap((section) => visibleQuestions(section, filling.rules)).length,
    page: { index, count: filling.pages.length },
    progress,
    look: useSaveLook(progress),
  };
  if (isInAndroidApp) return <CompactProgress {...panel} />;
  return (
    <>
      {isWide ? <FullProgress {...panel} /> : <CompactProgress {...panel} />}
      <SaveIndicator look={panel.look} />
    </>
  );
});

function useSaveLook(progress: RunnerProgress): SaveLook | null {
  const tone = useRunnerState((state) => saveLook(state, progress)?.tone);
  const text = useRunnerState((state) => saveLook(state, progress)?.text);
  const sentence = useRunnerState((state) => saveLook(state, progress)?.sentence);
  return tone && text && sentence ? { tone, text, sentence } : null;
}
