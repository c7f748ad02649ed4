import { Box } from '@mui/material';
import { useSyncExternalStore } from 'react';
import { type DataRouter, useLocation } from 'react-router';

/**
 * A screen stays in view until the next one has its files. That is mostly at once; on a slow line this shows
 * that the click was heard.
 */
export function MoveProgress({ router }: { router: DataRouter }) {
  const wanted = useSyncExternalStore(router.subscribe, () => router.state.location);
  return wanted.key === useLocation().key ? null : <ProgressLine />;
}

/** Most files are there before anybody would notice a line, so it comes late. */
export function ProgressLine() {
  return (
    <Box
      role="progressbar"
      aria-label="Carregando..."
      sx={{
        position: 'fixed',
        zIndex: 'tooltip',
        inset: 'env(safe-area-inset-top) 0 auto',
        height: 3,
        background: 'linear-gradient(90deg, #0f766e, #5eead4, #0f766e) 0 / 50%',
        animation: 'progress-line-move 1s linear infinite, progress-line-appear 200ms 200ms both',
        '@keyframes progress-line-move': { to: { backgroundPositionX: '100%' } },
        '@keyframes progress-line-appear': { from: { opacity: 0 } },
      }}
    />
  );
}
