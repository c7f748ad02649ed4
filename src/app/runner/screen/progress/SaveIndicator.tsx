import { Fade, Paper, Typography } from '@mui/material';
import { useEffect, useState } from 'react';
import { LOW_WINDOW } from '../../../core/theme';
import { unconfirmedNotice } from '../notices/unsavedNotice';
import { useRunnerState } from '../runnerContext';
import { SaveIcon } from './SaveIcon';
import type { SaveLook } from './saveLook';

/** Milliseconds for which a save that went well is told: longer, it would only cover the answers. */
const GOOD_NEWS = 4000;

/** What became of the last answer, in the corner of a browser: the eyes are on the answer, not on the panel above. */
export function SaveIndicator({ look }: { look: SaveLook | null }) {
  const isSettled = look?.tone === 'success' || look?.tone === 'warning';
  const isNew = useIsNew(isSettled);
  const isLate = useRunnerState((state) => unconfirmedNotice(state) !== '');
  if (!look) return null;
  const hasFailed = look.tone === 'error';
  /** A notice says more, where this would stand. */
  const isExplained = hasFailed || isLate;
  return (
    <Fade in={!isSettled || isNew} unmountOnExit>
      <Paper
        elevation={4}
        sx={{
          position: 'fixed',
          right: { xs: 16, sm: 24 },
          // above the buttons that lead on, and above that notice
          bottom: isExplained ? 176 : 96,
          zIndex: 'appBar',
          // whatever it covers can still be clicked
          pointerEvents: 'none',
          // on a narrow screen the notice has many lines, and the head of the page tells of the save, too
          display: { xs: isExplained ? 'none' : 'flex', sm: 'flex' },
          alignItems: 'center',
          gap: 1,
          px: 1.5,
          py: 1,
          border: 1,
          borderColor: hasFailed ? 'error.main' : 'divider',
          // the keyboard is open: the field being typed in needs the room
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
