import CheckCircleOutlineIcon from '@mui/icons-material/CheckCircleOutlineOutlined';
import ErrorOutlineIcon from '@mui/icons-material/ErrorOutlined';
import WarningAmberIcon from '@mui/icons-material/WarningAmber';
import { CircularProgress, Fade, Paper, Typography } from '@mui/material';
import { useEffect, useState } from 'react';
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { saveProgress } from '../../session/runnerFacts';
import { useRunner, useRunnerState } from '../runnerContext';
import { saveStatusText } from './saveStatusText';

/** Milliseconds for which a save that went well is told: longer, it would only cover the answers. */
const GOOD_NEWS = 4000;

/** What became of the last answer, in the corner of a browser: the eyes are on the answer, not on the panel above. */
export function SaveIndicator({ progress }: { progress: RunnerProgress }) {
  const { world } = useRunner().runner;
  const save = useRunnerState(saveProgress);
  const text = useRunnerState((state) => saveStatusText(state, progress, world.identity !== null));
  const isNew = useIsNew(save);
  if (save === 'idle') return null;

  const isOnServer = progress.confirmed === progress.answered;
  const looks = {
    saving: { icon: <CircularProgress size={18} aria-hidden />, text: 'Salvando alterações...' },
    saved: {
      icon: isOnServer ? <CheckCircleOutlineIcon color="success" /> : <WarningAmberIcon color="warning" />,
      text,
    },
    error: { icon: <ErrorOutlineIcon color="error" />, text: 'Erro ao salvar. Verifique sua conexão.' },
  };
  const look = looks[save];
  return (
    <Fade in={save !== 'saved' || isNew} unmountOnExit>
      <Paper
        elevation={4}
        sx={{
          position: 'fixed',
          right: { xs: 16, sm: 24 },
          // above the buttons that lead on, and above the reason of a failure
          bottom: save === 'error' ? 176 : 96,
          zIndex: 'appBar',
          // whatever it covers can still be clicked
          pointerEvents: 'none',
          // on a narrow screen the reason has many lines, and the head of the page tells of the failure, too
          display: { xs: save === 'error' ? 'none' : 'flex', sm: 'flex' },
          alignItems: 'center',
          gap: 1,
          px: 1.5,
          py: 1,
          border: 1,
          borderColor: save === 'error' ? 'error.main' : 'divider',
          // the keyboard is open: the field being typed in needs the room
          '@media (max-height: 480px)': { display: 'none' },
        }}
      >
        {look.icon}
        <Typography variant="body2">{look.text}</Typography>
      </Paper>
    </Fade>
  );
}

function useIsNew(save: string): boolean {
  const [isNew, setIsNew] = useState(true);
  useEffect(() => {
    if (save !== 'saved') return;
    setIsNew(true);
    const timer = setTimeout(() => setIsNew(false), GOOD_NEWS);
    return () => clearTimeout(timer);
  }, [save]);
  return isNew;
}
