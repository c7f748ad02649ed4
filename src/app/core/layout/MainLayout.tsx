/*
 * Builds the frame around the screens, with one layout for the Android app and another for the
 * browser. Both place a skip link, a header and `ScreenArea` in a column, and the browser layout
 * adds a sidebar whose form depends on the window's width. Notices and dialogs are mounted beside
 * the layout, so they don't depend on which one is drawn.
 */
import { Box, useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { useAuth } from '../session/authContext';
import { UnsentWorkDialog } from '../session/leaving/UnsentWorkDialog';
import { AppUpdatePrompt } from '../update/AppUpdatePrompt';
import { usePortalVocabulary } from '../vocabulary/usePortalWords';
import { NoticeSnackbar } from '../widgets/notices/NoticeSnackbar';
import { PhoneHeader } from './header/PhoneHeader';
import { WebHeader } from './header/WebHeader';
import { BottomNavigationBar } from './menu/BottomNavigationBar';
import { listMenuGroups } from './menu/navigation';
import { PermanentSidebar, TemporarySidebar } from './menu/Sidebar';
import { useSidebarState } from './menu/sidebarState';
import { NewExecutionsBanner } from './NewExecutionsBanner';
import { PersistentDialogs } from './PersistentDialogs';
import { ScreenArea, SkipLink } from './ScreenArea';
import { isExecutionRunnerRoute, useProtectedNavigation } from './useProtectedNavigation';

/**
 * `minWidth: 0` lets the column become narrower than its content, which a flex item otherwise
 * refuses, so a wide table can't push the page beyond the window. `dvh` follows the visible height
 * when the browser's bars appear or disappear.
 */
const column = { display: 'flex', flexDirection: 'column', flex: 1, minWidth: 0, minHeight: '100dvh' };

/** The header and menu around every screen that needs a signed-in user. */
export function MainLayout() {
  return (
    <>
      {isInAndroidApp() ? <PhoneLayout /> : <WebLayout />}
      <NoticeSnackbar />
      <UnsentWorkDialog />
      <PersistentDialogs />
    </>
  );
}

/**
 * On the route of the execution runner, one flag removes the header, makes the screen area bare
 * and tells the banner that it is topmost. The three belong together: without the header, the
 * banner is what meets the status bar.
 */
function PhoneLayout() {
  const { pathname } = useLocation();
  const isRunner = isExecutionRunnerRoute(pathname);
  return (
    <Box sx={column}>
      <SkipLink />
      {!isRunner && <PhoneHeader />}
      <AppUpdatePrompt />
      <ScreenArea isBare={isRunner} notice={<NewExecutionsBanner isTopmost={isRunner} />} />
      <BottomNavigationBar />
    </Box>
  );
}

function WebLayout() {
  const auth = useAuth();
  const { vocabulary } = usePortalVocabulary();
  const { goTo } = useProtectedNavigation();
  const { pathname } = useLocation();
  const isWide = useMediaQuery<Theme>((theme) => theme.breakpoints.up('md'));
  const sidebar = useSidebarState();
  // path of the page, which may still be loading, on which the narrow screen's menu was opened: on any other page, the
  // menu closes
  const [menuPage, setMenuPage] = useState<string | null>(null);
  const isMenuOpen = menuPage !== null;
  // Runs when the page changes and keeps the menu open only if the new page is the one it was
  // opened for. Returning the same value for a match avoids another render.
  useEffect(() => setMenuPage((page) => (page === pathname ? page : null)), [pathname]);
  // If the list is empty, a narrow screen gets no menu button. A wide one keeps its button, which
  // folds the permanent sidebar.
  const groups = listMenuGroups(auth, vocabulary, isWide);

  // Closes the menu itself because choosing the current page leaves `pathname` unchanged, so the
  // effect above wouldn't run.
  function followMenu(path: string) {
    setMenuPage(null);
    goTo(path);
  }

  // Both buttons have the same shape, so the header needn't know which menu it controls. The label
  // names what the next press does, while `isOpen` gives the present state.
  const wideMenuButton = {
    label: sidebar.isCollapsed ? 'Expandir menu' : 'Recolher menu',
    isOpen: !sidebar.isCollapsed,
    onClick: sidebar.toggle,
  };
  const narrowMenuButton = {
    label: isMenuOpen ? 'Fechar menu' : 'Abrir menu',
    isOpen: isMenuOpen,
    // Reads the browser's address because `pathname` may still name the former page. If the
    // address is already `/b` while `pathname` is `/a`, the menu stores `/b` and stays open when
    // that page appears. With `pathname`, it would store `/a` and close under the user's finger.
    onClick: () => setMenuPage(isMenuOpen ? null : window.location.pathname),
  };

  return (
    <Box sx={{ display: 'flex' }}>
      <SkipLink />
      {isWide ? (
        <PermanentSidebar groups={groups} isCollapsed={sidebar.isCollapsed} onNavigate={followMenu} />
      ) : (
        <TemporarySidebar
          groups={groups}
          isOpen={isMenuOpen}
          onClose={() => setMenuPage(null)}
          onNavigate={followMenu}
        />
      )}
      <Box sx={column}>
        <WebHeader menuButton={isWide ? wideMenuButton : groups.length > 0 ? narrowMenuButton : null} />
        <ScreenArea />
        {!isWide && <BottomNavigationBar />}
      </Box>
    </Box>
  );
}
