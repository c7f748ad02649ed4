import { CacheProvider } from '@emotion/react';
import { CssBaseline } from '@mui/material';
// the one of `@mui/material` brings the code of themes that change by day and night
import { ThemeProvider } from '@mui/system';
import { QueryClientProvider } from '@tanstack/react-query';
import { Suspense, useEffect } from 'react';
import { createBrowserRouter, Outlet } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { recordPerfTrace } from '../boot/perfTrace';
import { appRoutes } from './AppRoutes';
import { AndroidBackHandler } from './core/exit/AndroidBackHandler';
import { ProtectedExitProvider } from './core/exit/ProtectedExit';
import { dropStrayClicks } from './core/presses/secondClicks';
import { dropOpeningRelease } from './core/presses/slowPresses';
import { holdResponsesDuringPress } from './core/presses/steadyPress';
import { queryClient } from './core/queryClient';
import { MoveProgress, ProgressLine } from './core/routes/MoveProgress';
import { movesCountedOnce } from './core/routes/movesCountedOnce';
import { ScreenFailure } from './core/routes/ScreenFailure';
import { AuthProvider } from './core/session/AuthProvider';
import { useAuth } from './core/session/authContext';
import { styleCache } from './core/styleCache';
import { SyncSchedulerBridge } from './core/sync/SyncSchedulerBridge';
import { theme } from './core/theme';
import { followFocus } from './core/widgets/focus/focusPlace';
import { keepTypedFieldInView } from './core/widgets/forms/typedFieldInView';

/** Loaded after the first screen of whoever is signed in. Taking a photo starts the sending in any case. */
function EvidenceSending() {
  const isSignedIn = useAuth().session !== null;
  useEffect(() => {
    if (!isSignedIn) return;
    import('../offline/evidence/evidenceQueue').then(
      ({ startEvidenceQueue }) => startEvidenceQueue(),
      () => {},
    );
  }, [isSignedIn]);
  return null;
}

/** What lives as long as the page, around and beside every screen. */
function Root() {
  return (
    <ProtectedExitProvider>
      <AuthProvider>
        <AndroidBackHandler />
        <SyncSchedulerBridge />
        <EvidenceSending />
        <MoveProgress router={router} />
        <Suspense fallback={<ProgressLine />}>
          <Outlet />
        </Suspense>
      </AuthProvider>
    </ProtectedExitProvider>
  );
}

const router = movesCountedOnce(
  createBrowserRouter([{ element: <Root />, errorElement: <ScreenFailure />, children: appRoutes }]),
);

export function App() {
  useEffect(() => recordPerfTrace('boot', 'READY'), []);
  useEffect(keepTypedFieldInView, []);
  useEffect(followFocus, []);
  useEffect(holdResponsesDuringPress, []);
  useEffect(dropStrayClicks, []);
  useEffect(dropOpeningRelease, []);
  return (
    <CacheProvider value={styleCache}>
      <ThemeProvider theme={theme}>
        <CssBaseline />
        <QueryClientProvider client={queryClient}>
          <RouterProvider router={router} />
        </QueryClientProvider>
      </ThemeProvider>
    </CacheProvider>
  );
}
