import { Menu, type MenuProps } from '@mui/material';
import { useFocusAfterMenu } from './focus/focusPlace';

interface AnchoredMenuProps extends Pick<MenuProps, 'children'> {
  /** The button that was pressed; null closes the menu. */
  anchor: HTMLElement | null;
  onClose: () => void;
}

/** For actions that may open a dialog, which then keeps the focus. */
export function AnchoredMenu({ anchor, onClose, children }: AnchoredMenuProps) {
  useFocusAfterMenu(anchor);
  return (
    <Menu open={anchor !== null} anchorEl={anchor} disableRestoreFocus onClose={onClose}>
      {children}
    </Menu>
  );
}
