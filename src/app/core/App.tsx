/*
 * Sets up what surrounds the screens: one router, made when the module loads, and `App`, which
 * gives it the styles, the theme and the query cache. The router renders `Root` around
 * `appRoutes`, so the session provider and the helpers beside the screens outlast a navigation.
 * Once it is mounted, `App` also starts the page-wide helpers and the sending of evidence.
 */
import { CacheProvider } from '@emotion/react';
import { CssBaseline, ThemeProvider } from '@mui/material';
import { QueryClientProvider } from '@tanstack/react-query';
import { Suspense, useEffect } from 'react';
import { createBrowserRouter, Outlet } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { recordPerfTrace } from '../../boot/perfTrace';
import { AndroidBackHandler } from './exit/AndroidBackHandler';
import { ProtectedExitProvider } from './exit/ProtectedExit';
import { queryClient } from './queryClient';
import { appRoutes } from './routes/AppRoutes';
import { MoveProgress, ProgressLine } from './routes/MoveProgress';
import { movesCountedOnce } from './routes/movesCountedOnce';
import { ScreenFailure } from './routes/ScreenFailure';
import { AuthProvider } from './session/AuthProvider';
import { keepPressedInPlace } from './steadyPress';
import { styleCache } from './styleCache';
import { SyncSchedulerBridge } from './sync/SyncSchedulerBridge';
import { theme } from './theme';
import { followFocus } from './widgets/focus/focusPlace';
import { keepTypedFieldInView } from './widgets/forms/typedFieldInView';
import { dropStrayClicks } from './widgets/strayClicks';

export { fetchScreen } from './routes/fetchScreen';

/** Loaded after the first screen, which shouldn't wait for it. Taking a photo starts the sending in any case. */
function sendEvidence(): void {
  // A failed import is swallowed, so that it doesn't surface as an unhandled rejection.
  import('../../offline/evidence/evidenceQueue').then(
    ({ startEvidenceQueue }) => startEvidenceQueue(),
    () => {},
  );
}

/** What lives as long as the page, around and beside every screen. */
function Root() {
  // `Suspense` encloses only the outlet: while a screen's code loads, the providers and helpers
  // stay mounted and the progress line takes the screen's place.
  return (
    <ProtectedExitProvider>
      <AuthProvider>
        <AndroidBackHandler />
        <SyncSchedulerBridge />
        <MoveProgress router={router} />
        <Suspense fallback={<ProgressLine />}>
          <Outlet />
        </Suspense>
      </AuthProvider>
    </ProtectedExitProvider>
  );
}

/**
 * Must stay outside the components, as a new router at each rendering would lose the navigation
 * state. `Root` can name it further up because it reads it only when rendered.
 */
const router = movesCountedOnce(
  createBrowserRouter([{ element: <Root />, errorElement: <ScreenFailure />, children: appRoutes }]),
);

export function App() {
  useEffect(() => recordPerfTrace('boot', 'READY'), []);
  // React takes a function returned by an effect as its cleanup, so the return values of the
  // functions passed here matter.
  useEffect(keepTypedFieldInView, []);
  useEffect(followFocus, []);
  useEffect(keepPressedInPlace, []);
  useEffect(dropStrayClicks, []);
  useEffect(sendEvidence, []);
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
