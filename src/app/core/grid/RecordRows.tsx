import { Alert, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { useIsNarrow } from '../layout/useIsNarrow';
import { CardLine } from './cards/CardLine';
import { CardList } from './cards/CardList';
import { CardTools } from './cards/CardTools';
import type { CardDays } from './cards/DayGroupedCards';
import { RecordCard } from './cards/RecordCard';
import type { GridColumn } from './columns/gridColumns';
import { DataTable, type DataTableProps, pressOn } from './table/DataTable';
import { RowActions } from './table/RowActions';
import { RowBox } from './table/SelectionBoxes';

interface CardContent {
  title: ReactNode;
  body: ReactNode;
  /**
   * The columns that it tells in its own way, or leaves out. What the others hold follows, so that a new column is
   * never missing here.
   */
  tells: readonly string[];
}

export interface RecordRowsProps<Row> extends DataTableProps<Row> {
  /** Where the columns one below the other don't do. */
  card?: (row: Row) => CardContent;
  /** The column that names a record on its card, where that isn't the first. */
  titleKey?: string;
  /** Puts the cards under the days to which they belong. */
  byDay?: CardDays<Row>;
}

/** The rows of a list as its columns say: a table or, where there is no room for one, cards with the same in them. */
export function RecordRows<Row>({ card, titleKey, byDay, ...table }: RecordRowsProps<Row>) {
  const isNarrow = useIsNarrow();
  if (!isNarrow) return <DataTable {...table} />;
  const { label, list, rowKey, emptyText, columns, fixedColumns = [], rowActions, selection } = table;
  const shown = [...fixedColumns, ...columns.visible].sort(
    (a, b) => Number(b.key === titleKey) - Number(a.key === titleKey),
  );
  const contentOf = card ?? ((row: Row) => firstOf(row, shown));
  return (
    <CardList
      {...{ label, list, rowKey, emptyText, byDay }}
      tools={<CardTools list={list} columns={shown} selection={selection} />}
    >
      {(row) => {
        const { title, body, tells } = contentOf(row);
        const others = shown.filter(({ key }) => !tells.includes(key));
        const actions = rowActions?.(row).filter((action) => action !== false) ?? [];
        const refusal = selection?.refusalOf?.(row);
        const reasons = new Set(actions.map((action) => action.refusal));
        return (
          <RecordCard
            isSelected={selection?.has(row)}
            onOpen={pressOn(row, table)}
            actions={actions.length > 0 && <RowActions actions={actions} inWords />}
          >
            {selection ? (
              <RowBox row={row} selection={selection}>
                {title}
              </RowBox>
            ) : (
              title
            )}
            {body}
            {others.map(({ key, label, text, cell }) => (
              <CardLine key={key} label={label}>
                {cell?.(row) ?? text(row)}
              </CardLine>
            ))}
            {refusal && <Alert severity="warning">{refusal}</Alert>}
            {[...reasons].map(
              (reason) =>
                reason &&
                reason !== refusal && (
                  <Typography key={reason} variant="body2" color="textSecondary">
                    {reason}
                  </Typography>
                ),
            )}
          </RecordCard>
        );
      }}
    </CardList>
  );
}

/** The card of a list that brings none of its own: the first column names the record. */
function firstOf<Row>(row: Row, [first]: GridColumn<Row>[]): CardContent {
  return {
    title: (
      <Typography component="div" sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
        {first?.cell?.(row) ?? first?.text(row)}
      </Typography>
    ),
    body: null,
    tells: first ? [first.key] : [],
  };
}
