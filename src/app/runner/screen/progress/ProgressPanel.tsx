import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { memo } from 'react';
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { visibleQuestions } from '../../state/visibleForm';
import { useRunner, useRunnerState } from '../runnerContext';
import { useRunnerProgress } from '../useRunnerProgress';
import { useShownPage } from '../useVisibleForm';
import { CompactProgress } from './CompactProgress';
import { describeSaveStatus, type SaveStatus } from './describeSaveStatus';
import { FullProgress } from './FullProgress';
import { SaveIndicator } from './SaveIndicator';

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
    saveStatus: useSaveStatus(progress),
  };
  if (isInAndroidApp) return <CompactProgress {...panel} />;
  return (
    <>
      {isWide ? <FullProgress {...panel} /> : <CompactProgress {...panel} />}
      <SaveIndicator saveStatus={panel.saveStatus} />
    </>
  );
});

function useSaveStatus(progress: RunnerProgress): SaveStatus | null {
  const tone = useRunnerState((state) => describeSaveStatus(state, progress)?.tone);
  const text = useRunnerState((state) => describeSaveStatus(state, progress)?.text);
  const sentence = useRunnerState((state) => describeSaveStatus(state, progress)?.sentence);
  return tone && text && sentence ? { tone, text, sentence } : null;
}
