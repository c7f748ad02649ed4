import { Menu, type MenuProps } from '@mui/material';
import { useRestoreFocusAfterMenu } from './focus/restoreFocus';

interface AnchoredMenuProps extends Pick<MenuProps, 'children'> {
  /** The button that has opened the menu, or null while it is closed. */
  anchor: HTMLElement | null;
  onClose: () => void;
}

/** A menu whose actions may open a dialog, which then keeps the focus. */
export function AnchoredMenu({ anchor, onClose, children }: AnchoredMenuProps) {
  useRestoreFocusAfterMenu(anchor);
  return (
    <Menu open={anchor !== null} anchorEl={anchor} disableRestoreFocus onClose={onClose}>
      {children}
    </Menu>
  );
}
