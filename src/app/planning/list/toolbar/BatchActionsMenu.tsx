/*
 * Renders a button whose click stores the button itself as the menu's anchor; a null anchor means
 * that the menu is closed. An entry needs its own right, and choosing one closes the menu before
 * the action runs, be it navigation to the batch page or the caller's `onCancel`.
 */
import LibraryAddCheckIcon from '@mui/icons-material/LibraryAddCheck';
import { MenuItem } from '@mui/material';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { AnchoredMenu } from '../../../core/widgets/AnchoredMenu';
import type { PlanningRights } from '../../planningRights';
import { CREATION_PATHS } from '../creationPaths';

interface BatchActionsMenuProps {
  rights: PlanningRights;
  onCancel: () => void;
}

/** Menu to create or cancel many executions at once. */
export function BatchActionsMenu({ rights, onCancel }: BatchActionsMenuProps) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const navigate = useNavigate();
  // Without either right there would be an empty menu. The check follows the hooks, as React needs
  // them in every render.
  if (!rights.createsBatches && !rights.cancels) return null;

  function choose(action: () => unknown) {
    setAnchor(null);
    action();
  }

  return (
    <>
      <ActionButton
        label="Ações em lote"
        aria-haspopup="menu"
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        <LibraryAddCheckIcon />
      </ActionButton>
      <AnchoredMenu anchor={anchor} onClose={() => setAnchor(null)}>
        {rights.createsBatches && (
          <MenuItem onClick={() => choose(() => navigate(CREATION_PATHS.batch))}>Criar em lote</MenuItem>
        )}
        {rights.cancels && <MenuItem onClick={() => choose(onCancel)}>Cancelar em lote</MenuItem>}
      </AnchoredMenu>
    </>
  );
}
