import { Box, Button } from '@mui/material';
import { type ReactNode, type RefObject, Suspense, useEffect, useRef } from 'react';
import { Outlet, useLocation, useNavigationType } from 'react-router';
import { useAuth } from '../session/authContext';
import { BrandedLoader } from '../widgets/loading/BrandedLoader';
import { shownWhileFocused } from './shownWhileFocused';
import { useVocabularyLoadingStyle } from './vocabularyLoadingStyle';

const CONTENT_ID = 'conteudo';

interface ScreenAreaProps {
  /** Draws the screen without margins. */
  isBare?: boolean;
  /** A message above the screen. */
  notice?: ReactNode;
}

/** The main area of the page, with the screen of the current route. */
export function ScreenArea({ isBare = false, notice }: ScreenAreaProps) {
  const user = useAuth().session?.user;
  const content = useFocusAfterNavigation();
  useHeadingAsPageTitle(content);
  const vocabularyLoadingStyle = useVocabularyLoadingStyle();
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
        // no focus ring, as this area only gets the focus so that the Tab key starts from it
        '&:focus-visible': { outline: 'none', boxShadow: 'none' },
        ...vocabularyLoadingStyle,
      }}
    >
      {notice}
      {/* the key discards the screen's state when the user or Portal changes */}
      <Suspense key={`${user?.id} ${user?.empresa_id}`} fallback={<ScreenLoading />}>
        <Outlet />
      </Suspense>
    </Box>
  );
}

/** After navigation to another page, scrolls to the top and moves the focus to the page's content. */
function useFocusAfterNavigation() {
  const { pathname } = useLocation();
  const isReturn = useNavigationType() === 'POP';
  const content = useRef<HTMLElement>(null);
  const shownPath = useRef(pathname);

  useEffect(() => {
    if (shownPath.current === pathname) return;
    shownPath.current = pathname;
    // after a step back, the browser restores the scroll position
    if (!isReturn) window.scrollTo(0, 0);
    const focused = document.activeElement;
    // the new screen may have set the focus itself
    const hasOwnFocus = content.current?.contains(focused);
    // the user may have opened a menu or dialog while the page was loading
    const isInModal = focused?.closest('.MuiModal-root');
    if (!hasOwnFocus && !isInModal) content.current?.focus({ preventScroll: true });
  }, [pathname, isReturn]);

  return content;
}

/** Adds the screen's heading, which may appear or change later than the screen, to the title of the browser tab. */
function useHeadingAsPageTitle(content: RefObject<HTMLElement | null>) {
  useEffect(() => {
    if (!content.current) return;
    const programName = document.title;
    const headings = content.current.getElementsByTagName('h1');
    function updateTitle() {
      const heading = headings[0]?.textContent;
      const title = heading ? `${heading} – ${programName}` : programName;
      if (document.title !== title) document.title = title;
    }
    updateTitle();
    const observer = new MutationObserver(updateTitle);
    observer.observe(content.current, { subtree: true, childList: true, characterData: true });
    return () => {
      observer.disconnect();
      document.title = programName;
    };
  }, [content]);
}

/** Appears after 300 ms, as most screens have loaded by then. */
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

/** The first element that the Tab key reaches: moves the focus past the menu to the screen. */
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
