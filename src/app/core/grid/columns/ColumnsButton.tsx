/*
 * Opens a popover from a button, with a checkbox for each column and, where `columns` has `move`,
 * arrows for the visible columns that aren't pinned. Which columns are shown, and in what order,
 * is kept by `columns`; the component itself only holds the element to which the popover is
 * anchored. Checkboxes, arrows and the restore button call `columns` directly, so closing the
 * popover has nothing to save or discard.
 */
import ArrowDownwardIcon from '@mui/icons-material/ArrowDownward';
import ArrowUpwardIcon from '@mui/icons-material/ArrowUpward';
import ViewColumnIcon from '@mui/icons-material/ViewColumn';
import { Box, Button, Checkbox, Divider, FormControlLabel, Popover, Stack, Typography } from '@mui/material';
import { useId, useState } from 'react';
import { ActionButton } from '../../widgets/ActionButton';
import type { GridColumn } from './gridColumns';
import type { GridColumns } from './useGridColumns';

interface ColumnsButtonProps<Row> {
  columns: GridColumns<Row>;
  label?: string;
  heading?: string;
  /** Places the button "Restaurar padrão" above the columns instead of below. */
  restoresAbove?: boolean;
}

/** Button with a popover to show, hide and order columns. The popover stays open, as users often change several. */
export function ColumnsButton<Row>(props: ColumnsButtonProps<Row>) {
  const { columns, label = 'Colunas', restoresAbove = false } = props;
  // Read in a second step because the default depends on `columns`: the heading mentions
  // reordering only if `move` exists.
  const { heading = columns.move ? 'Gerenciar e Reordenar Colunas' : 'Colunas da tabela' } = props;
  // Also tells whether the popover is open: a click stores the button here, and closing sets it
  // back to null.
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  // Names the dialog for screen readers through `aria-labelledby`; a generated id stays unique if
  // a page has several of these buttons.
  const headingId = useId();
  const restore = (
    <Button onClick={columns.restoreDefault} sx={{ m: 1 }}>
      Restaurar padrão
    </Button>
  );
  return (
    <>
      <ActionButton
        label={label}
        aria-haspopup="dialog"
        aria-expanded={anchor !== null}
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        <ViewColumnIcon />
      </ActionButton>
      <Popover
        open={anchor !== null}
        anchorEl={anchor}
        onClose={() => setAnchor(null)}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'right' }}
        transformOrigin={{ vertical: 'top', horizontal: 'right' }}
        slotProps={{ paper: { role: 'dialog', 'aria-labelledby': headingId, sx: { minWidth: 280 } } }}
      >
        <Typography id={headingId} component="h2" variant="subtitle1" sx={{ px: 2, pt: 1.5, pb: 0.5 }}>
          {heading}
        </Typography>
        {restoresAbove && restore}
        <Box sx={{ maxHeight: 320, overflowY: 'auto', px: 2 }}>
          {columns.all.map((column) => (
            <ColumnSettingsItem key={column.key} column={column} columns={columns} />
          ))}
        </Box>
        {!restoresAbove && (
          <>
            <Divider />
            {restore}
          </>
        )}
      </Popover>
    </>
  );
}

interface ColumnSettingsItemProps<Row> {
  column: GridColumn<Row>;
  columns: GridColumns<Row>;
}

/**
 * The checkbox of a pinned column is disabled, so that it can't be hidden here. A hidden column
 * keeps its checkbox but has no arrows.
 */
function ColumnSettingsItem<Row>({ column: { key, label }, columns }: ColumnSettingsItemProps<Row>) {
  const { visible, pinnedKeys, move, toggle } = columns;
  const isPinned = pinnedKeys.includes(key);
  // Pinned and hidden columns are left out, so that an arrow steps over them to the next column
  // that can change places. With `a`, `b`, `c` visible and `a` pinned, this is `b`, `c`: `b` can't
  // move up, and its arrow down passes `c` to `move`.
  const movable = visible.map((column) => column.key).filter((other) => !pinnedKeys.includes(other));
  // This is -1 for a pinned or hidden column. `after` would then be the first movable column, so
  // the arrows must stay behind the check `place >= 0`.
  const place = movable.indexOf(key);
  // Beyond either end the neighbour is undefined, which disables that arrow.
  const [before, after] = [movable[place - 1], movable[place + 1]];
  return (
    <Stack direction="row" sx={{ alignItems: 'center' }}>
      <FormControlLabel
        label={label}
        disabled={isPinned}
        control={
          <Checkbox
            size="small"
            checked={visible.some((column) => column.key === key)}
            onChange={() => toggle(key)}
          />
        }
        sx={{ flex: 1 }}
      />
      {move && place >= 0 && (
        <>
          <ActionButton
            size="small"
            label={`Mover ${label} para cima`}
            tooltip="Mover para cima"
            disabled={!before}
            onClick={() => before && move(key, before)}
          >
            <ArrowUpwardIcon fontSize="small" />
          </ActionButton>
          <ActionButton
            size="small"
            label={`Mover ${label} para baixo`}
            tooltip="Mover para baixo"
            disabled={!after}
            onClick={() => after && move(key, after)}
          >
            <ArrowDownwardIcon fontSize="small" />
          </ActionButton>
        </>
      )}
    </Stack>
  );
}
