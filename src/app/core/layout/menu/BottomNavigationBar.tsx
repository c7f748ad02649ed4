/*
 * Draws the bar of main links at the bottom of the screen. The rules live in `bottomNavigation`:
 * which items the user's access allows, which one matches the address, and where a click leads.
 * This component joins them with the Portal's vocabulary for the labels and sends clicks through
 * `goTo`. It renders nothing if no item is allowed or the route needs the full height.
 */
import {
  BottomNavigation,
  BottomNavigationAction,
  GlobalStyles,
  bottomNavigationActionClasses as labelClasses,
  Paper,
  snackbarClasses,
} from '@mui/material';
import { useLocation } from 'react-router';
import { isInAndroidApp } from '../../../../boot/selectedServer';
import { useAuth } from '../../session/authContext';
import { LOW_WINDOW } from '../../theme';
import { usePortalVocabulary } from '../../vocabulary/usePortalWords';
import { useProtectedNavigation } from '../useProtectedNavigation';
import { useVocabularyLoadingStyle } from '../vocabularyLoadingStyle';
import { bottomNavItems, bottomNavSelection, bottomNavTarget, isFullScreenRoute } from './bottomNavigation';
import { MENU_PAGE_ICONS } from './menuPageIcons';

/**
 * The label's size is repeated for the selected state because Material UI enlarges a selected
 * label by default. With `minWidth` 0, an action can shrink and its label ends in an ellipsis.
 */
const actionStyle = {
  minWidth: 0,
  maxWidth: 'none',
  px: 0.5,
  // the selected label is also bolder, not only in another colour; the font size stays, so that nothing moves
  [`& .${labelClasses.label}`]: {
    maxWidth: '100%',
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
    fontSize: 12,
    '&.Mui-selected': { fontSize: 12, fontWeight: 650 },
  },
};

export function BottomNavigationBar() {
  // The auth context itself serves as the access object that the `mayOpen` checks take.
  const access = useAuth();
  const { vocabulary } = usePortalVocabulary();
  const { goTo } = useProtectedNavigation();
  const { pathname, search } = useLocation();
  const vocabularyLoadingStyle = useVocabularyLoadingStyle();
  const items = bottomNavItems(access, vocabulary);
  const selected = bottomNavSelection(pathname, search);
  // Must stay below the hooks, as React needs the same hooks to run in each render, also when the
  // route changes to a full-screen one.
  if (items.length === 0 || isFullScreenRoute(pathname)) return null;

  // In the Android app, going from '/minha-rotina?tab=execucoes&x=1' to the reviews tab opens
  // '/minha-rotina?tab=revisoes&x=1'. Elsewhere the item's plain path opens, without 'x=1'.
  const openItem = (path: string) => goTo(isInAndroidApp() ? bottomNavTarget(path, pathname, search) : path);
  return (
    <Paper
      component="nav"
      aria-label="Navegação mobile"
      data-testid="mobile-bottom-nav"
      square
      elevation={0}
      sx={{
        position: 'sticky',
        zIndex: 'appBar',
        bottom: 0,
        pb: 'env(safe-area-inset-bottom)',
        borderTop: 1,
        borderColor: 'divider',
        [LOW_WINDOW]: { position: 'static' },
      }}
    >
      {/* moves messages above the bar, as they would cover its links */}
      <GlobalStyles
        styles={{
          [`body .${snackbarClasses.anchorOriginBottomCenter}`]: {
            bottom: 'calc(64px + env(safe-area-inset-bottom))',
          },
        }}
      />
      <BottomNavigation
        showLabels
        value={selected}
        sx={{ height: 56, bgcolor: 'transparent', [`& .${labelClasses.label}`]: vocabularyLoadingStyle }}
      >
        {items.map(({ key, label, path, page }) => {
          // The icon follows `page`, not `key`: a worker's 'execucoes' item has the page 'routine'
          // and shows that page's icon.
          const Icon = MENU_PAGE_ICONS[page];
          return (
            <BottomNavigationAction
              key={key}
              value={key}
              label={label}
              icon={<Icon />}
              aria-current={key === selected ? 'page' : undefined}
              onClick={() => openItem(path)}
              sx={actionStyle}
            />
          );
        })}
      </BottomNavigation>
    </Paper>
  );
}
