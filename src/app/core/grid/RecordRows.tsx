import { Alert, Box, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { CardLine } from './cards/CardLine';
import { CardList } from './cards/CardList';
import { RecordCard } from './cards/RecordCard';
import { DataTable, type DataTableProps } from './table/DataTable';
import { RowActions } from './table/RowActions';
import { RowBox } from './table/SelectionBoxes';

interface RecordRowsProps<Row> extends DataTableProps<Row> {
  /** Where there is no room for a table. */
  asCards: boolean;
  /**
   * What a card shows, where the columns one below the other don't do. It finds a place for the row's tick box, if
   * there is one.
   */
  card?: (row: Row, box: ReactNode) => ReactNode;
}

/** The rows of a list as its columns say: a table or, on phones, cards with the same values and buttons. */
export function RecordRows<Row>({ asCards, card, ...table }: RecordRowsProps<Row>) {
  if (!asCards) return <DataTable {...table} />;
  const { label, list, rowKey, emptyText, columns, fixedColumns = [] } = table;
  const { rowActions, selection, onOpen, selectsOnPress } = table;
  const [title, ...lines] = [...fixedColumns, ...columns.visible];
  return (
    <CardList {...{ label, list, rowKey, emptyText }}>
      {(row) => {
        const refusal = selection?.refusalOf?.(row);
        const open = selectsOnPress ? !refusal && selection?.toggle : onOpen;
        const box = selection && <RowBox row={row} selection={selection} />;
        const actions = rowActions?.(row).filter((action) => action !== false) ?? [];
        return (
          <RecordCard
            isSelected={selection?.has(row)}
            onOpen={open ? () => open(row) : undefined}
            actions={actions.length > 0 && <RowActions actions={actions} inWords />}
          >
            {card?.(row, box) ?? (
              <>
                <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
                  {box && <Box sx={{ m: -1 }}>{box}</Box>}
                  <Typography component="div" sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
                    {title?.cell?.(row) ?? title?.text(row)}
                  </Typography>
                </Stack>
                {lines.map(({ key, label: name, text, cell }) => (
                  <CardLine key={key} label={name}>
                    {cell?.(row) ?? text(row)}
                  </CardLine>
                ))}
              </>
            )}
            {refusal && <Alert severity="warning">{refusal}</Alert>}
          </RecordCard>
        );
      }}
    </CardList>
  );
}
