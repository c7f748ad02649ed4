import { Box } from '@mui/material';
import { useSyncExternalStore } from 'react';
import { type DataRouter, useLocation } from 'react-router';

/** Progress bar for slow navigation: the former screen stays until the files of the next one have loaded. */
export function NavigationProgress({ router }: { router: DataRouter }) {
  const targetLocation = useSyncExternalStore(router.subscribe, () => router.state.location);
  return targetLocation.key === useLocation().key ? null : <ProgressLine />;
}

/** Appears after 200 ms, as most files have loaded by then. */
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
