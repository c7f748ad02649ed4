import { Fade, Paper, Typography } from '@mui/material';
import { useEffect, useState } from 'react';
import { LOW_WINDOW } from '../../../core/theme';
import { unconfirmedNotice } from '../notices/unsavedNotice';
import { useRunnerState } from '../runnerContext';
import { SaveIcon } from './SaveIcon';
import type { SaveLook } from './saveLook';

/** Milliseconds for which a successful save is shown: longer, it would only cover the answers. */
const GOOD_NEWS = 4000;

/** Shows the last save in the corner of a browser window, as users look at their answer, not at the panel above. */
export function SaveIndicator({ look }: { look: SaveLook | null }) {
  const isSettled = look?.tone === 'success' || look?.tone === 'warning';
  const isNew = useIsNew(isSettled);
  const isLate = useRunnerState((state) => unconfirmedNotice(state) !== '');
  if (!look) return null;
  const hasFailed = look.tone === 'error';
  /** A notice in the same place explains the problem. */
  const isExplained = hasFailed || isLate;
  return (
    <Fade in={!isSettled || isNew} unmountOnExit>
      <Paper
        elevation={4}
        sx={{
          position: 'fixed',
          right: { xs: 16, sm: 24 },
          // above the footer, and above that notice
          bottom: isExplained ? 176 : 96,
          zIndex: 'appBar',
          // clicks reach what is below it
          pointerEvents: 'none',
          // on narrow screens the notice is taller, and the progress panel shows the save, too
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
        <SaveIcon tone={look.tone} />
        <Typography variant="body2">{look.sentence}</Typography>
      </Paper>
    </Fade>
  );
}

function useIsNew(isSettled: boolean): boolean {
  const [isNew, setIsNew] = useState(true);
  useEffect(() => {
    if (!isSettled) return;
    setIsNew(true);
    const timer = setTimeout(() => setIsNew(false), GOOD_NEWS);
    return () => clearTimeout(timer);
  }, [isSettled]);
  return isNew;
}
