import { Box, Button } from '@mui/material';
import { type ReactNode, Suspense, useEffect, useRef } from 'react';
import { Outlet, useLocation, useNavigationType } from 'react-router';
import { useAuth } from '../session/authContext';
import { BrandedLoader } from '../widgets/loading/BrandedLoader';
import { useAwaitedWordsStyle } from './awaitedWords';
import { shownWhileFocused } from './shownWhileFocused';

const CONTENT_ID = 'conteudo';

interface ScreenAreaProps {
  /** The screen draws to the edges. */
  isBare?: boolean;
  /** Something to tell above the screen. */
  notice?: ReactNode;
}

/** Where the routed screen lives. */
export function ScreenArea({ isBare = false, notice }: ScreenAreaProps) {
  const user = useAuth().session?.user;
  const content = useArrival();
  const awaitedWords = useAwaitedWordsStyle();
  return (
    <Box
      component="main"
      id={CONTENT_ID}
      ref={content}
      tabIndex={-1}
      sx={{
        flex: 1,
        minWidth: 0,
        p: isBare ? 0 : { xs: 2, sm: 3 },
        // it takes the focus only to hand it on: a ring around everything would point at nothing
        '&:focus-visible': { outline: 'none', boxShadow: 'none' },
        ...awaitedWords,
      }}
    >
      {notice}
      {/* another person or Portal finds no trace of what the screen held for the one before */}
      <Suspense key={`${user?.id} ${user?.empresa_id}`} fallback={<ScreenLoading />}>
        <Outlet />
      </Suspense>
    </Box>
  );
}

/** After a move to another page, reading and the keyboard go on from the top of its content. */
function useArrival() {
  const { pathname } = useLocation();
  const isReturn = useNavigationType() === 'POP';
  const content = useRef<HTMLElement>(null);
  const shownPath = useRef(pathname);

  useEffect(() => {
    if (shownPath.current === pathname) return;
    shownPath.current = pathname;
    // on the way back the browser returns to where the person was
    if (!isReturn) window.scrollTo(0, 0);
    const focused = document.activeElement;
    // a screen that has placed the focus itself knows better
    const isPlaced = content.current?.contains(focused);
    // the page was on its way, and people have opened a menu or dialog over it meanwhile
    const isOverPage = focused?.closest('.MuiModal-root');
    if (!isPlaced && !isOverPage) content.current?.focus({ preventScroll: true });
  }, [pathname, isReturn]);

  return content;
}

/** Most screens are there before anybody would notice a loader, so it comes late. */
function ScreenLoading() {
  return (
    <Box
      sx={{
        display: 'grid',
        placeItems: 'center',
        minHeight: '50vh',
        animation: 'screen-loading 200ms 300ms both',
        '@keyframes screen-loading': { from: { opacity: 0 } },
      }}
    >
      <BrandedLoader size={56} />
    </Box>
  );
}

/** The first stop of the keyboard: past the menu, straight to the screen. */
export function SkipLink() {
  return (
    <Button
      variant="contained"
      onClick={() => document.getElementById(CONTENT_ID)?.focus()}
      sx={{ position: 'fixed', ...shownWhileFocused }}
    >
      Ir para o conteúdo
    </Button>
  );
}
