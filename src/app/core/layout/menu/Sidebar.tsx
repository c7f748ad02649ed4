import { Button, Drawer } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { APP_BAR_HEIGHT, SIDEBAR_COLLAPSED_WIDTH, SIDEBAR_WIDTH } from '../frameSizes';
import { shownWhileFocused } from '../shownWhileFocused';
import { MainMenu, type MainMenuProps } from './MainMenu';

const paper = { border: 0, borderRight: 1, borderColor: 'divider', borderRadius: 0 };

/** The menu beside the screen, in a wide window. */
export function PermanentSidebar(menu: MainMenuProps) {
  const width = menu.isCollapsed ? SIDEBAR_COLLAPSED_WIDTH : SIDEBAR_WIDTH;
  const widthTransition = (theme: Theme) => theme.transitions.create('width', { duration: 160 });
  return (
    <Drawer
      variant="permanent"
      // the menu must not be the browser's scroll anchor: when content above grows, the text that the user reads must
      // stay in place
      sx={{ flex: 'none', width, transition: widthTransition, overflowAnchor: 'none' }}
      slotProps={{ paper: { sx: { ...paper, width, transition: widthTransition, overflowX: 'hidden' } } }}
    >
      <MainMenu {...menu} />
    </Drawer>
  );
}

/** The menu that opens over a narrow screen, below the header with its button. */
export function TemporarySidebar({
  isOpen,
  onClose,
  ...menu
}: Omit<MainMenuProps, 'isCollapsed'> & { isOpen: boolean; onClose: () => void }) {
  return (
    <Drawer
      open={isOpen}
      onClose={onClose}
      slotProps={{
        paper: {
          'aria-label': 'Menu lateral',
          sx: { ...paper, width: SIDEBAR_WIDTH, top: APP_BAR_HEIGHT, bottom: 0, height: 'auto' },
        },
      }}
    >
      {/* while the menu is open, screen readers can't reach the button in the top bar that closes it */}
      <Button variant="contained" onClick={onClose} sx={{ position: 'absolute', ...shownWhileFocused }}>
        Fechar menu
      </Button>
      <MainMenu {...menu} isCollapsed={false} />
    </Drawer>
  );
}
