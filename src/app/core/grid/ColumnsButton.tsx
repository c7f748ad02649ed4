/*
 * Renders a button and its menu, with one checkbox entry per column of `columns.all` and a last
 * entry that restores the default. The component holds no choice of its own: the marks are worked
 * out from `columns.visible` at each render, and clicks go to `columns.toggle` and
 * `columns.restoreDefault`, so a mark changes only when the caller passes in new `columns`.
 */
import ViewColumnIcon from '@mui/icons-material/ViewColumn';
import { Divider, ListItemText, Menu, MenuItem } from '@mui/material';
import { useState } from 'react';
import { ActionButton } from '../widgets/ActionButton';
import { ChoiceMark } from './ChoiceMark';
import type { GridColumns } from './useGridColumns';

/** Opens the list of columns to show. It stays open, since people rarely change just one. */
export function ColumnsButton<Row>({ columns }: { columns: GridColumns<Row> }) {
  // Doubles as the open state: the menu is open while this holds the clicked button, and closed at
  // null.
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const isVisible = (key: string) => columns.visible.some((column) => column.key === key);
  return (
    <>
      <ActionButton
        label="Colunas"
        aria-haspopup="menu"
        aria-expanded={anchor !== null}
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        <ViewColumnIcon />
      </ActionButton>
      <Menu open={anchor !== null} anchorEl={anchor} onClose={() => setAnchor(null)}>
        {columns.all.map(({ key, label }) => (
          <MenuItem
            key={key}
            dense
            role="menuitemcheckbox"
            aria-checked={isVisible(key)}
            onClick={() => columns.toggle(key)}
          >
            <ChoiceMark isChosen={isVisible(key)} />
            <ListItemText primary={label} />
          </MenuItem>
        ))}
        <Divider />
        <MenuItem dense onClick={columns.restoreDefault}>
          Restaurar padrão
        </MenuItem>
      </Menu>
    </>
  );
}
