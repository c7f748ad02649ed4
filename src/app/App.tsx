/*
 * Assembles the program: style cache, theme and query client surround the router, and the router's
 * root layout holds what outlives a change of screen. The router is created once, when the module
 * loads, and wraps the layout around all routes. `RootLayout` can mention `router` before its
 * declaration because it reads it while rendering, when the constant has been set. Page-wide
 * behaviour for focus and presses is installed by effects of `App`.
 */
import { CacheProvider } from '@emotion/react';
import { CssBaseline } from '@mui/material';
// not the provider of `@mui/material`, which would add unused code for switching between light and dark themes
import { ThemeProvider } from '@mui/system';
import { QueryClientProvider } from '@tanstack/react-query';
import { Suspense, useEffect } from 'react';
import { createBrowserRouter, Outlet } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { recordPerfTrace } from '../boot/perfTrace';
import { appRoutes } from './AppRoutes';
import { AndroidBackHandler } from './core/exit/AndroidBackHandler';
import { ProtectedExitProvider } from './core/exit/ProtectedExit';
import { deferQueryUpdatesDuringClick } from './core/presses/deferQueryUpdatesDuringClick';
import { ignoreUnintendedClicks } from './core/presses/secondClicks';
import { preventAccidentalOptionSelection } from './core/presses/slowPresses';
import { queryClient } from './core/queryClient';
import { NavigationProgress, ProgressLine } from './core/routes/NavigationProgress';
import { ScreenFailure } from './core/routes/ScreenFailure';
import { withoutRepeatedHistoryEntries } from './core/routes/withoutRepeatedHistoryEntries';
import { AuthProvider } from './core/session/AuthProvider';
import { useAuth } from './core/session/authContext';
import { styleCache } from './core/styleCache';
import { SyncSchedulerBridge } from './core/sync/SyncSchedulerBridge';
import { theme } from './core/theme';
import { trackFocusedControl } from './core/widgets/focus/restoreFocus';
import { keepFocusedFieldInView } from './core/widgets/forms/keepFocusedFieldInView';

/**
 * Starts evidence uploads once a user is signed in, after the first screen has loaded. Taking a photo also starts
 * uploads.
 */
function EvidenceQueueStarter() {
  const isSignedIn = useAuth().session !== null;
  // Depends on a boolean instead of the session object, so a replaced session doesn't start the
  // queue again. If the module can't be loaded, the failure is swallowed and the screens go on
  // working.
  useEffect(() => {
    if (!isSignedIn) return;
    import('../offline/evidence/evidenceQueue').then(
      ({ startEvidenceQueue }) => startEvidenceQueue(),
      () => {},
    );
  }, [isSignedIn]);
  return null;
}

/** Renders the current screen, and all that must survive a change of screen: session, sync and uploads. */
function RootLayout() {
  return (
    <ProtectedExitProvider>
      <AuthProvider>
        <AndroidBackHandler />
        <SyncSchedulerBridge />
        <EvidenceQueueStarter />
        <NavigationProgress router={router} />
        <Suspense fallback={<ProgressLine />}>
          <Outlet />
        </Suspense>
      </AuthProvider>
    </ProtectedExitProvider>
  );
}

/**
 * This `errorElement` catches what fails outside the inner boundary of `appRoutes`, for example in
 * the main layout or a guard.
 */
const router = withoutRepeatedHistoryEntries(
  createBrowserRouter([{ element: <RootLayout />, errorElement: <ScreenFailure />, children: appRoutes }]),
);

export function App() {
  useEffect(() => recordPerfTrace('boot', 'READY'), []);
  // The functions are passed to `useEffect` directly, so whatever they return serves React as
  // their cleanup. The empty dependency lists keep them from running again at later renders.
  useEffect(keepFocusedFieldInView, []);
  useEffect(trackFocusedControl, []);
  useEffect(deferQueryUpdatesDuringClick, []);
  useEffect(ignoreUnintendedClicks, []);
  useEffect(preventAccidentalOptionSelection, []);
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
