/*
 * Shows a sort button that opens a menu of the available orders. The chosen order belongs to the
 * parent, while the menu keeps only the element it is attached to. The labels are exported because
 * the phone's filter drawer offers the same orders in a dropdown.
 */
import SortIcon from '@mui/icons-material/Sort';
import { Menu, MenuItem } from '@mui/material';
import { useState } from 'react';
import type { ExecutionSort } from '../../../../form/executionLists/executionOrder';
import { phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { ActionButton } from '../../../core/widgets/ActionButton';

/**
 * The Record type demands a label for each order, so adding one to ExecutionSort fails to compile
 * until it is named here. The key order is the menu order.
 */
export const getSortLabels = (words: PortalWords): Record<ExecutionSort, string> => ({
  PRAZO_ASC: 'Mais antigas',
  PRAZO_DESC: 'Mais novas',
  ALVO: `${words.Target} (A–Z)`,
  CODIGO: `Nº ${phrase('da', words.execution)}`,
});

interface SortMenuProps {
  sort: ExecutionSort;
  words: PortalWords;
  onChange: (sort: ExecutionSort) => void;
}

export function SortMenu({ sort, words, onChange }: SortMenuProps) {
  // Serves as both position and open flag: null means closed, and the clicked button means open
  // beneath it.
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const labels = getSortLabels(words);
  const close = () => setAnchor(null);
  return (
    <>
      <ActionButton
        label={`Ordenar: ${labels[sort]}`}
        tooltip="Ordenar"
        data-testid="routine-sort-button"
        aria-haspopup="menu"
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        <SortIcon />
      </ActionButton>
      <Menu anchorEl={anchor} open={anchor !== null} onClose={close}>
        {Object.entries(labels).map(([value, label]) => (
          <MenuItem
            key={value}
            selected={value === sort}
            onClick={() => {
              onChange(value as ExecutionSort);
              // Picking an item doesn't close a Menu by itself, so this is needed after each
              // choice.
              close();
            }}
          >
            {label}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}
