import { Fade, Paper, Typography } from '@mui/material';
import { useEffect, useState } from 'react';
import { LOW_WINDOW } from '../../../core/theme';
import { unconfirmedAnswersText } from '../notices/unsavedAnswersText';
import { useRunnerState } from '../runnerContext';
import type { SaveStatus } from './describeSaveStatus';
import { SaveStatusIcon } from './SaveStatusIcon';

/** Milliseconds for which a successful save is shown: longer, it would only cover the answers. */
const SUCCESS_DURATION = 4000;

/** Shows the last save in the corner of a browser window, as users look at their answer, not at the panel above. */
export function SaveStatusPopup({ saveStatus }: { saveStatus: SaveStatus | null }) {
  const isSettled = saveStatus?.tone === 'success' || saveStatus?.tone === 'warning';
  const isNew = useIsRecentlySaved(isSettled);
  const isUnconfirmed = useRunnerState((state) => unconfirmedAnswersText(state) !== '');
  if (!saveStatus) return null;
  const hasFailed = saveStatus.tone === 'error';
  /** Whether a notice near the footer explains the problem. */
  const isExplained = hasFailed || isUnconfirmed;
  return (
    <Fade in={!isSettled || isNew} unmountOnExit>
      <Paper
        elevation={4}
        sx={{
          position: 'fixed',
          right: { xs: 16, sm: 24 },
          // above the footer, and above the notice if there is one
          bottom: isExplained ? 176 : 96,
          zIndex: 'appBar',
          // lets clicks through to the page below
          pointerEvents: 'none',
          // hidden if a notice fills a narrow screen, as the progress panel also shows the save
          display: { xs: isExplained ? 'none' : 'flex', sm: 'flex' },
          alignItems: 'center',
          gap: 1,
          px: 1.5,
          py: 1,
          border: 1,
          borderColor: hasFailed ? 'error.main' : 'divider',
          // hidden while the phone's keyboard is open, as the field needs the space
          [LOW_WINDOW]: { display: 'none' },
        }}
      >
        <SaveStatusIcon tone={saveStatus.tone} />
        <Typography variant="body2">{saveStatus.sentence}</Typography>
      </Paper>
    </Fade>
  );
}

function useIsRecentlySaved(isSettled: boolean): boolean {
  const [isNew, setIsNew] = useState(true);
  useEffect(() => {
    if (!isSettled) return;
    setIsNew(true);
    const timer = setTimeout(() => setIsNew(false), SUCCESS_DURATION);
    return () => clearTimeout(timer);
  }, [isSettled]);
  return isNew;
}
