/*
 * Gathers the current page, the form's progress and the save status once, and passes them to the
 * panel that fits the window. The Android app gets the compact panel at any width; elsewhere,
 * windows from the `sm` breakpoint up get the full one. Outside the app, the save status also goes
 * to a popup.
 */
import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { memo } from 'react';
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { StickyPanel } from '../../../core/widgets/StickyPanel';
import { questionsIn } from '../../state/runnerState';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import { useFormProgress } from '../useFormProgress';
import { useCurrentPage } from '../useVisibleForm';
import { CompactProgressPanel } from './CompactProgressPanel';
import { describeSaveStatus, type SaveStatus } from './describeSaveStatus';
import { FullProgressPanel } from './FullProgressPanel';
import { SaveStatusPopup } from './SaveStatusPopup';

/** Shows the current section and whether all answers are saved: briefly on phones, in detail in wide windows. */
export const ProgressPanel = memo(function ProgressPanel() {
  const { isInAndroidApp } = useRunnerContext().runner.deps;
  const { filling, index, sections } = useCurrentPage();
  const progress = useFormProgress();
  const isWide = useMediaQuery<Theme>((theme) => theme.breakpoints.up('sm'));
  // Shared by both layouts, though the compact panel makes no use of `questionCount`. Without
  // sections the title is an empty string, for which each panel has its own fallback text.
  const panel = {
    pageTitle: sections.map(({ nome }) => nome).join(' · '),
    questionCount: questionsIn(sections).length,
    page: { index, count: filling.pages.length },
    progress,
    saveStatus: useSaveStatus(progress),
  };
  return (
    <>
      {isInAndroidApp || !isWide ? (
        <StickyPanel top={isInAndroidApp ? 52 : 56} minWindowHeight={481}>
          <CompactProgressPanel {...panel} />
        </StickyPanel>
      ) : (
        <StickyPanel top={80} minWindowHeight={641}>
          <FullProgressPanel {...panel} />
        </StickyPanel>
      )}
      {!isInAndroidApp && <SaveStatusPopup saveStatus={panel.saveStatus} />}
    </>
  );
});

/**
 * Selects the three parts one by one, so that unchanged parts compare as equal, and joins them
 * into an object that is new on each render.
 */
function useSaveStatus(progress: RunnerProgress): SaveStatus | null {
  const tone = useRunnerState((state) => describeSaveStatus(state, progress)?.tone);
  const text = useRunnerState((state) => describeSaveStatus(state, progress)?.text);
  const sentence = useRunnerState((state) => describeSaveStatus(state, progress)?.sentence);
  // An empty part counts as a missing one: the result is either complete or null.
  return tone && text && sentence ? { tone, text, sentence } : null;
}
